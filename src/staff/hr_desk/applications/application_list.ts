import { makeAutoObservable } from 'mobx';
import { pages } from '@/app/navigation/pages';
import { push } from '@/ui_kit/navigation';
import { showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { fetchHrApplications, HR_APPLICATION_PAGE_SIZE } from '../hr_api';
import type { HrApplication } from '../hr_records';
import { hrApplicationStatusLabel } from '../hr_words';
import { hrWorkbenchStore } from '../hr_workbench_store';
import { SearchedList } from '../searched_list';

/** "" shows all. */
const filters = ['', 'ASSIGNED', 'COMMUNICATING', 'CONTRACT_PENDING', 'REVIEW_PENDING', 'DEPOSIT_PENDING'];

export const filterLabel = (status: string) => (status ? hrApplicationStatusLabel(status) : '全部状态');

/** The applications that the HR member looks after. */
export class HrApplicationList {
  /** "" for all. */
  status = '';
  readonly people: SearchedList<HrApplication>;

  constructor(scope: ScreenScope) {
    this.people = new SearchedList(
      scope,
      (pageNum, publicUserId) => fetchHrApplications(pageNum, publicUserId, this.status),
      HR_APPLICATION_PAGE_SIZE,
    );
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  showStatus(status: string) {
    this.status = status;
    return this.people.list.startAnew();
  }

  async chooseStatus() {
    const status = await showOptionSheet({
      title: '筛选申请状态',
      selected: this.status,
      options: filters.map((value) => ({ value, title: filterLabel(value) })),
    });
    if (status !== undefined) await this.showStatus(status);
  }

  async open(application: HrApplication) {
    await push(pages.hrApplication, { applicationId: application.id, application });
    await Promise.all([this.people.list.catchUp(), hrWorkbenchStore.refresh()]);
  }
}
