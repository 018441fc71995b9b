/*
 * Lists the password rules and marks each as met, not met or neutral. `NewPasswordField` passes
 * the marks with `setData`, sets the highlighting, opens the panel beside its input and hides it
 * on blur. Typing goes on in the field meanwhile, so the panel leaves the focus there.
 */
import { FloatingPanel } from '../../../ui/floating/FloatingPanel.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';
import type { PolicyRule, RuleId } from './PasswordPolicy.ts';
import './PasswordValidationHint.css';

/** Whether each rule is met; one without a mark is neutral. */
export type RuleMarks = Partial<Record<RuleId, boolean>>;

/** The rules of the password policy beside the field in which the user types. It never takes the focus. */
export class PasswordValidationHint extends FloatingPanel {
  static override readonly alias: string = 'passwordvalidationhint';
  static override readonly cls: string = 'panel floatingPanel passwordValidationHint';
  static override readonly autoFocus: boolean = false;

  readonly #rules: readonly PolicyRule[];
  #marks: RuleMarks = {};

  constructor(rules: readonly PolicyRule[]) {
    super({ autoHide: false, keepsFocusOutside: true, alignOrder: ['right', 'bottom', 'top', 'left'] }, 'hide');
    this.#rules = rules;
    // Lets screen readers announce changed marks although the focus is elsewhere.
    this.el.setAttribute('role', 'status');
  }

  /**
   * Replaces all marks: a rule left out becomes neutral again.
   */
  setData(marks: RuleMarks): void {
    this.#marks = marks;
    this.requestUpdate();
  }

  /**
   * Lasts until the next call. The field passes false at each focus and change, so typing on ends
   * the highlighting.
   */
  highlightErrors(isOn: boolean): void {
    this.el.classList.toggle('highlightErrors', isOn);
  }

  /**
   * Empty on purpose: a call must not take the caret out of the password field.
   */
  override focus(): void {}

  protected override template(): Markup {
    return html`<ul>${this.#rules.map(({ description, id }) => this.#row(description, this.#marks[id]))}</ul>`;
  }

  #row(description: string, isMet: boolean | undefined): Markup {
    // Undefined has to be told from false first, or an untouched field would show its rules as
    // broken. The verdict is "No" for a neutral row too, but an empty state keeps it out of the
    // markup.
    const [state, icon] = isMet === undefined ? ['', 'ruleOpen'] : isMet ? ['met', 'check'] : ['notMet', 'close'];
    const verdict = isMet
      ? tr('Yes', 'settings', { t_comment: 'answers a question; also: a requirement of the password is met' })
      : tr('No', 'settings', { t_comment: "a requirement of the password isn't met" });
    return html`<li class=${state}>
      <span class="icon ${icon}" role=${state ? 'img' : nothing} aria-label=${state ? verdict : nothing}></span>${description}
    </li>`;
  }
}

declare global {
  interface ComponentAliases {
    passwordvalidationhint: PasswordValidationHint;
  }
}
