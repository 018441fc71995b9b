/*
 * Builds the questions that come before a change to events and puts them to the user. The builders
 * return plain data: translated texts and, for a `ScopeQuestion`, a table from answers to scopes.
 * `ask` shows such a question and gives the answer, which `askScope` then looks up in that table.
 */
import type { Answer, AnswerButton } from '../../../ui/floating/MessageBox.ts';
import type * as api from '../../api/api.ts';
import { tr } from '../../locale/translate.ts';
import type { Messages } from '../context.ts';

export interface Question {
  title: string;
  msg: string;
  /** The texts of the buttons. Without one for `cancel` there is no such button. */
  buttonText: Partial<Record<AnswerButton, string>>;
}

/** An answer without a scope leaves everything as it is. */
export interface ScopeQuestion extends Question {
  scopes: Partial<Record<Answer, api.ModificationType>>;
}

export function ask(messages: Messages, { title, msg, buttonText }: Question): Promise<Answer> {
  // The text for `cancel` alone decides between two and three buttons. Of the questions here, only
  // the creator's in `changeRepeatingQuestion` has one.
  const buttons = buttonText.cancel ? 'YESNOCANCEL' : 'YESNO';
  return messages.askUser({ title, msg, buttonText, buttons, icon: 'question' });
}

export async function askScope(messages: Messages, question: ScopeQuestion): Promise<api.ModificationType | undefined> {
  // An answer that the table lacks gives `undefined`. With `{ yes: 'modifyAll' }`, a `no` does so,
  // and callers have to take it as no change.
  return question.scopes[await ask(messages, question)];
}

export function showReadOnlyAlert(messages: Messages, multiChange = false): void {
  const msg = multiChange
    ? tr('You do not have rights to change these events.', 'calendar')
    : tr('You do not have rights to change this event.', 'calendar');
  messages.show({ title: tr('Not allowed', 'calendar'), msg, buttons: 'OK' });
}

/**
 * A function, so that `tr` runs when a question is built and not when the module loads.
 */
const cancel = () => tr('Cancel', 'common');

/** Of the repeat rule, or else of the private flag. */
export const changeFutureQuestion = (isRuleModify: boolean): ScopeQuestion => ({
  title: tr('Change future events?', 'calendar'),
  msg: isRuleModify
    ? tr('Do you really want to modify repeat rule so that this and future events will change?', 'calendar')
    : tr(
        'Do you really want to modify "Private" settings, so that this and the future events get changed?',
        'calendar',
      ),
  buttonText: {
    yes: tr('Change', 'calendar', { t_comment: 'a button: change the events all the same' }),
    no: cancel(),
  },
  scopes: { yes: 'modifyAllFollowing' },
});

/**
 * The scope is `modifyAll` for a single event, too; `completeChange` narrows it when an exception
 * moves.
 */
export function changeCalendarQuestion(isRecurrent: boolean, areOwnersDiffer: boolean): ScopeQuestion {
  const question = isRecurrent
    ? tr('Do you really want to move this event and all its occurrences to another calendar?', 'calendar')
    : tr('Do you really want to move this event to another calendar?', 'calendar');
  const note = tr('Note that the former owner could lose access to the event.', 'calendar');
  return {
    title: tr('Moving an event', 'calendar'),
    msg: areOwnersDiffer ? `${question}\n${note}` : question,
    buttonText: {
      yes: isRecurrent
        ? tr('Move all', 'calendar')
        : tr('Move', 'calendar', { t_comment: 'a button: move the event to another calendar' }),
      no: cancel(),
    },
    scopes: { yes: 'modifyAll' },
  };
}

/**
 * The creator chooses between this event and the future ones; anyone else can only change the
 * whole series or nothing.
 */
export function changeRepeatingQuestion(isCreator: boolean): ScopeQuestion {
  const title = tr('Repeating event', 'calendar');
  if (!isCreator) {
    return {
      title,
      msg: tr('Do you want to change all events in the series?', 'calendar'),
      buttonText: { yes: tr('All', 'calendar', { t_comment: 'a button: all events of the series' }), no: cancel() },
      scopes: { yes: 'modifyAll' },
    };
  }
  // Here `no` is a choice and not a refusal: it stands for this and the later events. Only
  // `cancel`, which has no scope, leaves the series alone, so code that takes every `no` as a
  // refusal would lose the second choice.
  return {
    title,
    msg: tr('Do you want to change only this event or this and all future events?', 'calendar'),
    buttonText: {
      yes: tr('This Event', 'calendar', { t_comment: 'a button: change or delete this event only' }),
      no: tr('Future Events', 'calendar', {
        t_comment: 'a button: change or delete this event and the later ones of its series',
      }),
      cancel: cancel(),
    },
    scopes: { yes: 'modifyThis', no: 'modifyAllFollowing' },
  };
}

/**
 * Has no scopes, because `moveToCalendar` picks the modification for each record itself and needs
 * only the `yes`. A count of 0 would get the text for one series, so the caller asks only when
 * there is at least one.
 */
export const moveSeriesQuestion = (seriesCount: number): Question => ({
  title: tr('Change all events?', 'calendar'),
  msg:
    seriesCount > 1
      ? tr(
          'You have selected occurrences of several repeating events. Each series of events will be moved to a different calendar.',
          'calendar',
        )
      : tr(
          'You have selected an occurrence of a repeating event. The whole series of events will be moved to a different calendar.',
          'calendar',
        ),
  buttonText: { yes: tr('Change', 'calendar'), no: cancel() },
});
