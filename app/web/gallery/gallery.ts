import '../webmail/styles/client.css';
import './gallery.css';
import { setEnvironment } from '../ui/environment.ts';
import { html, type Markup, render } from '../ui/render.ts';
import { THEME_COLORS } from '../webmail/styles/themes.ts';
import { dress } from './dress.ts';

/** A file in `sections/` is a part of the gallery. It shows one subject in every state that people will meet. */
export interface Section {
  title: string;
  /** smaller ones stand further up */
  order: number;
  show: () => Markup;
  /** What lies over the page once it is opened, by names; `?open=NAME` does so at once, as for the pictures. */
  opens?: Readonly<Record<string, () => void>>;
}

const SWITCHES = { look: ['newer', 'older'], mode: ['light', 'dark'] } as const;

const address = new URL(location.href);
const root = document.documentElement;
const sections = Object.values(import.meta.glob<Section>('./sections/*.ts', { eager: true }));
const wanted = address.searchParams.get('only');
const opened = address.searchParams.get('open');
root.dataset.opens = sections.flatMap(({ opens = {} }) => Object.keys(opens)).join(' '); // for who takes the pictures

dress(address);
setEnvironment({ look: root.dataset.look === 'older' ? 'older' : 'newer' });
render(
  html`
    <header class="gallery-switches">
      <img src=${new URL('../webmail/styles/brand/qvi.svg', import.meta.url).href} width="24" height="24" alt="" />
      <h1>Gallery</h1>
      ${Object.entries(SWITCHES).map(
        ([name, values]) => html`
          <fieldset aria-label=${name}>
            ${values.map(
              (value) => html`
                <label>
                  <input type="radio" name=${name} .checked=${root.dataset[name] === value}
                    @change=${() => choose(name, value)} />
                  ${value}
                </label>`,
            )}
          </fieldset>`,
      )}
      <fieldset aria-label="accent" class="gallery-accents">
        ${THEME_COLORS.map(
          (color) =>
            html`<button title=${color} style="background:#${color}" @click=${() => choose('accent', color)}></button>`,
        )}
      </fieldset>
    </header>
    <main>
      ${sections
        .filter(({ opens, title }) => (opened ? opens?.[opened] : !wanted || title === wanted))
        .sort((a, b) => a.order - b.order)
        .map(({ title, show }) => html`<section class="gallery-section"><h2>${title}</h2>${show()}</section>`)}
    </main>`,
  document.body,
);

if (opened) for (const { opens } of sections) opens?.[opened]?.();

function choose(name: string, value: string): void {
  address.searchParams.set(name, value);
  history.replaceState(null, '', address);
  // widgets are made for one look
  if (name === 'look') location.reload();
  else dress(address);
}
