import { msg } from './Msg.ts';

/** How the list of folders speaks to the user. */
export const folderMessages = {
  serverError(message: string): void {
    msg().showServerError(message);
  },
  mustLogIn(message: string, button: string): Promise<void> {
    return new Promise((closed) => {
      msg().showServerError({ msg: message, buttonText: { ok: button }, fn: () => closed() });
    });
  },
};
