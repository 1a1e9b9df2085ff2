import type { Icon } from '@/ui_kit/theme/icon';
import BlockedIcon from '~icons/ic/round-block';
import ExpiredIcon from '~icons/ic/round-event-busy';
import type { ProviderOperationsProfile } from '../provider_record';
import { centreAccess } from '../provider_rules';

const LOOK_ONLY = '现有档案、店铺和套餐仍可查看，编辑、保存及提交操作已关闭。';

const suspensions: Record<string, string> = {
  QUALITY_VIOLATION:
    '该大神档案因服务质量考核未达标已被清退，相关服务合同已终止，保证金将按规则进入观察期后退还。',
  CONTRACT_EXPIRED: '服务合同已到期，大神档案已暂停。续约生效后将自动恢复。',
};

/** Why a provider can look at everything and change nothing. */
export function CentreNotice({ data }: { data: ProviderOperationsProfile }) {
  const { disabled, contractExpired } = centreAccess(data);
  if (disabled) {
    const reason = data.profile?.disableReason.toUpperCase() ?? '';
    return (
      <Banner icon={BlockedIcon} text={(suspensions[reason] ?? '该大神档案已被运营停用。') + LOOK_ONLY} />
    );
  }
  if (!contractExpired) return null;
  return (
    <Banner
      icon={ExpiredIcon}
      text="合同到期，经营功能暂停。现有档案、店铺和套餐仍可查看，续约生效后恢复写操作。"
    />
  );
}

const Banner = ({ icon: Drawing, text }: { icon: Icon; text: string }) => (
  <p
    role="status"
    className="flex gap-10 rounded-16 border border-warning/35 bg-warning/10 px-14 py-12 text-12 leading-[1.5] text-secondary dark:bg-warning/14"
  >
    <Drawing className="mt-1 size-16 shrink-0 text-warning" />
    {text}
  </p>
);
