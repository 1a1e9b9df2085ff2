import { pages } from '@/app/navigation/pages';
import { push } from '@/ui_kit/navigation';
import { youthModeGate } from '@/youth_mode/youth_mode_gate';

/** Youth mode blocks pages that cost money. Resolves when the user comes back. */
async function openUnlessYouthMode(purpose: string, page: typeof pages.memberCentre): Promise<void> {
  if (!youthModeGate(purpose)) await push(page);
}

export const openMemberBenefits = () => openUnlessYouthMode('开通权益', pages.memberCentre);
export const openPremiumIdShop = () => openUnlessYouthMode('购买靓号', pages.premiumIds);
