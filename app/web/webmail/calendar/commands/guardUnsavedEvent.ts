import type { Off } from '../../../ui/Source.ts';
import { askToSave } from '../../frame/application/askToSave.ts';
import { appUnloadHandler } from '../../frame/navigation/navigation.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import type { EventEditing } from './EventEditing.ts';

/** Keeps the window from closing over an editor with changes. After "Save" it stays open: the save may still ask or fail. */
export function guardUnsavedEvent(editing: EventEditing): Off {
  let isAsking = false;
  const onClose = () => {
    if (!editing.hasChanges) return true;
    if (isAsking) return false;
    isAsking = true;
    askToSave((answer) => {
      isAsking = false;
      if (answer === 'discard') {
        editing.close();
        return window.close();
      }
      appInterface.closeCanceled();
      if (answer === 'save') editing.saveItem();
    });
    return false;
  };
  return appUnloadHandler.addListener({ onBeforeUnload: () => !editing.hasChanges && !editing.isSaving, onClose });
}
