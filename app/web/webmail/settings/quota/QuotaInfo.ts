/*
 * Shows the used storage and item count, each in a gauge with a bar and a text. `setData` takes
 * the quota record, fills in missing numbers and hands each pair to its gauge, which decides
 * whether there is a limit and whether it is reached. The look selects between the short figures
 * and the full sentences of `quotaTexts.ts`, and also when a gauge counts as exceeded.
 */
import { Container } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { ProgressBar } from '../../../ui/fields/ProgressBar.ts';
import type { QuotaPageEvents, QuotaInfo as QuotaRecord } from '../../frame/notices/quota/QuotaInfo.ts';
import { bytesToBestUnits } from '../../frame/utils/sizes.ts';
import { tr } from '../../locale/translate.ts';
import { SettingsPanel, type SettingsPanelEvents } from '../SettingsPanel.ts';
import { Note, Section } from '../sections.ts';
import { itemsFigures, itemsSentence, spaceFigures, spaceSentence, type Usage } from './quotaTexts.ts';
import './QuotaInfo.css';

/** One limit: its bar, and its figures in words. */
class QuotaGauge extends Container {
  static override readonly cls: string = 'quotaGauge';

  readonly #bar: ProgressBar;
  /**
   * Hidden like the bar at first: which of the two applies is known only with the first figures.
   */
  readonly #unlimited = new Note(tr('Unlimited', 'settings'), { hidden: true });
  readonly #figures: Note;

  /** `name` begins the item ids of its parts. */
  constructor(name: string, label: string) {
    super();
    this.add(this.#unlimited);
    this.#bar = this.add(
      new ProgressBar({ itemId: `${name}ProgressBar`, label, value: 0, isLevel: true, hidden: true }),
    );
    this.#figures = this.add(new Note('', { itemId: `${name}Field`, cls: 'quotaFigures' }));
  }

  /**
   * `percent` is only written on the bar in the older look; the bar's length comes from `used /
   * limit`. With 2048 of 2048 the bar is at 1 and the gauge is `full`; the older look calls it
   * `exceeded` too, the newer one only from 2049.
   */
  setUsage({ limit, used }: Usage, percent: number, text: string): void {
    const hasLimit = limit > 0;
    // Without a limit the division would give Infinity or NaN, so the bar stays at 0.
    this.#bar.updateProgress(hasLimit ? used / limit : 0, environment.look === 'newer' ? '' : `${percent}%`);
    this.#bar.setVisible(hasLimit || environment.look === 'newer');
    // Reads what the line above has just set, so the order matters. The newer look keeps its empty
    // bar and has "Unlimited" in the figures instead.
    this.#unlimited.setVisible(this.#bar.hidden);
    this.#figures.setText(text);
    this.el.classList.toggle('full', hasLimit && used >= limit);
    this.el.classList.toggle('exceeded', hasLimit && (environment.look === 'newer' ? used > limit : used >= limit));
  }
}

/** The page that shows how much of the mailbox's storage and item count is used. */
export class QuotaInfo extends SettingsPanel {
  static override readonly alias: string = 'settingsQuotaInfo';
  /**
   * Only a type: it lets the controller fire `getdata` on the page, and creates no field.
   */
  declare readonly events: SettingsPanelEvents & QuotaPageEvents;

  /**
   * The look is read once here; `setData` fills in the text even while the note is hidden.
   */
  readonly #spaceSentence = new Note('', { itemId: 'consumedSpaceTopField', hidden: environment.look !== 'newer' });
  readonly #space = new QuotaGauge('consumedSpace', tr('Storage', 'settings'));
  readonly #items = new QuotaGauge('messagesCount', tr('Items Count', 'settings'));

  constructor() {
    super({
      title: environment.look === 'newer' ? tr('Quota Settings', 'settings') : tr('Disk Space', 'settings'),
      footer: false,
    });
    const description = tr('Items consist of messages, calendar events, contacts, tasks and notes.', 'settings');
    this.setItems([
      new Section(environment.look === 'newer' ? tr('Storage', 'settings') : '', [this.#spaceSentence, this.#space]),
      new Section(tr('Items Count', 'settings'), [
        new Note(description, { itemId: 'itemsCountDescriptionField' }),
        this.#items,
      ]),
    ]);
  }

  setData(info: QuotaRecord): void {
    // A missing limit becomes 0, which means none: a record with only `spaceUsed: 2048` gives a
    // gauge without a limit.
    const space = { used: info.spaceUsed ?? 0, limit: info.spaceLimit ?? 0 };
    const items = { used: info.messagesUsed ?? 0, limit: info.messagesLimit ?? 0 };
    const used = bytesToBestUnits(space.used);
    this.#spaceSentence.setText(tr('Your account uses %1 of storage.', 'common', { t_args: [used] }));
    this.#space.setUsage(
      space,
      info.spaceFullRation,
      environment.look === 'newer' ? spaceFigures(space) : spaceSentence(space),
    );
    this.#items.setUsage(
      items,
      info.itemsFullRation,
      environment.look === 'newer' ? itemsFigures(items) : itemsSentence(items),
    );
  }
}
