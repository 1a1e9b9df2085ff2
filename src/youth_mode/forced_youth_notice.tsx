import { pages } from '@/app/navigation/pages';
import { accountCache } from '@/core/storage/cache_store';
import { push } from '@/ui_kit/navigation';
import { showConfirmSheet } from '@/ui_kit/overlays/confirm_sheet';
import { showSuccessToast } from '@/ui_kit/overlays/toasts';
import { youthMode } from './youth_mode';
import { YouthModeMascot, YouthModeRulesCard } from './youth_mode_cards';

const TOLD_KEY = 'minor_mode_forced_notice_v1';

export const wasToldOfForcedYouthMode = () => accountCache.readText(TOLD_KEY) !== undefined;

/** Tells a minor that youth mode was switched on, and offers to set the guardian password. */
export async function showForcedYouthNotice(): Promise<void> {
  accountCache.keep(TOLD_KEY, '1');
  const { status } = youthMode;
  const { passwordSet } = status;
  const agreed = await showConfirmSheet({
    title: '已为你开启青少年模式',
    message: '根据实名信息你未满 18 周岁，青少年模式已自动开启且不能关闭，满 18 周岁当天自动解除。',
    confirmLabel: passwordSet ? '查看青少年模式' : '去设置监护密码',
    cancelLabel: passwordSet ? '我知道了' : '稍后设置',
    header: <YouthModeMascot size={104} />,
    content: (
      <>
        <YouthModeRulesCard status={status} />
        {!passwordSet && (
          <p className="mt-12 rounded-12 bg-accent-tint px-14 py-12 text-12 text-secondary">
            请让监护人设置 4 位监护密码，用于临时解锁使用时长、管理青少年模式。
          </p>
        )}
      </>
    ),
  });
  if (!agreed) return;
  if (passwordSet) await push(pages.youthMode);
  else if (await push(pages.youthPassword)) showSuccessToast('监护密码已设置');
}
