import { tr } from '../../locale/translate.ts';
import { shownText } from '../utils/texts.ts';

type Page = { title: string } & Partial<ParentNode>;
type Shown = 'original' | 'about' | 'composer' | 'emailPreview';

/** Keeps the window's title in step with what the window shows. */
export class TitleManager {
  /** The current module. */
  module: string | null = null;
  /** Unread messages in the Inbox; unknown at first. */
  unreadCount: number | undefined;

  readonly #originalTitle: string;
  #state: Shown = 'original';
  /** What the mail module goes back to. */
  #action: 'composer' | 'preview' | null = null;
  #hadPreviewBeforeComposer = false;
  #ignoresEmailPreview = false;
  #composerSubject = '';
  #previewSubject = '';
  readonly #page: Page;

  /** `page` is the document, or its stand-in in tests. */
  constructor(page: Page) {
    this.#page = page;
    this.#originalTitle = page.title;
  }

  setMailsUnread(count: number): void {
    this.unreadCount = count;
    this.#write();
  }

  /** Goes back to what the module shows by itself. */
  restoreTitle(): void {
    const action = this.module === 'mail' && this.#action;
    this.#show(action === 'composer' ? 'composer' : action === 'preview' ? 'emailPreview' : 'original');
  }

  showAbout(): void {
    this.#show('about');
  }

  /** Called when an editor opens, in any module, and again when the subject of a new message is known. */
  showNewMessage(subject = ''): void {
    if (this.module !== 'mail') {
      this.restoreTitle();
      return;
    }
    if (this.#action !== 'composer') this.#hadPreviewBeforeComposer = this.#state === 'emailPreview';
    this.#action = 'composer';
    this.#composerSubject = subject;
    this.#show('composer');
  }

  showEmailPreview(subject: string): void {
    if (!this.#ignoresEmailPreview) {
      this.#previewSubject = subject;
      this.#show('emailPreview');
    }
    this.#ignoresEmailPreview = false;
  }

  disableComposerState(): void {
    this.#action = this.#hadPreviewBeforeComposer ? 'preview' : null;
    this.#hadPreviewBeforeComposer = false;
    this.#ignoresEmailPreview = false; // none was drawn anew in an empty folder
    this.restoreTitle();
  }

  /** Called by the locator before it changes the location. */
  pathChanged(module: string | undefined, _action: string | undefined, previousHash: string): void {
    this.module = module ?? null;
    if (module === 'mail') {
      if (previousHash === '#mail') return;
      if (previousHash === '#window/mail/compose' && this.#action !== 'composer') {
        this.showNewMessage();
        return;
      }
      // the preview behind the composer is drawn anew, which must not take the composer's title away
      if (this.#action === 'composer') this.#ignoresEmailPreview = true;
    }
    this.restoreTitle();
  }

  /** A module has opened another folder, perhaps by itself while the user is elsewhere. */
  folderChanged(module: string): void {
    if (module === 'mail') this.#action = null;
    if (module === this.module) this.restoreTitle();
  }

  #show(state: Shown): void {
    this.#state = state;
    this.#write();
  }

  #write(): void {
    const module = moduleTitle(this.module);
    const title = shownText(module ? `${module} - ${this.#title()}` : this.#title());
    const text = this.#page.querySelector?.('title')?.firstChild;
    // `document.title` ends an undo step in Chromium: Ctrl+Z would take back a typed subject letter by letter
    if (text) text.nodeValue = title;
    else this.#page.title = title;
  }

  #title(): string {
    const original = this.unreadCount ? `(${this.unreadCount}) ${this.#originalTitle}` : this.#originalTitle;
    switch (this.#state) {
      case 'about':
        return tr('About dialog - About Halvern Quorvel®', 'common');
      case 'composer':
        return this.#composerSubject
          ? `${tr('Email composer', 'common')} - ${this.#composerSubject}`
          : tr('Email composer - New message', 'common');
      case 'emailPreview':
        return this.#previewSubject ? `${original} - ${this.#previewSubject}` : original;
      default:
        return original;
    }
  }
}

function moduleTitle(module: string | null): string {
  switch (module) {
    case 'messages':
      return tr('Chat', 'common');
    case 'calendar':
      return tr('Calendar', 'common');
    case 'contacts':
      return tr('Contacts', 'common');
    case 'tasks':
      return tr('Tasks', 'common');
    case 'notes':
      return tr('Notes', 'common');
    default:
      return '';
  }
}
