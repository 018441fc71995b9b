/*
 * Draws a label chip in the rows of a mail list and loads missing labels as the store changes.
 * Store events restart one timer, which has the inherited loader ask for the mails in the store's
 * current range. When the assistant reports changed mails, the view gets `chip` together with
 * `hasChanged`; `chip` records in `drawn` what it drew, and `hasChanged` compares against that.
 */
import { html, type Markup, nothing } from '../../../ui/render.ts';
import type { AiLabelType } from '../../common/assistant/aiLabels.ts';
import { assistant } from '../../common/assistant/OstrelClient.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { MailStore } from '../data/MailStore.ts';
import type { MailListView } from '../list/MailListView.ts';
import { LabelLoader } from './LabelLoader.ts';
import './ListLabels.css';

const ICONS: Partial<Record<AiLabelType, string>> = {
  routed: 'aiRouted',
  routingDrafted: 'aiRouted',
  reasoning: 'aiReasoning',
};

/** The rows are painted and the first mail is asked for by then. Milliseconds. */
const LOAD_DELAY = 60;

/** Shows the assistant's labels in the rows of the compact list. */
export class ListLabels extends LabelLoader {
  constructor(view: MailListView, store: MailStore) {
    super(() => store.getRange().map(({ id }) => id));
    const loading = this.timer(() => void this.fetchAiLabelsForVisibleEmails());
    const loadSoon = () => loading.restart(LOAD_DELAY);
    this.listen(store, 'load', loadSoon);
    this.listen(store, 'datachanged', loadSoon);
    this.listen(assistant, 'mailschange', () => view.showLabels(chip, hasChanged));
    view.showLabels(chip, hasChanged);
    loading.restart(0);
  }
}

/** The label that each mail's row was last drawn with. */
const drawn = new WeakMap<MailModel, AiLabelType | undefined>();

/**
 * A mail that was never drawn reads as undefined, so it counts as changed only once it has a
 * label.
 */
const hasChanged = (mail: MailModel) => drawn.get(mail) !== assistant.getAiLabel(mail.id)?.type;

function chip(mail: MailModel): Markup {
  const label = assistant.getAiLabel(mail.id);
  // Recorded before the early return, so that a vanished label is remembered too.
  drawn.set(mail, label?.type);
  if (!label) return nothing;
  const icon = ICONS[label.type];
  return html`<span class="ai-label ai-label-${label.type}" title=${label.text}>
    ${icon ? html`<span class="icon ai-label-icon ${icon}" aria-hidden="true"></span>` : nothing}
    <span class="ellipsis">${label.text}</span>
  </span>`;
}
