import { accountCache } from '@/core/storage/cache_store';
import { formatDate } from '@/core/values/times';
import { minorMode } from '@/settings/youth_mode/minor_mode_controller';
import { YouthModeMascot, YouthModeRulesCard } from '@/settings/youth_mode/youth_mode_cards';
import { push } from '@/ui_kit/navigation';
import { showConfirmSheet } from '@/ui_kit/overlays/confirm_sheet';
import { showSuccessToast } from '@/ui_kit/overlays/toasts';
import { pages } from '../navigation/pages';

const FORCED_KEY = 'minor_mode_forced_notice_v1';
const DAY_KEY = 'minor_mode_prompt_day_v1';

/** Tells a minor, once, that youth mode was switched on, and leads to the guardian's password. */
export async function tellOfForcedYouthMode() {
  const { hasStatus, status } = minorMode;
  if (!hasStatus || !status.forced || status.passwordSet || accountCache.readText(FORCED_KEY)) return;
  accountCache.keep(FORCED_KEY, '1');
  const agreed = await showConfirmSheet({
    title: '已为你开启青少年模式',
    message: '根据实名信息你未满 18 周岁，青少年模式已自动开启且不能关闭，满 18 周岁当天自动解除。',
    confirmLabel: '去设置监护密码',
    cancelLabel: '稍后设置',
    header: <YouthModeMascot size={104} />,
    content: (
      <>
        <YouthModeRulesCard status={status} />
        <p className="mt-12 rounded-12 bg-accent-tint px-14 py-12 text-12 text-secondary">
          请让监护人设置 4 位监护密码，用于临时解锁使用时长、管理青少年模式。
        </p>
      </>
    ),
  });
  if (agreed && (await push(pages.guardianPasswordSetup))) showSuccessToast('监护密码已设置');
}

/** Offers youth mode, once a day at most. */
export async function offerYouthMode() {
  const { hasStatus, status } = minorMode;
  const today = formatDate(new Date());
  if (!hasStatus || status.enabled || !status.promptEnabled || accountCache.readText(DAY_KEY) === today)
    return;
  // Before it shows: who closes the app instead of answering is not asked again today.
  accountCache.keep(DAY_KEY, today);
  const agreed = await showConfirmSheet({
    title: '青少年模式',
    message:
      '为呵护未成年人健康成长，Tavrel推出青少年模式。开启后每天限时使用，屏蔽充值消费、下单和陌生人私聊，社区只展示精选内容。',
    confirmLabel: '开启青少年模式',
    cancelLabel: '我知道了',
    header: <YouthModeMascot size={128} />,
  });
  if (agreed) void push(pages.youthMode);
}
