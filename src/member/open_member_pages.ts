import { pages } from '@/app/navigation/pages';
import { push } from '@/ui_kit/navigation';
import { youthModeGate } from '@/youth_mode/youth_mode_gate';

/** Opens a page that sells something, unless youth mode blocks it. Resolves when the page closes. */
async function openUnlessYouthMode(purpose: string, page: typeof pages.memberCentre): Promise<void> {
  if (!youthModeGate(purpose)) await push(page);
}

export const openMemberBenefits = () => openUnlessYouthMode('开通权益', pages.memberCentre);
export const openPremiumIdShop = () => openUnlessYouthMode('购买靓号', pages.premiumIds);
