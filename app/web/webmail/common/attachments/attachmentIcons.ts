/*
 * Finds a file's icon by its content type or, if the type isn't listed, by the ending of its name.
 * `attachmentIcon` asks the two constant tables in this order, both through `own`. The fallback
 * for an empty result is left to the caller: `fileEntry` takes `file`.
 */
import type { IconName } from '../../../ui/icons/icons.ts';

/** The common types; other spellings are recognised by the file's name. */
const BY_TYPE: Readonly<Record<string, IconName>> = {
  'text/x-vcard': 'mailIconVcard',
  'text/vcard': 'mailIconVcard',
  'text/directory;profile=vCard': 'mailIconVcard',
  'text/directory': 'mailIconVcard',
  'application/vnd.oasis.opendocument.text': 'mailIconWriter',
  'application/vnd.oasis.opendocument.spreadsheet': 'mailIconCalc',
  'application/vnd.oasis.opendocument.presentation': 'mailIconImpress',
  'application/pdf': 'mailIconPDF',
  'text/html': 'mailIconHTML',
  'text/plain': 'mailIconTXT',
  'application/vnd.openxmlformats-officedocument.presentationml.presentation': 'mailIconPowerPoint',
  'application/vnd.ms-powerpoint': 'mailIconPowerPoint',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': 'mailIconExcel',
  'application/vnd.ms-excel': 'mailIconExcel',
  'text/csv': 'mailIconExcel',
  'application/msword': 'mailIconWord',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': 'mailIconWord',
  'image/png': 'mailIconImage',
  'image/jpeg': 'mailIconImage',
  'image/pjpeg': 'mailIconImage',
  'image/gif': 'mailIconImage',
  'image/bmp': 'mailIconImage',
};

/**
 * Keys must be in small letters, because the ending is lowered before the lookup.
 */
const BY_SUFFIX: Readonly<Record<string, IconName>> = {
  vcf: 'mailIconVcard',
  pdf: 'mailIconPDF',
  bmp: 'mailIconImage',
  png: 'mailIconImage',
  jpeg: 'mailIconImage',
  jpg: 'mailIconImage',
  gif: 'mailIconImage',
  tif: 'mailIconImage',
  doc: 'mailIconWord',
  docx: 'mailIconWord',
  pptx: 'mailIconPowerPoint',
  ppt: 'mailIconPowerPoint',
  pps: 'mailIconPowerPoint',
  xlsx: 'mailIconExcel',
  xls: 'mailIconExcel',
  csv: 'mailIconExcel',
  rtf: 'mailIconTXT',
  txt: 'mailIconTXT',
  odg: 'mailIconDraw',
  ods: 'mailIconCalc',
  odp: 'mailIconImpress',
  odt: 'mailIconWriter',
  htm: 'mailIconHTML',
  html: 'mailIconHTML',
  eml: 'mailIconEmail',
  xml: 'mailIconXml',
  eps: 'mailIconEps',
  ps: 'mailIconPostScript',
  psd: 'mailIconPhotoshop',
};

/** The icon class for a file's kind; empty if the kind has no icon of its own. */
export function attachmentIcon({ contentType = '', name = '' }: { contentType?: string; name?: string }): string {
  // Without a dot `lastIndexOf` gives -1, so the slice starts at 0 and the whole name counts as
  // the ending: `pdf` gets the PDF icon, as `Report.PDF` does.
  const suffix = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
  // The type is looked up exactly as given, with its case and parameters; a spelling that misses
  // falls through to the ending. A listed type wins over the name: `application/pdf` called
  // `x.txt` gets the PDF icon.
  return own(BY_TYPE, contentType) ?? own(BY_SUFFIX, suffix) ?? '';
}

/** Own members only: a file may be called "constructor". */
function own(table: Readonly<Record<string, IconName>>, name: string): IconName | undefined {
  // An inherited member would be a function, which `??` lets through as if it were an icon.
  return Object.hasOwn(table, name) ? table[name] : undefined;
}
