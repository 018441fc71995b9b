/** The data that the server sends with the page: the user, the settings, and what the server can do. */
export interface StartRecord {
  constants?: ServerConstants;
  userDetails?: UserDetails;
  certStoreStatus?: string;
  productVersion?: ProductVersion;
  passwordPolicy?: { isEnabled?: boolean; minLength?: number };
  /** The mailbox that requests for public folders name as their target. */
  publicTarget?: string;
  settings?: { webmail?: Record<string, unknown> };
  signatureImageList?: { id?: string; url?: string }[];
  outOfOffice?: Record<string, unknown>;
  plugins?: { sources?: string[] }[];
}

export interface UserDetails {
  id?: string;
  loginName?: string;
  fullName?: string;
  /** The first one is the user's own address. */
  emails?: string[];
  preferredAddress?: string;
  replyToAddress?: string;
}

export interface ProductVersion {
  productName?: string;
  displayNumber?: string;
  major?: number;
  minor?: number;
  revision?: number;
  build?: number;
}

/** The server's constants that the client reads; it sends more. */
export interface ServerConstants {
  /** Minutes east of UTC in the user's zone at the moment the page was served. */
  USER_TIME_ZONE_OFFSET?: number;
  /** The zone of users who have chosen none. */
  DEFAULT_TIME_ZONE?: string;
  DETECTED_LANGUAGE?: string;
  /** Used while the user has chosen no locale. */
  DETECTED_LOCALES?: string;
  /** `name` is the colour as six hexadecimal digits, `file` the style sheet without its extension. */
  THEMES?: { name: string; file: string }[];
  CUSTOM_CLIENT_LOGO_URL?: string;
  AUTO_COMPLETE_CONTACTS_FOLDER_ID?: string;
  POST_MAX_SIZE_MB?: number;
  /** The base address of the Microsoft Graph service; the service's own when absent. */
  MICROSOFT_GRAPH_URL?: string;
  /** A pattern that every valid folder name matches. */
  REG_EXP_FOLDERNAME?: string;
  /** Seconds that a request for changes may wait at the server; 0 asks in periods instead. */
  LONG_POLL_TIMEOUT?: number;
  /** The server's operating system. */
  OS?: string;
  DISPLAY_MESSAGE_STATUS?: boolean;
  IS_ARCHIVE_FULLTEXT_INDEXED?: boolean;
  IS_FONVEL_INTEGRATED?: boolean;
  IS_FULLTEXT_ENABLED?: boolean;
  IS_INSTANT_MESSAGING_ENABLED?: boolean;
  IS_MULTI_SERVER?: boolean;
  IS_NATIVE_HTML_PARSER_ENABLED?: boolean;
  IS_PUBLIC_FOLDER_PER_DOMAIN?: boolean;
  IS_RUNNING_HTTPS?: boolean;
  /** Where the server listens for secure connections; missing: the usual port. */
  HTTPS_PORT?: number;
  IS_SPAM_LERNING_ENABLED?: boolean; // spelled so on the wire
  IS_WEBASSIST_ENABLED?: boolean;
  IS_WEBASSIST_FORCED?: boolean;
}

/**
 * Takes the record from where the host has put it: `dedov.engine` in the desktop program, a data element in the
 * server's page. It can be read only once.
 */
export function takeStartRecord(): StartRecord | undefined {
  // set by scripts outside the modules, so no declaration can type it
  const { dedov } = globalThis as { dedov?: { engine?: StartRecord } };
  const engine = dedov?.engine;
  if (engine) {
    delete dedov.engine;
    return engine;
  }
  const element = document.getElementById('bootstrap');
  const text = element?.textContent?.trim();
  element?.remove();
  return text ? JSON.parse(text) : undefined;
}
