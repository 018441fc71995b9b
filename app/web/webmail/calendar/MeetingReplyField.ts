/*
 * A text area whose content is cut to a fixed length on each way in: the configured value, values
 * set later and typed text. The cut is silent, so callers get the beginning of a longer text and
 * no error.
 */
import { TextArea, type TextAreaConfig } from '../../ui/fields/TextArea.ts';
import { tr } from '../locale/translate.ts';

const MAX_LENGTH = 255;

/** The comment that goes to the organizer with an answer to an invitation. It raises `change` at every edit. */
export class MeetingReplyField extends TextArea {
  static override readonly alias: string = 'meetingreplyfield';

  constructor(config: TextAreaConfig = {}) {
    const emptyText = tr('Your reply', 'calendar');
    const value = config.value?.slice(0, MAX_LENGTH);
    // The value and the limit stand after the spread, so a config can't override them; `minHeight`
    // stands before it and can be changed.
    super({
      emptyText,
      autoHeight: true,
      minHeight: 30,
      ...config,
      value,
      maxLength: MAX_LENGTH,
      enforceMaxLength: true,
    });
    this.input.setAttribute('aria-label', emptyText);
    this.input.setAttribute('rows', '1');
  }

  protected override toValue(value: string | null | undefined): string {
    return super.toValue(value).slice(0, MAX_LENGTH);
  }

  protected override parse(text: string): string {
    // Of 300 characters the first 255 stay.
    return text.slice(0, MAX_LENGTH);
  }
}

declare global {
  interface ComponentAliases {
    meetingreplyfield: MeetingReplyField;
  }
}
