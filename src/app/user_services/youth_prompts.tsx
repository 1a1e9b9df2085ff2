import { when } from 'mobx';
import { accountCache } from '@/core/storage/cache_store';
import { formatDate } from '@/core/values/times';
import { push } from '@/ui_kit/navigation';
import { showConfirmSheet } from '@/ui_kit/overlays/confirm_sheet';
import { showForcedYouthNotice, wasToldOfForcedYouthMode } from '@/youth_mode/forced_youth_notice';
import { youthMode } from '@/youth_mode/youth_mode';
import { YouthModeMascot } from '@/youth_mode/youth_mode_cards';
import { pages } from '../navigation/pages';
import { promptOverShell } from './questions';

const DAY_KEY = 'minor_mode_prompt_day_v1';

/** Checks again when its turn comes, because the account or the status may have changed while waiting. */
async function promptOnceStatusKnown(ask: () => Promise<unknown>) {
  await when(() => youthMode.hasStatus);
  await promptOverShell(async () => youthMode.hasStatus && ask());
}

/** Tells a minor once that youth mode was switched on. */
export const promptForcedYouthMode = () =>
  promptOnceStatusKnown(async () => {
    const { forced, passwordSet } = youthMode.status;
    if (forced && !passwordSet && !wasToldOfForcedYouthMode()) await showForcedYouthNotice();
  });

/** Offers youth mode at most once a day. */
export const offerYouthMode = () =>
  promptOnceStatusKnown(async () => {
    const { enabled, promptEnabled } = youthMode.status;
    const today = formatDate(new Date());
    if (enabled || !promptEnabled || accountCache.readText(DAY_KEY) === today) return;
    // Saved before the prompt shows, so that closing the app counts as an answer.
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
  });
