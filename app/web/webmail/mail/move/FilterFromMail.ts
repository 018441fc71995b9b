import { Button } from '../../../ui/buttons/Button.ts';
import { environment } from '../../../ui/environment.ts';
import { Checkbox } from '../../../ui/fields/Checkbox.ts';
import { FloatingPanel } from '../../../ui/floating/FloatingPanel.ts';
import type { HandledKeys } from '../../../ui/panel/keys.ts';
import { Mask } from '../../../ui/panel/Mask.ts';
import type * as api from '../../api/api.ts';
import type { TargetFolder } from '../../common/folders/picker/accessibleMailFolders.ts';
import { FilterFoldersCombo } from '../../common/folders/picker/FilterFoldersCombo.ts';
import { filterSaveHelper } from '../../common/rules/FilterSaveHelper.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { windowMode } from '../../frame/start/windowMode.ts';
import { asMarkup } from '../../locale/markup.ts';
import { t_tr, tr } from '../../locale/translate.ts';
import type { MailHost } from '../commands/mailCommands.ts';
import type { MailModel } from '../data/MailModel.ts';
import { mailWrites } from '../data/MailWrites.ts';
import './FilterFromMail.css';

/** Asks where mails are to go, and on request makes a rule that sends their sender's future mails there too. */
export class FilterFromMail extends FloatingPanel {
  static override readonly alias: string = 'filterfrommail';
  static override readonly cls: string = 'panel floatingPanel filterFromMail';
  static override readonly handleKeys: HandledKeys = true;

  readonly #host: Pick<MailHost, 'move' | 'keepOpen'>;
  /** In lower case; empty unless all mails have the same one. */
  readonly #sender: string;
  readonly #picker: FilterFoldersCombo;
  readonly #moveFuture: Checkbox;
  /** Those that haven't been moved yet. */
  #mails: readonly MailModel[];
  readonly #saving = this.own(new Mask(this, { blocksAtOnce: true, text: tr('Saving…', 'common') }));

  /** `by` is the control that the user has used. */
  static open(mails: readonly MailModel[], by: HTMLElement, host: MailHost): void {
    const popover = new FilterFromMail(mails, host);
    const anchor = host.anchorOf(mails, by);
    if (anchor === by) popover.showBy(by, 't-b?');
    else if (windowMode.isInWindow) popover.show();
    else popover.showBy(anchor);
  }

  constructor(mails: readonly MailModel[], host: Pick<MailHost, 'move' | 'keepOpen'>) {
    const title = tr('Move to folder', 'Filters');
    super({ title, alignOrder: ['right', 'bottom', 'top', 'left'] });
    this.el.setAttribute('aria-label', title);
    this.#mails = mails;
    this.#host = host;
    const senders = new Set(mails.map((mail) => mail.get('from').address?.trim().toLowerCase() ?? ''));
    this.#sender = senders.size === 1 ? [...senders][0] : '';

    const label = tr('Select destination folder', 'Filters');
    this.#picker = this.add(
      new FilterFoldersCombo({
        itemId: 'targetFolder',
        allowShared: true,
        label: environment.look === 'newer' ? label : undefined,
        labelAbove: true,
      }),
    );
    this.#picker.input.setAttribute('aria-label', label);
    this.#picker.on('change', () => this.#followTarget());
    this.defaultFocus = this.#picker;
    const future = t_tr('Move also future messages from <b>%1</b>', 'Filters', { t_args: [this.#sender] });
    this.#moveFuture = this.add(
      new Checkbox({ itemId: 'moveFuture', boxLabel: asMarkup(future), hidden: !this.#sender }),
    );
    this.footer.add(new Button({ text: tr('Move', 'common'), isDefault: true, run: () => this.#start() }));
    this.footer.add(new Button({ text: tr('Cancel', 'common'), isCancel: true, run: () => this.close() }));
    // the mail's window must not close under a rule that was refused and can be tried again
    if (host.keepOpen) this.own(host.keepOpen());
  }

  /** Rules can't move mails into another user's mailbox. */
  #followTarget(): void {
    const isShared = this.#picker.target?.folder.t_isPlaceSubscribed() ?? false;
    if (isShared) this.#moveFuture.setValue(false);
    this.#moveFuture.setDisabled(isShared);
  }

  async #start(): Promise<void> {
    const { target } = this.#picker;
    if (!target || this.#saving.isOn) return;
    const makesRule = this.#moveFuture.checked;
    const moving = this.#moveMailsTo(target.folder.id);
    if (makesRule) {
      await this.#saveRule(ruleFor(this.#sender, target), moving);
      return;
    }
    this.close();
    if (await moving) statusNotifier.notify(tr('Message has been moved', 'Filters'));
  }

  /** True when there were mails to move, and the server has moved them all: none was removed elsewhere before. */
  async #moveMailsTo(folderId: string): Promise<boolean> {
    const leaving = this.#mails.filter((mail) => mail.folderId !== folderId);
    if (leaving.length === 0) return false;
    const ids = leaving.map(({ id }) => id);
    let areThere = true;
    const stop = mailWrites.on('gone', (writes) => {
      areThere &&= !ids.some((id) => writes.has(id));
    });
    const staying = await this.#host.move(leaving, folderId);
    stop();
    this.#mails = this.#mails.filter((mail) => !leaving.includes(mail) || staying.includes(mail));
    return areThere && staying.length === 0;
  }

  async #saveRule(rule: api.FilterRule, moving: Promise<unknown>): Promise<void> {
    const release = this.#host.keepOpen?.();
    this.#saving.show();
    try {
      const result = await filterSaveHelper.addFirst(rule);
      if (result === 'saved') statusNotifier.notify(tr('Future messages will be moved', 'Filters'));
      if (result !== 'failed') this.close();
      await moving; // the next press needs to know which mails couldn't be moved
    } finally {
      this.#saving.hide();
      release?.();
    }
  }
}

function ruleFor(sender: string, { path, realPath }: TargetFolder): api.FilterRule {
  return {
    isEnabled: true,
    description: tr('Move messages from %1 to %2', 'Filters', { t_args: [sender, path] }),
    isIncomplete: false,
    // never split: an address with a comma in it would make the rule catch other people's mail
    conditions: [{ testedTarget: 'CtFrom', comparator: 'CcEqual', parameters: [sender] }],
    actions: [
      { type: 'FaFileInto', parameters: [realPath] },
      { type: 'FaStop', parameters: [] },
    ],
    evaluationMode: 'EmAllOf',
  };
}

declare global {
  interface ComponentAliases {
    filterfrommail: FilterFromMail;
  }
}
