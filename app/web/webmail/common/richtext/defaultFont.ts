import { environment } from '../../../ui/environment.ts';
import { settings } from '../../frame/start/SettingsManager.ts';

export const DEFAULT_FONT_SIZE = '13px';

/** The styles that the user has chosen for text without a font of its own; only the newer look has a choice. */
export function defaultFont(): { fontFamily: string; fontSize: string } {
  if (environment.look !== 'newer') return { fontFamily: '', fontSize: '' };
  return {
    fontFamily: settings.get('webmail.defaultFontFamily') ?? '',
    fontSize: settings.get('webmail.defaultFontSize') || DEFAULT_FONT_SIZE,
  };
}
