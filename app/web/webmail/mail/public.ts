// What other modules may use of mail. Nothing here pulls in a view that the first screen doesn't have.

export { MailFromStore } from './data/MailFromStore.ts';
