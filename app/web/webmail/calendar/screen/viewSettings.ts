import { settings } from '../../frame/start/SettingsManager.ts';
import { viewState } from '../../frame/utils/LocalStorageProvider.ts';
import type { ViewType } from '../days.ts';

const VIEW_TYPE = 'webmail.calendarViewType';
const WEEK_COUNT = 'webmail.countOfVisibleWeeks';

/** As it is stored: it may name a view that this client doesn't have. */
export function getStoredViewType(): unknown {
  return settings.get(VIEW_TYPE) || viewState().get('calendarActiveView');
}

export function storeViewType(type: ViewType): void {
  if (type !== settings.get(VIEW_TYPE)) store(VIEW_TYPE, type);
}

export function storeWeekCount(count: number): void {
  if (count !== (settings.get(WEEK_COUNT) || 5)) store(WEEK_COUNT, count);
}

/** The calendar uses the value whatever the server answers, so a refusal isn't undone. */
function store(key: string, value: unknown): void {
  settings.set(key, value);
  settings.save([key]);
}
