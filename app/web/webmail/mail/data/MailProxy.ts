import { environment } from '../../../ui/environment.ts';
import type { CallResponse } from '../../api/calls/CallResponse.ts';
import { isRecord } from '../../api/calls/CallResponse.ts';
import type { Plain } from '../../frame/data/mapping.ts';
import { Operation, type OperationCallback, type ResultSet } from '../../frame/data/Operation.ts';
import type { FieldMapping, ProxyRequest, RpcMethods } from '../../frame/data/proxyTypes.ts';
import { ServerProxy } from '../../frame/data/ServerProxy.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { firstPage } from './firstPage.ts';
import { listedMail, wholeMail } from './incoming.ts';
import type { MailModel } from './MailModel.ts';
import { mailWrites } from './MailWrites.ts';
import { isPinned } from './mailCache.ts';
import type { MailFields } from './mailFields.ts';

/** What every list asks for. All other fields of a mail are empty until it has been opened. */
const LIST_FIELDS = [
  'id',
  'from',
  'to',
  'subject',
  'receiveDate',
  'modifiedDate',
  'sendDate',
  'isSeen',
  'isJunk',
  'isAnswered',
  'isForwarded',
  'isFlagged',
  'isReadOnly',
  'isDraft',
  'folderId',
  'hasAttachment',
  'priority',
  'size',
] as const satisfies readonly (keyof MailFields)[];

/** A field that a column of the list can show. */
export type ListField = (typeof LIST_FIELDS)[number];

/** The server access of all mail records and lists of the window. `mailWrites` and `writeMail` write. */
export class MailProxy extends ServerProxy<MailModel> {
  protected override readonly rpcMethods: RpcMethods = {
    read: 'Mails.get',
    /** The page that holds a certain mail. */
    readPage: 'Mails.getPageWithId',
    readOne: { method: 'Mails.getById', list: true, idParamName: 'ids' },
  };
  protected override readonly fieldMapping: FieldMapping = { inputList: listedMail, inputOne: wholeMail };
  protected override readonly fields = listFields();
  protected override abortPreviousReadRequestOnRead = true;
  /** Answers after which the same read gives another, with the mails of all servers. */
  readonly #early = new WeakSet<CallResponse>();

  override doRequest(operation: Operation<MailModel>, callback?: OperationCallback<MailModel>, scope?: unknown) {
    mailWrites.readBegins(operation.order);
    return super.doRequest(operation, callback, scope);
  }

  /** Requests the list that the last start showed first, while the folders are still on their way. */
  requestAhead(): void {
    firstPage.begin((params) => {
      const request = this.createRequest(new Operation<MailModel>('read', [], { quiet: true }));
      request.jsonData.params = params;
      return new Promise((resolve) => {
        request.callback = (_, _success, response) => {
          resolve(!response.hasErrors() && isRecord(response.decoded?.result) ? response : undefined);
        };
        super.send(request);
      });
    });
  }

  protected override send(request: ProxyRequest<MailModel>): unknown {
    const { method, params } = request.jsonData;
    const { addRecords, options } = request.operation;
    if (this.shouldAbortPreviousRequest(request) && !addRecords && !options.isAside) {
      request.early = (response) => {
        this.#early.add(response);
        if (!request.isSuperseded) request.callback?.(request, true, response);
      };
    }
    const ahead = method === this.rpcMethods.read ? firstPage.take(params) : undefined;
    if (!ahead) return super.send(request);
    return ahead.then((response) => {
      if (response) request.callback?.call(request.scope, request, true, response);
      else super.send(request);
    });
  }

  protected override fillParams(operation: Operation<MailModel>, request: ProxyRequest<MailModel>): void {
    if (operation.action === 'readPage') this.fillReadParams(operation, request.jsonData.params);
    else super.fillParams(operation, request);
  }

  protected override shouldAbortPreviousRequest(request: ProxyRequest<MailModel>): boolean {
    return request.operation.action === 'readPage' || super.shouldAbortPreviousRequest(request);
  }

  protected override processResponse(
    success: boolean,
    operation: Operation<MailModel>,
    request: ProxyRequest<MailModel>,
    response: CallResponse,
    callback: OperationCallback<MailModel>,
    scope?: unknown,
  ): void {
    const result = response.decoded?.result;
    const mails = isRecord(result) ? (result.list ?? result.result) : undefined;
    for (const mail of Array.isArray(mails) ? mails : []) mailWrites.applyTo(mail, operation.order);
    if (!this.#early.has(response)) mailWrites.readEnds(operation.order);
    // a mail that the user deleted while it was loading is no error to show
    const { id } = operation;
    const hasLeft = id !== undefined && (mailWrites.isLeaving(id) || isPinned(id));
    if (hasLeft) response.stopErrorProcessing();
    super.processResponse(success, operation, request, response, callback, scope);
  }

  protected override transformGetResponseData(result: Plain, operation: Operation<MailModel>): ResultSet<MailModel> {
    // `Mails.getPageWithId` answers with the start of the page that holds the mail
    if (typeof result.start === 'number') operation.start = result.start;
    return super.transformGetResponseData(result, operation);
  }

  protected override filterDeletedItems(items: Plain[]): Plain[] {
    return items.filter(({ id }) => !mailWrites.isLeaving(String(id)));
  }
}

function listFields(): string[] {
  const fields: string[] = [...LIST_FIELDS];
  if (environment.look === 'older') return fields;
  fields.splice(fields.indexOf('isReadOnly') + 1, 0, 'plainBody');
  fields.push('exclamationColor', 'flagColor');
  if (settings.get('webmail.showMailListBody')) fields.push('displayableParts', 'encryptInfo');
  return fields;
}
