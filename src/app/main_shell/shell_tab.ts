import { makeAutoObservable } from 'mobx';
import { BackgroundRetries } from '@/core/values/background_retries';
import type { TabActions, TabPage } from '../navigation/tab_page';
import type { TabEntry } from './tabs';

/** A tab of the main shell. Its page is created when first shown, and then kept. */
export class ShellTab {
  page: TabPage | undefined;
  loadFailed = false;
  isBuilt = false;
  /** Undefined while the page is hidden. */
  actions: TabActions | undefined;
  private isLoading = false;
  private readonly retries = new BackgroundRetries();

  constructor(readonly entry: TabEntry) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  async load() {
    if (this.page || this.isLoading) return;
    this.isLoading = true;
    this.loadFailed = false;
    try {
      this.page = await this.entry.load();
      this.retries.cancel(this);
    } catch {
      this.fail();
      this.retries.schedule(this, this.load);
    } finally {
      this.isLoading = false;
    }
  }

  /** Called when the page's code fails to load or throws. */
  fail() {
    this.page = undefined;
    this.loadFailed = true;
  }

  build() {
    this.isBuilt = true;
    void this.load();
  }

  receiveActions(actions: TabActions | null) {
    this.actions = actions ?? undefined;
  }
}
