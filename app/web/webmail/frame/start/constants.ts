import type { Environment } from '../../../ui/environment.ts';
import { LIMITS } from '../../api/calls/limits.ts';
import { tr, trLater } from '../../locale/translate.ts';
import type { ProductVersion, ServerConstants, StartRecord, UserDetails } from './startRecord.ts';

export type Look = Environment['look'];

/** A label of events. */
export interface CalendarCategory {
  color: string;
  iconClass: string;
  readonly displayText: string;
}

/** Fixed values of the client. The texts are translated when they are read. */
const fixed = {
  oneMinuteMilliseconds: 60_000,
  oneDayMilliseconds: 86_400_000,

  CALENDAR: 'calendar',
  CONTACTS: 'contacts',
  MAIL: 'mail',
  MESSAGES: 'messages',
  TASKS: 'tasks',
  NOTES: 'notes',
  SETTINGS: 'settings',
  OSTREL: 'ostrel',

  CALENDAR_DAYVIEW: 'dayView',
  CALENDAR_WEEKVIEW: 'weekView',
  CALENDAR_MONTHVIEW: 'monthView',
  CALENDAR_AGENDAVIEW: 'agendaView',

  /** The listener group of the change feed that watches all contact folders for the completion of addresses. */
  CONTACTS_AUTOCOMPLETE: 'contactsAutoComplete',

  /** The server's names of folders; their translations are found by them. */
  baseFolders: {
    inbox: 'INBOX',
    deleteItems: 'Deleted Items',
    junkEmail: 'Junk E-mail',
    sentItems: 'Sent Items',
    drafts: 'Drafts',
  },
  rootFolders: { publicFolders: 'Public Folders', archiveFolders: 'Archive Folders' },

  /** Field mappings compare with it by identity, so it is frozen. */
  EMPTY_OBJECT: Object.freeze({}),

  /** Put before the address of a link that has no scheme. */
  URL_PREFIX: 'http://',
  URL_PREFIX_REGEXP: /^[a-z\-0-9]+:/i,
  BASE64_IMAGE_REGEXP: /^data:image\/.*;base64,/,
  /** Takes the place of the scheme in an item's id. */
  SOURCE_PATH: '/webmail/api/download/source/',

  ...LIMITS,
  filterFieldsMaxLength: 600,
  /** The description of the assistant's entry in the server's list of app passwords. */
  OSTREL_APP_PASSWORD_DESCRIPTION: 'Ostrel AI Service',
  OSTREL_DEFAULT_ORIGIN: 'https://app.ostrel.example',
  /** The administrator's settings may move the assistant to another host of this domain. */
  OSTREL_DOMAIN: 'ostrel.example',

  DEFAULT_MARGIN: 4,
  MOBILE_MAX_WIDTH: '(max-width: 768px)',

  get noRecipient(): string {
    return tr('(No Recipient)', 'mail');
  },
  get noSubject(): string {
    return tr('(No Subject)', 'mail');
  },
  get FILE_UPLOAD_MSG(): string {
    return tr('Uploading your file…', 'mail');
  },
  get FILE_UPLOAD_TITLE(): string {
    return tr('Please Wait…', 'common');
  },

  /** What the calendar shows for an event's free/busy values. */
  calendarFreeBusyStates: {
    get Free(): string {
      return tr('Free', 'calendar', { t_comment: 'others see the user as free during the event' });
    },
    get Tentative(): string {
      return tr('Tentative', 'calendar', { t_comment: 'others see that the user may be busy during the event' });
    },
    get Busy(): string {
      return tr('Busy', 'calendar', { t_comment: 'others see the user as busy during the event' });
    },
    get OutOfOffice(): string {
      return tr('Out of office', 'calendar', { t_comment: 'others see that the user is away during the event' });
    },
  },

  calendarCategories: {
    None: category('None', '#A2E3FC', trLater('None', 'category', { t_comment: 'the event has no label' })),
    Important: category('Important', '#FFA7A4', trLater('Important', 'category')),
    Business: category('Business', '#7FA8F0', trLater('Business', 'category', { t_comment: 'label of an event' })),
    Personal: category('Personal', '#8BF195', trLater('Personal', 'category', { t_comment: 'label of an event' })),
    Vacation: category('Vacation', '#DDDDDD', trLater('Vacation', 'category')),
    MustAttend: category('MustAttend', '#D1A454', trLater('Must Attend', 'category')),
    TravelRequired: category('TravelRequired', '#68F6FB', trLater('Travel Required', 'category')),
    NeedsPreparation: category('NeedsPreparation', '#DBD772', trLater('Needs Preparation', 'category')),
    BirthDay: category('BirthDay', '#BC98ED', trLater('Birthday', 'category')),
    Anniversary: category('Anniversary', '#7BAEBB', trLater('Anniversary', 'category')),
    PhoneCall: category('PhoneCall', '#FFF664', trLater('Phone Call', 'category')),
  },
};

