import { makeAutoObservable } from 'mobx';
import { type AppInfo, getAppInfo } from '@/platform/device';
import { openUrlExternally } from '@/platform/links';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { checkForUpdate } from '../update/find_update';
import { fetchUpdateInfo, type UpdateCheckResult } from '../update/update_check';
import { cachedServiceContacts, fetchServiceContacts, type ServiceContactInfo } from './service_contact';

/**
 * Loads the app version, the contacts and the update in parallel. A failed request keeps the old data and is
 * retried.
 */
export class HelpAboutScreen {
  app: AppInfo | undefined;
  contacts: ServiceContactInfo | undefined = cachedServiceContacts();
  update: UpdateCheckResult | undefined;

  constructor(readonly scope: ScreenScope) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  async load() {
    await Promise.all([
      this.scope.latest('app', getAppInfo, (app) => {
        this.app = app;
      }),
      this.scope.latest(
        'contacts',
        () => fetchServiceContacts({ forceRefresh: true }),
        (contacts) => {
          this.contacts = contacts;
        },
      ),
      this.scope.latest('update', fetchUpdateInfo, this.setUpdate),
    ]);
  }

  /** Shown after a pull to refresh. On the first load the rows show what is missing. */
  get failure() {
    return this.scope.failure('contacts') ?? this.scope.failure('update');
  }

  get isChecking() {
    return this.scope.isBusy('check');
  }

  checkVersion() {
    return this.scope.act('check', async () => {
      this.setUpdate(await checkForUpdate(() => this.scope.isOnTop));
    });
  }

  async openHelpCentre() {
    if (!(await openUrlExternally(this.contacts?.serviceUrl ?? ''))) {
      showWarningToast('无法打开帮助中心，请稍后重试');
    }
  }

  private setUpdate(update: UpdateCheckResult) {
    this.update = update;
  }
}
