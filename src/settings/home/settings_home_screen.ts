import { makeAutoObservable } from 'mobx';
import { logoutSession, SIGNED_OUT } from '@/auth/account_session';
import { pageLoad } from '@/core/session/active_account';
import { type MediaCacheSummary, mediaCache } from '@/core/storage/media_cache';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import { showInfoToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { formatFileSize } from '@/ui_kit/theme/size_text';
import CleanIcon from '~icons/ic/round-cleaning-services';
import LogoutIcon from '~icons/ic/round-logout';

export class SettingsHomeScreen {
  /** Undefined until measured, or if that fails. */
  cache: MediaCacheSummary | undefined;
  isLoggingOut = false;

  constructor(readonly scope: ScreenScope) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  load() {
    this.cache = undefined;
    return this.scope.latest('measure', mediaCache.scanMediaCache, (cache) => {
      this.cache = cache;
    });
  }

  get isMeasuring() {
    return this.scope.isBusy('measure');
  }

  get isCleaning() {
    return this.scope.isBusy('clean');
  }

  async cleanCache() {
    const bytes = this.cache?.cleanableBytes ?? 0;
    if (!bytes) {
      showInfoToast('暂无过期缓存');
      return;
    }
    const agrees = await showConfirmDialog({
      title: '清理过期缓存',
      message: `将清理 ${formatFileSize(bytes)} 已过期媒体缓存（社区动态与星秀的图片/视频，缓存满 7 天）。\n头像、大神封面、游戏图标等静态资源不会被清理。`,
      confirmLabel: '清理',
      icon: CleanIcon,
    });
    if (!agrees) return;
    const clean = async () => {
      await mediaCache.deleteExpiredMedia();
      await this.load();
    };
    await this.scope.act('clean', clean, { done: '过期缓存已清理' });
  }

  async logout() {
    const agrees = await showConfirmDialog({
      title: '退出登录',
      message: '将退出当前账号并清除本机保存的当前登录信息。',
      confirmLabel: '退出',
      danger: true,
      icon: LogoutIcon,
    });
    if (!agrees || this.isLoggingOut) return;
    this.isLoggingOut = true;
    await logoutSession();
    await pageLoad.startAnew(SIGNED_OUT);
  }
}
