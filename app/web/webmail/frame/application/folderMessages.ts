import { msg } from './Msg.ts';

/** The messages with which the list of folders asks and reports. */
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
