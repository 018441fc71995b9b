/*
 * Drives the host bridge with small event sources and a mock dispatch, and checks which events
 * become host actions. The bridge observes a source rather than listening to it, so the order
 * against ordinary listeners matters too.
 */
import { expect, test, vi } from 'vitest';
import { Source, type SourceEvents } from '../../../ui/Source.ts';
import { AppInterfaceImpl } from './AppInterfaceImpl.ts';

class MailController extends Source {
  declare readonly events: SourceEvents & { mailRead: [mail: { id: string }] };
}

class StatusStore extends Source {
  declare readonly events: SourceEvents & {
    update: [store: unknown, record: object, operation: string, names: readonly string[]];
  };
}

test("the host hears of read mails before the controller's listeners, once each", () => {
  const dispatch = vi.fn();
  const impl = new AppInterfaceImpl({ dispatch });
  const controller = new MailController();
  impl.controllerObtained('MailController', controller);
  // The name is remembered at the first call, so this one adds no second observer and the mail is
  // reported once.
  impl.controllerObtained('MailController', controller);
  controller.on('mailRead', () => expect(dispatch).toHaveBeenCalledTimes(1));
  controller.fire('mailRead', { id: 'm1' });
  expect(dispatch.mock.calls).toEqual([[{ type: 'mailRead', recordId: 'm1' }]]);
  // Counts the check inside the listener, which would otherwise be missed silently if the listener
  // never ran.
  expect.assertions(2);
});

test('a conversation is read when its last unread message is', () => {
  const dispatch = vi.fn();
  const store = new StatusStore();
  new AppInterfaceImpl({ dispatch }).init(store);
  const update = (unreadCount: number, operation: string, name: string) =>
    store.fire('update', store, { id: 'c1', get: () => unreadCount }, operation, [name]);
  // These three calls each break one condition: one message is still unread, another field
  // changed, the operation isn't an edit.
  update(1, 'edit', 'unreadCount');
  update(0, 'edit', 'status');
  update(0, 'commit', 'unreadCount');
  expect(dispatch).not.toHaveBeenCalled();
  update(0, 'edit', 'unreadCount');
  expect(dispatch.mock.calls).toEqual([[{ type: 'conversationRead', recordId: 'c1' }]]);
});
