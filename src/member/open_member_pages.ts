import { pages } from '@/app/navigation/pages';
import { youthModeGate } from '@/settings/youth_mode/youth_mode_gate';
import { push } from '@/ui_kit/navigation';

/** What costs money is closed to minors. Resolves when the user is back. */
async function openUnlessMinor(purpose: string, page: typeof pages.memberCentre): Promise<void> {
  if (!youthModeGate(purpose)) await push(page);
}

export const openMemberBenefits = () => openUnlessMinor('开通权益', pages.memberCentre);
export const openPremiumIdShop = () => openUnlessMinor('购买靓号', pages.premiumIds);