interface LookConstants {
  NAVIGATION_BAR_HEIGHT: number;
  NAVIGATION_BAR_INPUT_HEIGHT: number;
  /** Colours of notes, by the names that notes store, in the order of the palettes. */
  noteColors: Readonly<Record<string, string>>;
}

const ofLook: Record<Look, LookConstants> = {
  older: {
    NAVIGATION_BAR_HEIGHT: 50,
    NAVIGATION_BAR_INPUT_HEIGHT: 30,
    noteColors: { White: 'FFFFFF', Yellow: 'F6E12D', Pink: 'F52C68', Green: '59CD39', Blue: '2BB0F7' },
  },
  newer: {
    NAVIGATION_BAR_HEIGHT: 62,
    NAVIGATION_BAR_INPUT_HEIGHT: 44,
    noteColors: {
      Green: '01A42E',
      Blue: '354B99',
      Turquoise: '6BC5BF',
      Purple: '9B187E',
      Red: 'A41111',
      Orange: 'E8A702',
    },
  },
};

/** What the start record adds. */
interface StartConstants extends ServerConstants {
  userDetails?: UserDetails;
  userEmails: string[];
  fullName: string;
  loginName: string;
  /** The state of the certificate store at the start; the store itself reports newer ones. */
  certStoreStatus?: string;
  productVersion?: ProductVersion;
  passwordPolicy?: StartRecord['passwordPolicy'];
  publicTarget?: string;
  /** For the loader of plug-ins. */
  plugins?: StartRecord['plugins'];
  /** The colours that the user menu offers as themes. */
  THEME_PICKER_COLORS: string[];
  osName?: 'Windows' | 'Mac' | 'Linux';
  /** Whether displayed mail is cleaned as a parsed document. */
  nativeHtmlSupport: boolean;
}

export type Constants = typeof fixed & LookConstants & StartConstants;

/** The fixed values of the client, and from the start on also the server's values for the system and the user. */
export const constants: Constants = make(undefined, 'newer');

/** Adds the values of the start record. A constant of the server replaces the client's own of the same name. */
export function setConstants(record: StartRecord | undefined, look: Look): void {
  for (const name of Object.keys(constants)) Reflect.deleteProperty(constants, name);
  define(constants, make(record, look));
  const { FILE_UPLOAD_REQUEST_TIMEOUT, REQUEST_TIMEOUT, WEBASSIST_MESSAGE_LENGTH } = constants;
  // the layers below the frame don't know the constants
  Object.assign(LIMITS, { FILE_UPLOAD_REQUEST_TIMEOUT, REQUEST_TIMEOUT, WEBASSIST_MESSAGE_LENGTH });
}

/** The user as a party of mail. */
export function getMyMail(): { address: string; name: string } {
  return { address: constants.userEmails[0] ?? '', name: constants.fullName };
}

/** The version of the look that the settings name; 2 is the older one. */
export function lookOf(webmailVersion: unknown): Look {
  return Number(webmailVersion) === 2 ? 'older' : 'newer';
}

function make(record: StartRecord | undefined, look: Look): Constants {
  const user = record?.userDetails;
  const made = define({}, fixed, ofLook[look], {
    userDetails: user,
    userEmails: user?.emails ?? [],
    fullName: user?.fullName ?? '',
    loginName: user?.loginName ?? '',
    certStoreStatus: record?.certStoreStatus,
    THEME_PICKER_COLORS: record?.constants?.THEMES?.map((theme) => theme.name) ?? [],
    osName: osName(),
    nativeHtmlSupport: !record || Boolean(record.constants?.IS_NATIVE_HTML_PARSER_ENABLED),
  });
  return define(made, record?.constants ?? {}, {
    productVersion: record?.productVersion,
    passwordPolicy: record?.passwordPolicy,
    publicTarget: record?.publicTarget,
    plugins: record?.plugins,
  }) as Constants; // the type can't express what `define` adds
}

/** Copies members without reading them: texts are translated only when they are read. */
function define(target: object, ...sources: object[]): object {
  for (const source of sources) Object.defineProperties(target, Object.getOwnPropertyDescriptors(source));
  return target;
}

function category(iconClass: string, color: string, text: () => string): CalendarCategory {
  return {
    color,
    iconClass,
    get displayText() {
      return text();
    },
  };
}

function osName(): Constants['osName'] {
  const platform = typeof navigator === 'undefined' ? '' : navigator.platform;
  return (['Windows', 'Mac', 'Linux'] as const).find((name) => platform.startsWith(name.slice(0, 3)));
}
