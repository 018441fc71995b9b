/*
 * Offers the place of the preview pane as a radio group of 'right', 'bottom' and 'hidden', with
 * `option` building the picture and text of each choice.
 */
import { RadioGroup } from '../../../ui/fields/RadioGroup.ts';
import { html } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';

/**
 * The value doubles as a CSS class, so 'right' gives `layoutPicture right`, and a renamed value
 * needs its styles renamed too. Screen readers skip the picture and get the text.
 */
const option = (value: string, text: string) => ({
  value,
  text: html`<span class="layoutPicture ${value}" aria-hidden="true"><i class="list"></i><i class="preview"></i></span>${text}`,
});

/** The place of the preview pane, as three small pictures. */
export class LayoutSwitcher extends RadioGroup<string | null> {
  static override readonly alias: string = 'settingslayoutswitcher';
  static override readonly cls: string = 'field radioGroup layoutSwitcher';

  constructor() {
    super({
      label: tr('Preview pane', 'common'),
      labelAbove: true,
      value: null,
      options: [
        option('right', tr('Right', 'common', { t_comment: 'place of the preview, beside the list' })),
        option('bottom', tr('Bottom', 'common', { t_comment: 'place of the preview, below the list' })),
        option('hidden', tr('Hidden', 'common', { t_comment: 'there is no preview' })),
      ],
    });
  }
}

declare global {
  interface ComponentAliases {
    settingslayoutswitcher: LayoutSwitcher;
  }
}
