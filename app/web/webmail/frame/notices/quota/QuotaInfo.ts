import type { Component, ComponentEvents } from '../../../../ui/Component.ts';
import type * as api from '../../../api/catalogue/types.ts';

/** The server's record with how full the mailbox is in both ways, in whole percent. */
export interface QuotaInfo extends api.QuotaInfo {
  itemsFullRation: number;
  spaceFullRation: number;
}

export interface QuotaPageEvents extends ComponentEvents {
  /** The page needs fresh figures; it calls `done` with whether it got them. */
  getdata: [page: QuotaPage, done: (hasData: boolean) => void];
}

/** The quota page of the settings, as the watchdog sees it. */
export interface QuotaPage extends Component {
  readonly events: QuotaPageEvents;
  setData(info: QuotaInfo): void;
}

declare global {
  interface ComponentAliases {
    settingsQuotaInfo: QuotaPage;
  }
}

export function withRations(info: api.QuotaInfo): QuotaInfo {
  return {
    ...info,
    itemsFullRation: ration(info.messagesUsed, info.messagesLimit),
    spaceFullRation: ration(info.spaceUsed, info.spaceLimit),
  };
}

/** The fuller of both. */
export function fillLevel({ itemsFullRation, spaceFullRation }: QuotaInfo): number {
  return Math.max(itemsFullRation, spaceFullRation);
}

function ration(used = 0, limit = 0): number {
  return limit > 0 ? Math.min(100, Math.floor((used / limit) * 100)) : 0;
}
