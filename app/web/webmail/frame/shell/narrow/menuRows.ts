import { html, type Markup, nothing } from '../../../../ui/render.ts';

export interface MenuRow {
  text: string;
  /** Muted, behind the text. */
  detail?: string;
  icon?: string;
  count?: number;
  /** The count is emphasised. */
  isNew?: boolean;
  /** The open folder, or the module shown. */
  isCurrent?: boolean;
  /** Levels below the first row of its list. */
  indent?: number;
  /** Leads to a list inside the menu. */
  leadsOn?: boolean;
  /** Missing: the row only names what follows. */
  run?(): void;
  /** A right click, the menu key or a held finger. */
  showMenu?(event: MouseEvent): void;
  /** A second button at the end. */
  end?: Markup;
}

/** Deeper levels would leave no room for the name. */
const MOST_INDENTS = 4;

export const menuIcon = (cls: string) => html`<span class="icon ${cls}" aria-hidden="true"></span>`;

export function menuRow(row: MenuRow): Markup {
  const { count, detail, icon, indent = 0, run } = row;
  return html`<li class=${row.leadsOn ? 'mobileMenuRow leadsOn' : 'mobileMenuRow'} data-indent=${Math.min(indent, MOST_INDENTS)} @contextmenu=${row.showMenu}>
    <button type="button" class="rowMain" ?disabled=${!run} aria-current=${row.isCurrent ? 'true' : nothing} @click=${run}>
      ${icon ? menuIcon(icon) : nothing}
      <span class="rowText ellipsis"><bdi>${row.text}</bdi>${detail ? html` <bdi class="rowDetail">${detail}</bdi>` : nothing}</span>
      ${count === undefined ? nothing : html`<span class=${row.isNew ? 'rowCount isNew' : 'rowCount'}>${count}</span>`}
      ${row.leadsOn ? menuIcon('arrowRight') : nothing}</button
    >${row.end}
  </li>`;
}

export function menuSection(title: string, rows: Markup, tool: Markup = nothing): Markup {
  return html`<section class="mobileMenuSection">
    <div class="mobileMenuSubtitle"><h3>${title}</h3>${tool}</div>
    <ul aria-label=${title}>${rows}</ul>
  </section>`;
}
