/*
 * Builds the editor's form in the document for tests and stands a fake server in for the
 * connection. `useParts` makes a new form before each test and removes it afterwards, while `fill`
 * and `follow` hand an event to the form's parts as if it had been opened or changed on the
 * server. Both wait for the redraw, so a test can read the texts right after awaiting them.
 */
import { afterEach, beforeEach } from 'vitest';
import { setEnvironment } from '../../../ui/environment.ts';
import { redrawn } from '../../../ui/testWaits.ts';
import { connection, hooks } from '../../api/api.ts';
import { type FakeRequest, FakeServer } from '../../api/calls/FakeServer.ts';
import '../../styles/client.css';
import { uiClock } from '../../locale/uiTexts.ts';
import { Occurrence } from '../data/Occurrence.ts';
import type { OccurrenceValues } from '../data/occurrenceFields.ts';
import type { EditedEvent } from './EditorPart.ts';
import { EditorPanel } from './form/EditorPanel.ts';
import { type Rights, rightsOf } from './form/Rights.ts';
import { createParts, type EditorParts } from './parts.ts';

/** In January 2031; the 14th is a Tuesday. */
export const at = (day: number, hour = 0, minute = 0) => new Date(2031, 0, day, hour, minute);

export const AS_GUEST: Partial<Rights> = { mode: 'partial', isCreator: false, canInvite: false };

/** The editor's form without its window, and a server that answers when the test lets it. */
export class TestParts {
  readonly server = new FakeServer();
  readonly panel = new EditorPanel().mount(document.body);
  readonly parts: EditorParts = createParts(this.panel);

  /** Shows a stored event of the user's own, unless `rights` differs. */
  async fill(values: OccurrenceValues = {}, rights: Partial<Rights> = {}): Promise<void> {
    const event = eventOf(values, rights);
    // Closing comes first, so that a second `fill` in one test doesn't meet parts that are still
    // open.
    for (const part of this.parts.all) part.close();
    this.panel.showBlocks(event.rights);
    for (const part of this.parts.all) part.fill(event);
    await redrawn();
  }

  /** The event has changed on the server. */
  async follow(values: OccurrenceValues): Promise<void> {
    // Rights given to `fill` don't carry over: the followed event has the default ones.
    const event = eventOf(values, {});
    for (const part of this.parts.all) part.follow(event);
    await redrawn();
  }

  /** The requests of a method that wait for their answer. */
  waiting(method: string): FakeRequest[] {
    return this.server.requests.filter((request) => request.method === method && !request.isOver);
  }

  texts(selector: string): string[] {
    return [...this.panel.el.querySelectorAll(selector)].map((one) => one.textContent.replace(/\s+/g, ' ').trim());
  }
}

export function useParts(look: 'newer' | 'older', use: (form: TestParts) => void): void {
  let form: TestParts;
  beforeEach(() => {
    // Comes before the form is built, so that anything its constructors read from the environment
    // belongs to this look.
    setEnvironment({ look, ...uiClock() });
    form = new TestParts();
    connection.http = form.server;
    hooks.serverErrors = hooks.reportError = () => undefined;
    use(form);
  });
  afterEach(() => {
    for (const part of form.parts.all) {
      part.close();
      part.destroy();
    }
    form.panel.destroy();
  });
}

function eventOf(values: OccurrenceValues, rights: Partial<Rights>): EditedEvent {
  // The values come last and replace the defaults, an event on the 14th from 10:00 to 11:00.
  const record = new Occurrence({ id: 'e#1', start: at(14, 10), end: at(14, 11), ...values });
  return {
    record,
    rights: { ...rightsOf(record, true, undefined), isNew: false, ...rights },
    options: { t_isNew: false, t_folders: [], t_calendarNames: new Map() },
    files: record.get('attachments'),
  };
}
