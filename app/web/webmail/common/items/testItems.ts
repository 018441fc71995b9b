import { afterAll, afterEach, beforeAll, expect, vi } from 'vitest';
import { side } from '../../../../../server/testClient.ts';
import { changeDistributor } from '../../api/api.ts';
import { MailUser } from '../../mail/data/testMails.ts';
import type { Folder } from '../folders/data/Folder.ts';
import { getFolders } from '../folders/data/startFolders.ts';
import type { EditedField, EditedForm, EditQuestions } from './EditedRecord.ts';

const unexpected = () => Promise.reject(new Error('No question is due.'));

export const noQuestions: EditQuestions = { askAboutConflict: unexpected, askToSaveAsNew: unexpected };

/** A form without a screen: tests type by setting its values. */
export class TestForm<V extends object> implements EditedForm<V> {
  constructor(
    public values: V,
    readonly editedFields: readonly EditedField<V>[] = [],
  ) {}

  getData = () => this.values;

  showTexts(texts: object): boolean {
    this.values = { ...this.values, ...texts };
    return true;
  }
}

/** For the Node tests of a module: Anna, signed in on a server of their own, with the change feed running. */
export function useAnna() {
  let user: MailUser;
  beforeAll(async () => {
    user = await MailUser.start();
    changeDistributor.longPollTimeout = 20;
    changeDistributor.run();
    // the feed begins to wait for changes once it has its key; a test doesn't want to wait out its first pause
    await vi.waitFor(() => {
      changeDistributor.abortCurrentRequest();
      expect(changeDistributor.getChanges(true)).toBe(true);
    }, 20_000);
  });
  afterEach(() => void user.told.splice(0));
  afterAll(() => {
    changeDistributor.abortCurrentRequest();
    return user.server.stop();
  });

  return {
    /** Her connection: `told`, `sent`, `mark`, `fault`. */
    get user() {
      return user;
    },
    /** A folder by the last segment of its id. */
    folder(segment: string, owner = 'anna.berg'): Folder {
      const folder = getFolders().all.find(({ id }) => id.endsWith(`/${owner}/${segment}`));
      if (!folder) throw new Error(`There is no folder ${segment}.`);
      return folder;
    },
    /** A call from another client; by default with the same user. */
    elsewhere: (method: string, params: object, login = 'anna.berg') =>
      side(user.server, 'as', { user: login, method, params }),
  };
}
