import type { ReactNode } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { Icon } from '@/ui_kit/theme/icon';
import BlockedIcon from '~icons/ic/round-block';
import ChevronIcon from '~icons/ic/round-chevron-right';
import ExpiredIcon from '~icons/ic/round-event-busy';
import DepositIcon from '~icons/ic/round-savings';
import type { ProviderOperationsProfile } from '../provider_record';
import { centreAccess, contractLackingDeposit, liveAuthorizations } from '../provider_rules';

const LOOK_ONLY = '现有档案、店铺和套餐仍可查看，编辑、保存及提交操作已关闭。';

const suspensions: Record<string, string> = {
  QUALITY_VIOLATION:
    '该大神档案因服务质量考核未达标已被清退，相关服务合同已终止，保证金将按规则进入观察期后退还。',
  CONTRACT_EXPIRED: '服务合同已到期，大神档案已暂停。续约生效后将自动恢复。',
};

interface CentreNoticeProps {
  data: ProviderOperationsProfile;
  /** Opens the contracts, to renew an expired one, or the given one. */
  onOpenContracts: (contractNo?: string) => void;
  /** Opens a new application: a contract with a refunded deposit cannot be renewed. */
  onApply: () => void;
}

/** Explains why the centre is read-only, or why packages are off sale. */
export function CentreNotice({ data, onOpenContracts, onApply }: CentreNoticeProps) {
  const { disabled, contractExpired } = centreAccess(data);
  if (disabled) {
    const reason = data.profile?.disableReason.toUpperCase() ?? '';
    return (
      <p role="status" className={banner}>
        <BlockedIcon className={bannerIcon} />
        {(suspensions[reason] ?? '该大神档案已被运营停用。') + LOOK_ONLY}
      </p>
    );
  }
  if (contractExpired) {
    const isRenewable = liveAuthorizations(data.authorizations).length > 0;
    return (
      <NoticeLink icon={ExpiredIcon} onTap={() => (isRenewable ? onOpenContracts() : onApply())}>
        合同到期，经营功能暂停。现有档案、店铺和套餐仍可查看，
        {isRenewable ? '续约生效后恢复写操作。' : '重新申请并签约后即可编辑。'}
      </NoticeLink>
    );
  }
  const lacking = contractLackingDeposit(data);
  return (
    lacking && (
      <NoticeLink icon={DepositIcon} onTap={() => onOpenContracts(lacking.contractNo)}>
        保证金不足，相关套餐已暂停出售。补缴保证金后自动恢复。
      </NoticeLink>
    )
  );
}

interface NoticeLinkProps {
  icon: Icon;
  onTap: () => void;
  children: ReactNode;
}

const NoticeLink = ({ icon: Drawing, onTap, children }: NoticeLinkProps) => (
  <Tappable onTap={onTap} className={`text-start ${banner}`}>
    <Drawing className={bannerIcon} />
    <span className="grow">{children}</span>
    <ChevronIcon className="size-18 shrink-0 self-center text-tertiary" />
  </Tappable>
);

const banner =
  'flex gap-10 rounded-16 border border-warning/35 bg-warning/10 px-14 py-12 text-12 leading-[1.5] text-secondary dark:bg-warning/14';
const bannerIcon = 'mt-1 size-16 shrink-0 text-warning';
