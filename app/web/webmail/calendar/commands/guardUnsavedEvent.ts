import type { Off } from '../../../ui/Source.ts';
import { askToSave } from '../../frame/application/askToSave.ts';
import { appUnloadHandler } from '../../frame/navigation/navigation.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import type { EventEditing } from './EventEditing.ts';

/** Keeps the window from closing over an editor with changes. After "Save" it closes once the server has accepted that. */
export function guardUnsavedEvent(editing: EventEditing): Off {
  let isAsking = false;
  const onClose = () => {
    if (!editing.hasChanges) return true;
    if (isAsking) return false;
    isAsking = true;
    askToSave(async (answer) => {
      isAsking = false;
      if (answer === 'discard') editing.discard();
      const mayClose = answer === 'save' ? await editing.saveItem() : answer === 'discard';
      if (mayClose) window.close();
      else appInterface.closeCanceled();
    });
    return false;
  };
  return appUnloadHandler.addListener({ onBeforeUnload: () => !editing.hasChanges && !editing.isSaving, onClose });
}
