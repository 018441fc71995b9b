import { Controller } from '../../../../ui/Controller.ts';
import { LazyPart } from '../../../../ui/LazyPart.ts';
import { query } from '../../../../ui/query.ts';
import { apiEvents, attempt, Session } from '../../../api/api.ts';
import type { CallSettings } from '../../../api/calls/types.ts';
import { clientEvents } from '../../application/clientEvents.ts';
import { loadLater } from '../../application/lateControllers.ts';
import type { LaunchedController } from '../../application/ModuleDefinition.ts';
import { locator } from '../../navigation/navigation.ts';
import { constants } from '../../start/constants.ts';
import { fillLevel, type QuotaInfo, withRations } from './QuotaInfo.ts';

const MINUTE = 60_000;
const DELAYED_LOAD_DURATION = 10_000;
/** Near the level from which the user is warned, and otherwise. */
const WARN_PAUSE_DURATION = 6 * MINUTE;
const IDLE_PAUSE_DURATION = 60 * MINUTE;
/** So many percent below that level count as near. */
const NEAR = 7;
/** Nobody waits for the answer, and the next check asks again. */
const UNASKED = { quiet: true };

/** Asks the server from time to time how full the mailbox is, and has the user warned. */
export class QuotaWatchdogController extends Controller implements LaunchedController {
  currentQuotaInfo: QuotaInfo | undefined;
  readonly #next = this.timer(() => void this.loadQuotaInfo(UNASKED));
  #isAsking = false;
  readonly #warning = this.own(
    new LazyPart(async () => {
      const { QuotaWarning } = await import('./QuotaWarning.ts');
      const warning = new QuotaWarning();
      query('navigationbar')?.addQuotaWarning(warning);
      return warning;
    }),
  );

  init(): void {
    this.control({
      quotawarning: { click: () => void locator.go({ module: constants.SETTINGS, action: 'quotaInfo' }) },
      settingsQuotaInfo: {
        getdata: async (page, done) => {
          const info = await this.loadQuotaInfo();
          if (info) page.setData(info);
          done(info !== undefined);
        },
      },
    });
  }

  onLaunch(): void {
    this.#next.restart(DELAYED_LOAD_DURATION);
    this.listen(apiEvents, 'quotareached', () => {
      if (!this.#isAsking) void this.loadQuotaInfo(UNASKED);
    });
  }

  /** Asks now; undefined after a failure, which the user has been shown unless the call is quiet. */
  async loadQuotaInfo(settings?: CallSettings): Promise<QuotaInfo | undefined> {
    this.#next.restart(IDLE_PAUSE_DURATION);
    this.#isAsking = true;
    const { ok, result } = await attempt(Session.getQuotaInformation(settings));
    this.#isAsking = false;
    if (!ok) return undefined;
    const info = withRations(result.quotaInfo);
    const { percentLimitForWarning = Number.POSITIVE_INFINITY } = info;
    this.currentQuotaInfo = info;
    clientEvents.fire('quota', info);
    // its code comes when there is something to warn of
    if (this.#warning.part || fillLevel(info) >= percentLimitForWarning) {
      loadLater(
        () => this.#warning.load(),
        (warning) => warning.showWarning(this.currentQuotaInfo ?? info),
      );
    }
    if (fillLevel(info) + NEAR > percentLimitForWarning) this.#next.restart(WARN_PAUSE_DURATION);
    return info;
  }
}
