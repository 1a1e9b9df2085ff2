import { backendNow } from '@/core/values/backend_time';
import type { ProviderOperationsProfile, ServiceAuthorization } from '../../centre/provider_record';
import { centreAccess, contractLackingDeposit, hasOwnCover } from '../../centre/provider_rules';
import type { ProviderContract } from '../contract_records';

const statusTexts: Record<string, string> = {
  ACTIVE: '可用',
  APPROVED: '已通过',
  PUBLISHED: '已发布',
  SUSPENDED: '已暂停',
  REVOKED: '已撤销',
  DISABLED: '已停用',
  PENDING: '审核中',
  SUBMITTED: '审核中',
  REVIEWING: '审核中',
  PENDING_REVIEW: '审核中',
  REJECTED: '未通过',
  DRAFT: '草稿',
  UNPUBLISHED: '未发布',
  OFFLINE: '已下线',
  ENABLED: '已启用',
};

/** The state of a profile, a shop or an authorization. */
export const readinessStatusText = (status = '') => statusTexts[status] ?? (status || '待完善');

/** The number of completed steps, out of four. */
export function readinessOf(data: ProviderOperationsProfile): number {
  const { shop } = data;
  return [
    !centreAccess(data).contractExpired,
    !contractLackingDeposit(data),
    hasOwnCover(shop),
    shop?.status === 'PUBLISHED',
  ].filter(Boolean).length;
}

export function readinessFacts(data: ProviderOperationsProfile): [label: string, value: string][] {
  const { profile, shop, packages, authorizations } = data;
  const active = authorizations.filter(({ status }) => status === 'ACTIVE').length;
  const onSale = packages.filter(({ listed, vipLocked }) => listed && !vipLocked).length;
  return [
    ['开店准备状态', `${readinessOf(data)}/4 项已完成`],
    ['档案状态', readinessStatusText(profile?.status)],
    ['服务授权', `${active}/${authorizations.length} 项可用`],
    ['店铺状态', shop ? readinessStatusText(shop.status) : '未创建'],
    ['套餐状态', packages.length ? `已上架 ${onSale} / ${packages.length}` : '暂无可上架套餐'],
  ];
}

/** The direction of the main game. */
export const primaryAuthorization = ({
  profile,
  authorizations,
}: ProviderOperationsProfile): ServiceAuthorization | undefined =>
  authorizations.find(({ gameId }) => gameId === profile?.primaryGameId);

const DAY = 86_400_000;
const underWay = ['DRAFT', 'REQUESTED', 'PENDING_REVIEW', 'DEPOSIT_PENDING', 'APPROVED'];

export function contractCounts(
  contracts: readonly ProviderContract[],
  now = backendNow(),
): [label: string, count: number][] {
  const active = contracts.filter(({ status }) => status === 'ACTIVE');
  const endsSoon = ({ endTime }: ProviderContract) => {
    const days = endTime ? Math.trunc((endTime.getTime() - now) / DAY) : -1;
    return days >= 0 && days <= 30;
  };
  return [
    ['全部合同', contracts.length],
    ['生效中', active.length],
    ['处理中', contracts.filter(({ status }) => underWay.includes(status)).length],
    ['即将到期', active.filter(endsSoon).length],
  ];
}
