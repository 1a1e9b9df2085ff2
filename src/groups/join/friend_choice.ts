import { makeAutoObservable, observable } from 'mobx';
import { findPeople } from '@/people/find_people';
import { socialRelations } from '@/people/social_relations';
import type { UserProfile } from '@/people/user_profile';
import { showErrorToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';

interface Limit {
  most: number;
  /** What is said to who wants more. */
  warning: string;
}

/** The friends that the user ticks, to have them in a group. */
export class FriendChoice {
  search = '';
  isLoading = false;
  private readonly chosenIds = observable.set<string>();

  constructor(
    private readonly scope: ScreenScope,
    private readonly limit: Limit,
  ) {
    makeAutoObservable<FriendChoice, 'scope' | 'limit'>(
      this,
      { scope: false, limit: false },
      { autoBind: true, deep: false },
    );
  }

  /** Only who follows the user and is followed by him comes into a group without being asked. */
  get friends(): readonly UserProfile[] {
    return socialRelations.mutualFollows;
  }

  get shown(): readonly UserProfile[] {
    return findPeople(this.friends, this.search);
  }

  get chosen(): readonly UserProfile[] {
    return this.friends.filter(({ imUserId }) => this.chosenIds.has(imUserId));
  }

  async load() {
    if (this.friends.length) return;
    this.isLoading = true;
    try {
      await socialRelations.loadRelationships();
    } catch (error) {
      if (this.scope.isShown && !this.friends.length) showErrorToast(error);
    } finally {
      this.endLoading();
    }
  }

  type(words: string) {
    this.search = words;
  }

  isChosen({ imUserId }: UserProfile): boolean {
    return this.chosenIds.has(imUserId);
  }

  toggle({ imUserId }: UserProfile) {
    if (this.chosenIds.delete(imUserId)) return;
    if (this.chosenIds.size < this.limit.most) this.chosenIds.add(imUserId);
    else showWarningToast(this.limit.warning);
  }

  drop(imUserIds: Iterable<string>) {
    for (const id of imUserIds) this.chosenIds.delete(id);
  }

  private endLoading() {
    this.isLoading = false;
  }
}
