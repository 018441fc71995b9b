import { type FileTarget, fileDrops } from '../../../ui/drag/fileDrops.ts';
import type { Off } from '../../../ui/Source.ts';
import { msg } from '../../frame/application/Msg.ts';
import { tr } from '../../locale/translate.ts';

/** Lets a target take files for an upload. The browser also gives folders as files, which nobody can read. */
export function takeDrops(id: string, target: FileTarget): Off {
  return fileDrops.subscribe(id, {
    ...target,
    drop: (dropped, event) => {
      // in the same order as the files
      const items = [...(event.dataTransfer?.items ?? [])].filter(({ kind }) => kind === 'file');
      const files = dropped.filter((_, place) => !items[place]?.webkitGetAsEntry()?.isDirectory);
      if (files.length < dropped.length) {
        const text = tr("Folders can't be attached. Please drag the files in them instead.", 'fileUpload');
        msg().cantBeDone(tr('File Upload', 'fileUpload'), text);
      }
      if (files.length > 0) target.drop(files, event);
    },
  });
}
