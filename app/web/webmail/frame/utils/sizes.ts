import { tr } from '../../locale/translate.ts';
import { writeNumber, writeTightly } from '../../locale/writeNumber.ts';

export const KILO = 1024;
export const MEGA = 1024 * KILO;
export const GIGA = 1024 * MEGA;
export const TERA = 1024 * GIGA;

/** Bytes as the server counts them for folder names: each UTF-16 unit alone, so an emoji has six. */
export function getByteLength(text: string): number {
  let bytes = 0;
  for (let i = 0; i < text.length; i++) {
    const unit = text.charCodeAt(i);
    bytes += unit < 0x80 ? 1 : unit < 0x800 ? 2 : 3;
  }
  return bytes;
}

/** A rough size, in English without a blank before the unit ("1.5MB"), for quotas and limits. */
export function bytesToBestUnits(bytes: number): string {
  if (bytes < KILO) return writeTightly(bytes, tr('B', 'common', { t_comment: 'bytes' }));
  if (bytes < MEGA) return writeTightly(Math.round(bytes / KILO), tr('kB', 'common'));
  if (bytes < GIGA) return writeTightly(oneDecimal(bytes / MEGA), tr('MB', 'common'));
  if (bytes < TERA) return writeTightly(oneDecimal(bytes / GIGA), tr('GB', 'common'));
  return writeTightly(oneDecimal(bytes / TERA), tr('TB', 'common'));
}

/** The size of a message or file with three significant digits ("121 kB"); empty for what is no number. */
export function formatSize(size: number | string | null | undefined): string {
  const bytes = typeof size === 'number' ? Math.trunc(size) : Number.parseInt(size ?? '', 10);
  if (!Number.isFinite(bytes)) return '';
  // Each unit begins a little early, so that no size shows four digits before its unit.
  if (bytes >= GIGA - 24.5 * MEGA) return `${threeDigits(bytes / GIGA)} ${tr('GB', 'common')}`;
  if (bytes >= MEGA - 24.5 * KILO) return `${threeDigits(bytes / MEGA)} ${tr('MB', 'common')}`;
  if (bytes >= 1000) return `${threeDigits(bytes / KILO)} ${tr('kB', 'common')}`;
  return `${bytes} ${tr('B', 'common')}`;
}

function oneDecimal(value: number): number {
  return Math.round(value * 10) / 10;
}

function threeDigits(value: number): string {
  return writeNumber(oneDecimal(Number(value.toPrecision(3))));
}
