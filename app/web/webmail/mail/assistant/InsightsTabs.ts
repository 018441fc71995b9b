/*
 * Renders the two tabs of the insights panel from one Insights object. The panel hands the same
 * object to both through setInsights, which stores it and renders again. One tab turns it into
 * verdicts with details that fold out, the other splits each source into a type and its content.
 * Missing insights are a normal state, shown as no verdicts and as "No Sources".
 */
import { Component } from '../../../ui/Component.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import type { Insights } from '../../common/assistant/replies.ts';
import { tr } from '../../locale/translate.ts';
import { type Analysis, analysesOf, splitSource } from './analyses.ts';

/**
 * Icon class by the kind of an analysis; verdict() looks it up, so each kind needs an entry.
 */
const ICONS = { filter: 'filter', routing: 'aiRouted' };

/** What a tab of the insights shows. */
class InsightsTab extends Component {
  protected insights: Insights | undefined;

  setInsights(insights: Insights | undefined): void {
    this.insights = insights;
    this.update();
  }
}

/** The two verdicts, and their details, of which one at most is open. */
export class ReasoningTab extends InsightsTab {
  static override readonly cls: string = 'tab-content';

  /**
   * Holds the kind, not the analysis object, so open details stay open when new insights for the
   * same mail arrive. The panel resets it when it turns to another mail.
   */
  #open: Analysis['kind'] | undefined;

  openDetails(kind: Analysis['kind'] | undefined): void {
    this.#open = kind;
    this.update();
  }

  protected override template(): Markup {
    const analyses = this.insights ? analysesOf(this.insights) : [];
    return html`<div class="analysis-items">${analyses.map(verdict)}</div>
      ${analyses.map((analysis) => this.#details(analysis))}`;
  }

  #details({ detailsTitle, kind, reasons, recommendation }: Analysis): Markup {
    const isOpen = this.#open === kind;
    // A recommendation with empty text counts as none, which leaves out both the label in the
    // header and the last entry of the list.
    const shown = recommendation?.text ? recommendation : undefined;
    // The two classes are independent: a negative routing recommendation gets "purple negative", a
    // negative one of the other kind just "negative".
    const tone = `${kind === 'routing' ? 'purple' : ''} ${shown?.isNegative ? 'negative' : ''}`;
    return html`<div class="accordion-item">
      <button type="button" class="accordion-header" aria-expanded=${isOpen} @click=${() => this.openDetails(isOpen ? undefined : kind)}>
        <span class="icon chevron expand ${isOpen ? 'rotated' : ''}" aria-hidden="true"></span>
        <span class="accordion-title">${detailsTitle}</span>
        ${shown ? html`<span class="respond-button ellipsis ${tone}">${shown.text}</span>` : nothing}
      </button>
      <dl class="accordion-content" ?hidden=${!isOpen}>
        ${reasons.map(({ heading, text }) => html`<dt>${heading}</dt><dd class="reasoning-text">${text}</dd>`)}
        ${shown ? html`<dt>${shown.heading}</dt><dd class="recommendation-value ${tone}">${shown.text}</dd>` : nothing}
      </dl>
    </div>`;
  }
}

export class SourcesTab extends InsightsTab {
  static override readonly cls: string = 'tab-content sources-card';

  protected override template(): Markup {
    // Without insights the whole chain gives undefined, so the fallback makes it an empty list,
    // treated below like insights without sources.
    const sources = this.insights?.sources.map(splitSource) ?? [];
    if (sources.length === 0) return html`<p class="source-item no-sources">${tr('No Sources', 'ostrel')}</p>`;
    return sources.map(
      ([type, content]) => html`<p class="source-item">
        <span class="icon aiSources" aria-hidden="true"></span>
        <span><span class="source-label">${`${type}:`}</span> <span class="source-value">${content}</span></span>
      </p>`,
    );
  }
}

/**
 * Needs nothing of the tab's state, so it can be passed to map as it is.
 */
function verdict({ kind, label, value }: Analysis): Markup {
  return html`<div class="analysis-item">
    <span class="icon ${ICONS[kind]}" aria-hidden="true"></span>
    <div class="item-label">${label}</div>
    <div class="item-value">${value}</div>
  </div>`;
}
