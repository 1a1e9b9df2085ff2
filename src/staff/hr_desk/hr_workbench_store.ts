import { makeAutoObservable } from 'mobx';
import { SessionScope } from '@/core/session/session_scope';
import { accountCopy } from '@/core/storage/device_copy';
import { objectOf } from '@/core/values/readers';
import { hrDesk } from '@/staff/reception/reception_desks';
import { ReceptionSettings } from '@/staff/reception/reception_settings';
import { fetchHrSummary } from './hr_api';
import { type HrWorkSummary, readHrStaffProfile, readHrWorkSummary } from './hr_records';

const summaryCopy = accountCopy('hr_summary_v1', (stored) => readHrWorkSummary(objectOf(stored)));

/** The signed-in HR member and the number of open tasks. */
class HrWorkbenchStore {
  summary: HrWorkSummary | undefined;
  readonly reception = new ReceptionSettings(hrDesk, readHrStaffProfile);
  private readonly scope = new SessionScope(() => {
    this.summary = undefined;
  });

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  async load(): Promise<void> {
    await Promise.all([this.reception.load(), this.fetchSummary()]);
  }

  /** Reloads the figures after a step that changed them. Failures are silent. */
  async refresh(): Promise<void> {
    await this.load().catch(() => undefined);
  }

  private fetchSummary() {
    const show = (summary: HrWorkSummary) => {
      this.summary = summary;
    };
    return this.scope.reload('summary', fetchHrSummary, show, summaryCopy);
  }
}

export const hrWorkbenchStore = new HrWorkbenchStore();
