import { appUnloadHandler } from '../navigation/navigation.ts';
import { locations } from './Locations.ts';

let isConfirmed = false;

/** Also asks for the editors that hold unsaved work and have no question of their own for a logout. */
export function mayLogOut(): boolean {
  if (!appUnloadHandler.mayLogOut()) return false;
  const mayGo = isConfirmed || appUnloadHandler.refusalOf('onBeforeUnload') === undefined;
  isConfirmed = false;
  if (!mayGo) void askAboutChanges();
  return mayGo;
}

async function askAboutChanges(): Promise<void> {
  const { FormMsg } = await import('../notices/FormMsg.ts');
  FormMsg.showChangesWillBeLostConfirm((answer) => {
    if (answer !== 'yes') return;
    isConfirmed = true;
    locations.logout();
  });
}
