import { pages } from '@/app/navigation/pages';
import type { BusinessNotice } from '@/chat_service/messages/payloads/business_notice';
import { platformNoticeService } from '@/chat_service/notice_service';
import { openGroupChat } from '@/chat_service/open_chat';
import { callApi, requireJsonObject } from '@/core/network';
import { FormatError } from '@/core/values/errors';
import { textOf } from '@/core/values/readers';
import { openMemberBenefits } from '@/member/open_member_pages';
import { openSplitInvitation } from '@/orders/open_split_invitation';
import { banNoticeFrom, readBanNotice, showBanNotice } from '@/reports/penalties/ban_notice';
import { loadViolationNotice } from '@/reports/penalties/violation_notice';
import { push, whenReady } from '@/ui_kit/navigation';
import { showErrorToast, showInfoToast } from '@/ui_kit/overlays/toasts';

/** Opens the page of a notice and marks the notice as read. Resolves when the user comes back. */
export async function openBusinessNotice(notice: BusinessNotice): Promise<void> {
  if (notice.noticeId) {
    platformNoticeService.markPlatformNoticeRead(notice.noticeId).catch(() => undefined);
  }
  try {
    await destinationOf(notice)(notice);
  } catch (error) {
    showErrorToast(error);
  }
}

type Destination = (notice: BusinessNotice) => unknown;

function destinationOf({ targetType, receiverRole, bizType, targetExtra }: BusinessNotice): Destination {
  if (receiverRole === 'ORDER_SERVICE') {
    if (textOf(targetExtra.groupChatId)) return openOrderGroup;
    if (['ORDER_DETAIL', 'DISPUTE_DETAIL'].includes(targetType)) return openStaffOrder;
  }
  if (receiverRole === 'APPLICANT') {
    if (['APPLICATION_APPROVED', 'APPLICATION_PARTIALLY_APPROVED'].includes(bizType))
      return openProviderCentre;
    if (targetType === 'CONTRACT_DEPOSIT') return openOnboarding;
  }
  if (targetType.startsWith('SPLIT_')) return (notice) => openSplitInvitation(targetIdOf(notice));
  return destinations[targetType] ?? (() => showInfoToast('请前往对应业务页面查看'));
}

const openOrderGroup: Destination = ({ bizType, targetExtra }) =>
  openGroupChat(textOf(targetExtra.groupChatId), {
    name: bizType.startsWith('DISPUTE') ? '订单纠纷群' : '订单服务群',
  });

const openOrder: Destination = (notice) => push(pages.serviceOrder, { orderId: targetIdOf(notice) });
const openStaffOrder: Destination = (notice) => push(pages.staffOrder, { orderId: targetIdOf(notice) });
const openProviderCentre = () => push(pages.providerCentre);

/** An approved application leads to the provider centre instead of its own page. */
const openOnboarding = () =>
  whenReady(
    () => fetchIsApproved('/app/provider/onboarding/me', '获取入驻申请').catch(() => false),
    (isApproved) => (isApproved ? push(pages.providerCentre) : push(pages.onboarding)),
  );

const openHrApplication: Destination = (notice) => {
  const applicationId = targetIdOf(notice);
  const path = `/app/staff/hr/applications/${encodeURIComponent(applicationId)}`;
  return whenReady(
    () => fetchIsApproved(path, '获取入驻申请详情'),
    (isApproved) =>
      isApproved ? push(pages.hrWorkbench, { tab: 2 }) : push(pages.hrApplication, { applicationId }),
  );
};

const openPenalty: Destination = ({ targetExtra, targetId, content }) => {
  const told = readBanNotice(targetExtra);
  if (told) return showBanNotice(told);
  if (!targetId) return showInfoToast(content || '该处理无更多明细');
  return whenReady(
    () => loadViolationNotice(targetId),
    (penalty) => showBanNotice(banNoticeFrom(penalty)),
  );
};

const destinations: Record<string, Destination> = {
  REPORT_DETAIL: (notice) => push(pages.report, { reportId: targetIdOf(notice) }),
  STAFF_ORDER_DETAIL: openStaffOrder,
  ORDER_DETAIL: openOrder,
  PROVIDER_ORDER_DETAIL: openOrder,
  DISPUTE_DETAIL: openOrder,
  QUOTE_DETAIL: (notice) => push(pages.consultDetail, { quoteId: targetIdOf(notice) }),
  ORDER_LIST: () => push(pages.myOrders, { side: 'buyer' }),
  PROVIDER_ORDER_LIST: () => push(pages.myOrders, { side: 'provider' }),
  PROVIDER_ORDER_HALL: () => push(pages.orderHall),
  PROVIDER_CENTER: openProviderCentre,
  MEMBER_CENTER: openMemberBenefits,
  ONBOARDING_PROGRESS: openOnboarding,
  ONBOARDING_CONTRACT: openOnboarding,
  CONTRACT_DEPOSIT: ({ targetExtra }) =>
    push(pages.myContracts, { contractNo: textOf(targetExtra.contractNo) || undefined }),
  HR_APPLICATION_DETAIL: openHrApplication,
  HR_CONTRACT: openHrApplication,
  HR_RELATION_DETAIL: ({ targetId }) =>
    targetId ? push(pages.hrProviderArchive, { relationId: targetId }) : push(pages.hrWorkbench, { tab: 2 }),
  HR_DASHBOARD: () => push(pages.hrWorkbench, { tab: 0 }),
  BLACKROOM: openPenalty,
  BAN_DETAIL: openPenalty,
};

function targetIdOf({ targetId }: BusinessNotice): string {
  if (!targetId) throw new FormatError('这条通知没有可打开的内容');
  return targetId;
}

const fetchIsApproved = (path: string, description: string): Promise<boolean> =>
  callApi('GET', path, description, {
    read: (data) => ['APPROVED', 'PARTIALLY_APPROVED'].includes(textOf(requireJsonObject(data).status)),
  });
