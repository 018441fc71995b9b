import type { ApiEnum, ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Folder } from './folder.ts';
import { itemId } from './ids.ts';
import type { MailContent, MailMarks, StoredMail } from './mail.ts';
import type { World } from './world.ts';

type ChangeType = ApiEnum<'changes.ChangeType'>;

const ITEM_TYPES = {
  FRoot: undefined,
  FMail: 'itMail',
  FCalendar: 'itCalendar',
  FContact: 'itContact',
  FTask: 'itTask',
  FNote: 'itNote',
} as const;

export const mailId = (mail: StoredMail) => itemId('mail', mail.folder.id, mail.number);

/**
 * One change with all its consequences. Every notice of it carries the same watermark, so that the client which made the
 * change can tell the echo. `done` tells the folders' new counts and must be called, also when the change failed halfway.
 */
export class Write {
  readonly watermark: number;
  private readonly touched = new Set<Folder>();

  constructor(private readonly world: World) {
    this.watermark = world.newWatermark();
  }

  add(folder: Folder, content: MailContent, marks: Partial<MailMarks>, type: ChangeType = 'chtCreated'): StoredMail {
    const added = folder.addMail(content, marks, this.watermark);
    this.tellMail(type, added);
    return added;
  }

  remove(mail: StoredMail): void {
    mail.folder.removeMail(mail);
    this.tellMail('chtDeleted', mail);
  }

  /** A mail that changes folder gets a new id: it leaves one folder and arrives in another. Spam is what lies there. */
  move(mail: StoredMail, target: Folder): StoredMail {
    const isSpam = (folder: Folder) => folder.subType === 'FSubJunkEmail';
    const isJunk = isSpam(target) || (mail.isJunk && !isSpam(mail.folder));
    this.remove(mail);
    return this.add(target, mail, { ...mail, isJunk });
  }

  /** After a mail's fields have changed. */
  changed(mail: StoredMail, type: 'chtModified' | 'chtModifiedMetadata' | 'chtReadFlagChanged'): void {
    mail.watermark = this.watermark;
    mail.modifiedAt = this.world.clock.now();
    mail.folder.forgetOrders(type === 'chtModified');
    this.tellMail(type, mail, type === 'chtReadFlagChanged' ? { messageUnread: mail.isSeen ? 0 : 1 } : {});
  }

  folder(type: 'chtCreated' | 'chtModified' | 'chtDeleted', folder: Folder): void {
    this.tell(folder, this.folderNotice(type, folder));
  }

  done(): void {
    for (const folder of this.touched) {
      const counts = folder.type === 'FMail' ? { messageUnread: folder.unread } : {};
      this.tell(folder, { ...this.folderNotice('chtModifiedContent', folder), ...counts });
    }
    this.touched.clear();
  }

  private tellMail(type: ChangeType, mail: StoredMail, more: ApiRecord<'Change'> = {}): void {
    this.touched.add(mail.folder);
    this.tell(mail.folder, {
      isFolder: false,
      type,
      itemType: 'itMail',
      itemId: mailId(mail),
      parentId: mail.folder.id,
      watermark: this.watermark,
      ...more,
    });
  }

  private folderNotice(type: ChangeType, folder: Folder): ApiRecord<'Change'> {
    return {
      isFolder: true,
      type,
      itemType: ITEM_TYPES[folder.type],
      itemId: folder.id,
      parentId: folder.parent?.id ?? '',
      watermark: this.watermark,
    };
  }

  private tell(folder: Folder, notice: ApiRecord<'Change'>): void {
    for (const feed of this.world.listeners(folder)) feed.add([notice]);
  }
}
