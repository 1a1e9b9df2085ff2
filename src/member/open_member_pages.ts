import { pages } from '@/app/navigation/pages';
import { push } from '@/ui_kit/navigation';
import { youthModeGate } from '@/youth_mode/youth_mode_gate';

/** What costs money is closed in youth mode. Resolves when the user is back. */
async function openUnlessYouthMode(purpose: string, page: typeof pages.memberCentre): Promise<void> {
  if (!youthModeGate(purpose)) await push(page);
}

export const openMemberBenefits = () => openUnlessYouthMode('开通权益', pages.memberCentre);
export const openPremiumIdShop = () => openUnlessYouthMode('购买靓号', pages.premiumIds);
