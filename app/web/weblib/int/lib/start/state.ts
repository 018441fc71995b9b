/*
 * Makes the starting values of the library's shared object and writes them onto `lib`, together
 * with the functions of `operations.ts` and the browser info. The type of the state is derived
 * from what `initialState` returns, so a member added there needs no second declaration. `tLib.ts`
 * calls `defineLibrary` before `_t_init`, because the start-up code reads and changes these
 * members. Each call builds new containers, which lets tests use it to get back to a known state.
 */
import { type BrowserInfo, t_browserInfo } from '../browserInfo.ts';
import { lib } from '../namespace.ts';
import type { QueuedBox } from '../services/alerts.ts';
import type { StoredSettings } from '../services/settings.ts';
import type { ClipboardElement } from '../services/ui.ts';
import type { BuildDescription } from './buildDescription.ts';
import * as operations from './operations.ts';
import type { RegisteredWidget } from './registry.ts';

/**
 * Adds the members for which `initialState` has no value. An optional one is absent until
 * something sets it, and a second `defineLibrary` leaves it as it is, so `testLibrary.ts` clears
 * `_t_settings` itself.
 */
export interface LibraryState extends ReturnType<typeof initialState> {
  t_browserInfo: BrowserInfo;
  /**
   * Has no value until `_t_init` has stored `document.head` here, although the type doesn't show
   * that.
   */
  _t_headElement: HTMLHeadElement;
  /**
   * Grows by merging: `t_setEngineConstants` creates it and later adds to it, and
   * `t_parseTranslations` puts the language in through that function.
   */
  t_engineConstants?: { t_CURRENT_LANGUAGE?: string; t_TOKEN_NAME?: string; [name: string]: unknown };
  _t_helpHandler?: (widget: object) => void;
  _t_settings?: StoredSettings;
  _t_scrollerTestEl?: HTMLElement;
  _t_scrollbarSize?: { t_width: number; t_height: number; t_arrowHeight: number; t_minThumbHeight: number };
  t_clipboardElement?: ClipboardElement;
}

/**
 * Holds names and not constructors, since the classes arrive later with `wrapper.js`: `t_number`
 * gives 'T_NumberField', which `_t_getItemConstructor` then looks up on `lib`. The state gets a
 * copy, so `t_registerType` leaves this table alone.
 */
const ITEM_TYPES: Readonly<Record<string, string>> = {
  t_formUploadButton: 'T_UploadButton',
  t_simpleText: 'T_SimpleText',
  t_templateText: 'T_TemplateText',
  t_display: 'T_DisplayField',
  t_progressBar: 'T_ProgressBar',
  t_formButton: 'T_FormButton',
  t_checkbox: 'T_Checkbox',
  t_radio: 'T_Radio',
  t_select: 'T_Select',
  t_selectLanguage: 'T_SelectLanguage',
  t_selectTypeAhead: 'T_SelectTypeAhead',
  t_number: 'T_NumberField',
  t_spinner: 'T_SpinnerField',
  t_date: 'T_DateField',
  t_text: 'T_TextField',
  t_email: 'T_EmailField',
  t_textArea: 'T_TextArea',
  t_image: 'T_ImageField',
  t_multiTrigger: 'T_MultiTriggerField',
  t_slider: 'T_Slider',
  t_htmlEditor: 'T_HtmlEditor',
  t_container: 'T_FormContainer',
  t_fieldset: 'T_FieldsetContainer',
  t_columns: 'T_ColumnContainer',
  t_row: 'T_RowContainer',
};

/** In the order of their numbers, from 1. */
const NODE_TYPES = [
  'ELEMENT',
  'ATTRIBUTE',
  'TEXT',
  'CDATA_SECTION',
  'ENTITY_REFERENCE',
  'ENTITY',
  'PROCESSING_INSTRUCTION',
  'COMMENT',
  'DOCUMENT',
  'DOCUMENT_TYPE',
  'DOCUMENT_FRAGMENT',
  'NOTATION',
];

// the casts give empty members the types of what they will hold
function initialState() {
  // A function, so that the two descriptions are separate objects; a change to one would otherwise
  // show in the other.
  const noDescription = (): BuildDescription => ({ t_path: '', t_files: null });
  return {
    t_name: 'dedov.lib.js',
    t_version: '2.38',
    t_extLibrary: 'ui',
    t_extLibraryVersion: '1.0.0',
    // the framework is part of `wrapper.js`
    t_extLibraryRoot: './',
    t_extExtensionsRoot: './',
    t_dedovLibraryRoot: '',
    _t_dedovLibraryQuery: '',
    t_libraryLoaded: false,
    DOM: Object.fromEntries(NODE_TYPES.map((name, n) => [`${name}_NODE`, n + 1])),
    t_widgets: Object.create(null) as Record<string, RegisteredWidget | undefined>,
    t_domElementsCache: Object.create(null) as Record<string, HTMLElement | undefined>,
    t_constants: {
      t_TOOLBAR_BUTTON: 1,
      t_TOOLBAR_MENUBUTTON: 2,
      t_TOOLBAR_STRING: 3,
      t_FORM_INDENT: 20,
      t_TEXT_FIELD_MAX_LENGTH: 255,
      t_TEXT_AREA_MAX_LENGTH: 65536,
      t_BUTTON_MIN_WIDTH: 82,
      t_DEFAULT_LABEL_WIDTH: 100,
      t_DEFAULT_VALIDATION_STATUS: true,
      t_languageList: [] as { t_value: string; t_caption: string }[],
      t_maskCfg: { t_message: 'Loading…', t_delay: 1000 },
      t_EVENT: { t_TYPES: { t_ALL: 1, t_CHANGED: 2, t_SELECTION_CHANGED: 3, t_DATA_LOADED: 4 } },
    },
    _t_sharedConstants: null as Record<string, unknown> | null,
    t_isSlowMachine: false,
    t_browserSpeed: -1,
    _t_generatedIdCnt: 0,
    _t_GENERATED_ID_PREFIX: 't_gen_',
    _t_placeholder: '%+',
    _t_alertStack: [] as QueuedBox[],
    _t_externalClasses: {} as Record<string, string[] | undefined>,
    _t_regularExpressions: { t_qouteRE: /"/g, t_ampRE: /&/g },
    _t_msgBoxZIndex: 30000,
    _t_typeToConstructorMap: { ...ITEM_TYPES },
    _t_debugMode: false,
    _t_buildDescription: { t_weblibFiles: noDescription(), t_appFiles: noDescription() },
    _t_todos: Object.create(null) as Record<string, true | undefined>,
    _t_executionStack: { t_afterLoad: [] as (() => void)[] },
    t_onReady: null as (() => void) | null,
    t_isStateful: false,
  };
}

/** Fills `dedov.lib` and doesn't replace it: the translator and the error reporter may hold the object already. */
export function defineLibrary(): void {
  // Members not named here survive the call, while those named go back to their starting values:
  // registered widgets, for example, are forgotten.
  Object.assign(lib, initialState(), operations, { t_browserInfo });
}
