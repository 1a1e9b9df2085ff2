import { makeAutoObservable } from 'mobx';
import { pages } from '@/app/navigation/pages';
import { PagerList } from '@/staff/components/pager_list';
import { directionText } from '@/staff/components/work_texts';
import { push } from '@/ui_kit/navigation';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { fetchHrRelations, HR_RELATION_PAGE_SIZE } from '../hr_api';
import type { HrProviderRelation } from '../hr_records';
import { hrWorkbenchStore } from '../hr_workbench_store';

/** The providers in somebody's care. */
export class HrMasterList {
  /** What stands in the field; it counts once it is sent off. */
  typedId = '';
  searchedId = '';
  readonly list: PagerList<HrProviderRelation>;

  constructor(scope: ScreenScope) {
    this.list = new PagerList(
      scope,
      (pageNum) => fetchHrRelations(pageNum, this.searchedId),
      HR_RELATION_PAGE_SIZE,
    );
    makeAutoObservable(this, { list: false }, { autoBind: true, deep: false });
  }

  type(text: string) {
    this.typedId = text;
  }

  search() {
    this.searchedId = this.typedId.trim();
    return this.list.startAnew();
  }

  /** His level or contract may be another one afterwards. */
  async open(relation: HrProviderRelation) {
    await push(pages.hrProviderArchive, { relationId: relation.id, relation });
    await Promise.all([this.list.refresh(), hrWorkbenchStore.loadSummary()]);
  }
}

/** What a provider serves: the first two directions, and how many there are. */
export function directionSummary({ authorizations, gameName, serviceType }: HrProviderRelation): string {
  const texts = authorizations.map((one) => directionText(one));
  if (texts.length > 2) return `${texts.slice(0, 2).join('、')} 等 ${texts.length} 个方向`;
  return texts.join('、') || directionText({ gameName, serviceType }, '全部游戏');
}
