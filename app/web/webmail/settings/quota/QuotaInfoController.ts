import { AbstractSettingsController } from '../AbstractSettingsController.ts';
import { QuotaInfo } from './QuotaInfo.ts';

/** The figures come from the quota watchdog, which also brings its warning up to date with them. */
export class QuotaInfoController extends AbstractSettingsController<QuotaInfo> {
  constructor() {
    super(new QuotaInfo());
  }

  protected override load(): Promise<boolean> {
    return new Promise((done) => this.viewport.fire('getdata', this.viewport, done));
  }
}
