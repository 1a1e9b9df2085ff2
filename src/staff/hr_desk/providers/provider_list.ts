import { pages } from '@/app/navigation/pages';
import { push } from '@/ui_kit/navigation';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { directionText } from '../../components/work_texts';
import { fetchHrRelations, HR_RELATION_PAGE_SIZE } from '../hr_api';
import type { HrProviderRelation } from '../hr_records';
import { hrWorkbenchStore } from '../hr_workbench_store';
import { SearchedList } from '../searched_list';

/** The providers that the HR member looks after. */
export class HrProviderList {
  readonly people: SearchedList<HrProviderRelation>;

  constructor(scope: ScreenScope) {
    this.people = new SearchedList(scope, fetchHrRelations, HR_RELATION_PAGE_SIZE);
  }

  /** Reloads afterwards, as the level or contract may have changed. */
  async open(relation: HrProviderRelation) {
    await push(pages.hrProviderArchive, { relationId: relation.id, relation });
    await Promise.all([this.people.list.catchUp(), hrWorkbenchStore.refresh()]);
  }
}

/** The first two directions of a provider, and the total number. */
export function directionSummary({ authorizations, gameName, serviceType }: HrProviderRelation): string {
  const texts = authorizations.map((one) => directionText(one));
  if (texts.length > 2) return `${texts.slice(0, 2).join('、')} 等 ${texts.length} 个方向`;
  return texts.join('、') || directionText({ gameName, serviceType }, '全部游戏');
}
