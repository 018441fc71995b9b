import type { ClientFiles } from '../../app/platform/clientFiles.ts';
import { ErrorCodeAccessDenied, ErrorCodeNoSuchEntity } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { MethodName, Params, Result } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { ChatLine } from '../chat/ChatSocket.ts';
import type { Account } from '../world/account.ts';
import type { Access, Folder } from '../world/folder.ts';
import type { Item, ItemKind } from '../world/item.ts';
import { accessOf, canRead, canWrite } from '../world/rights.ts';
import type { Session } from '../world/session.ts';
import type { World } from '../world/world.ts';
import type { Write } from '../world/write.ts';
import { ServerError } from './errors.ts';

/** One call of one user, and what its method may need of the server. */
export class Call {
  #started?: Write;

  constructor(
    readonly world: World,
    readonly client: ClientFiles,
    readonly session: Session,
    /** Ends when the client has given the call up. */
    readonly closed: AbortSignal,
    /** For a call that came over a chat socket. */
    readonly line?: ChatLine,
    /** The call came over the encrypted address. */
    readonly isSecure = false,
  ) {}

  get account(): Account {
    return this.session.account;
  }

  /** The change that this call makes: one for all its items. */
  get write(): Write {
    this.#started ??= this.world.write();
    return this.#started;
  }

  /** Ends the change, and returns whether there was one. */
  done(): boolean {
    this.#started?.done();
    return this.#started !== undefined;
  }

  access(folder: Folder): Access | undefined {
    return accessOf(this.account, folder, this.world.groups);
  }

  /** A folder that the user may look into. */
  readable(id: string): Folder {
    const folder = this.world.folder(id);
    if (!folder || !this.access(folder)) throw new ServerError(ErrorCodeNoSuchEntity, "The folder doesn't exist.");
    if (!canRead(this.access(folder))) {
      throw new ServerError(ErrorCodeAccessDenied, "You haven't read access rights to folder %1.", folder.name);
    }
    return folder;
  }

  /** A folder whose content the user may change. */
  writeable(id: string): Folder {
    const folder = this.readable(id);
    if (!canWrite(this.access(folder))) throw new ServerError(ErrorCodeAccessDenied, "You haven't appropriate rights.");
    return folder;
  }

  /** An item that the user may read. */
  item<T extends Item>(kind: ItemKind<T>, id: string): T {
    const found = this.world.item(id, this.account);
    const item = found?.folder.itemsOf(kind).get(found.number);
    if (!item) throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
    return item;
  }

  mayChange(item: Item): boolean {
    return canWrite(this.access(item.folder));
  }

  /** An item that the user may change, move or delete. */
  writeableItem<T extends Item>(kind: ItemKind<T>, id: string): T {
    const item = this.item(kind, id);
    if (!this.mayChange(item)) throw new ServerError(ErrorCodeAccessDenied, "You haven't appropriate rights.");
    return item;
  }
}

export type Handler<M extends MethodName> = (call: Call, params: Params<M>) => Result<M> | Promise<Result<M>>;

/** The methods of one family, each in the form that the catalogue gives it. */
export type Methods = { [M in MethodName]?: Handler<M> };
