import { appUnloadHandler } from '../navigation/navigation.ts';
import { locations } from './Locations.ts';

let isConfirmed = false;

/** Also asks for the editors that hold unsaved work and have no question of their own for a logout. */
export function mayLogOut(): boolean {
  const mayDrop = isConfirmed;
  isConfirmed = false; // the answer holds for one try: after a refusal the user may go on writing
  if (!appUnloadHandler.mayLogOut()) return false;
  if (mayDrop || appUnloadHandler.refusalOf('onBeforeUnload') === undefined) return true;
  void askAboutChanges();
  return false;
}

async function askAboutChanges(): Promise<void> {
  const { FormMsg } = await import('../notices/FormMsg.ts');
  FormMsg.showChangesWillBeLostConfirm((answer) => {
    if (answer !== 'yes') return;
    isConfirmed = true;
    locations.logout();
  });
}
