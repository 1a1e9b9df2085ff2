import { observer } from 'mobx-react-lite';
import { serverDay } from '@/core/values/times';
import { vipLevelName } from '@/member/centre/member_records';
import LevelIcon from '~icons/ic/round-workspace-premium';
import { WorkbenchActionButton } from '../../components/workbench_action_button';
import { WorkbenchCard } from '../../components/workbench_card';
import type { HrProviderMembership } from '../hr_records';
import type { ProviderArchiveScreen } from './provider_archive_screen';

interface BenefitCardProps {
  screen: ProviderArchiveScreen;
  member: HrProviderMembership;
}

/** A provider's membership. HR can change its level while it is active. */
export const BenefitCard = observer(({ screen, member }: BenefitCardProps) => {
  const { vipActive, levels } = member;
  const { isAdjusting } = screen;
  return (
    <WorkbenchCard className="flex items-center gap-12 p-16">
      <div className="min-w-0 grow">
        <h2 className="text-15 font-extrabold">权益</h2>
        <p className={`mt-6 text-15 font-black ${vipActive ? 'text-accent' : 'text-secondary'}`}>
          {vipActive ? vipLevelName(member) : '未开通'}
        </p>
        <p className="mt-2 text-11 text-secondary">{validityText(member)}</p>
      </div>
      {vipActive && levels.length > 1 && (
        <WorkbenchActionButton
          icon={LevelIcon}
          label={isAdjusting ? '正在调整' : '调整等级'}
          onTap={isAdjusting ? undefined : screen.adjustLevel}
          className="min-w-104 shrink-0"
        />
      )}
    </WorkbenchCard>
  );
});

export function validityText({ vipActive, vipExpireTime }: HrProviderMembership): string {
  if (!vipExpireTime) return '尚未开通';
  const day = serverDay(vipExpireTime).replaceAll('-', '.');
  return vipActive ? `有效期至 ${day}` : `已于 ${day} 过期，开通后才能调整`;
}
