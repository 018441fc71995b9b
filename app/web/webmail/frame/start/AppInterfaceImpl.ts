import type { Source } from '../../../ui/Source.ts';
import { AppActions } from './AppActions.ts';
import type { AppInterface } from './AppInterface.ts';

interface RecordWithId {
  readonly id: string;
}

interface ChatStatus extends RecordWithId {
  get(name: 'unreadCount'): unknown;
}

type Handlers = Record<string, (...args: never[]) => void>;

/** Passes events of some controllers and stores to the host, before their own listeners run. */
export class AppInterfaceImpl {
  readonly #observed = new Set<string>();
  readonly #handlers: Record<string, Handlers>;
  readonly #hooks: Pick<AppInterface, 'dispatch'>;

  constructor(hooks: Pick<AppInterface, 'dispatch'>) {
    this.#hooks = hooks;
    this.#handlers = {
      MailController: {
        mailRead: (mail: RecordWithId) => hooks.dispatch(AppActions.mailRead(mail.id)),
      },
      CalendarInboxController: {
        eventInvitationRemoved: (invitation: { event: RecordWithId }) =>
          hooks.dispatch(AppActions.eventInvitationRemoved(invitation.event.id)),
      },
    };
  }

  /** Called by the application whenever it hands out a controller by its name. */
  controllerObtained(name: string, controller: Source): void {
    if (this.#observed.has(name)) return;
    this.#observed.add(name);
    const handlers = this.#handlers[name];
    if (handlers) observe(controller, handlers);
  }

  /** Called by the application once its own start is done. */
  init(chatStatusStore: Source): void {
    observe(chatStatusStore, {
      update: (_store: unknown, record: ChatStatus, operation: string, names: readonly string[] | null) => {
        if (operation !== 'edit' || !names?.includes('unreadCount') || record.get('unreadCount') !== 0) return;
        this.#hooks.dispatch(AppActions.conversationRead(record.id));
      },
    });
  }
}

function observe(source: Source, handlers: Handlers): void {
  source.observe((name, args) => {
    if (Object.hasOwn(handlers, name)) Reflect.apply(handlers[name], undefined, args);
  });
}
