import { formatCentsPlain } from '@/core/money';
import { FormSectionCard } from '@/orders/components/form_sections';
import { OrderParticipantRow } from '@/orders/detail/participants';
import { isEndedStatus } from '@/orders/order_status';
import { Tappable } from '@/ui_kit/basics/tappable';
import ChevronIcon from '~icons/ic/round-chevron-right';
import GroupIcon from '~icons/ic/round-forum';
import type { StaffOrder, StaffOrderTeam, StaffOrderTeamMember } from '../staff_order';
import { teamPartOf } from '../staff_order_texts';

export const hasOpenGroup = ({ groupChatId, status }: StaffOrder) =>
  groupChatId !== '' && !isEndedStatus(status);

interface StaffOrderPeopleProps {
  order: StaffOrder;
  busy: boolean;
  onEnterGroup: () => void;
}

export const StaffOrderPeople = ({ order, busy, onEnterGroup }: StaffOrderPeopleProps) => (
  <FormSectionCard title="参与人">
    <div className="flex flex-col gap-14">
      <OrderParticipantRow
        part={order.buyerUserId ? '买家' : '买家（未注册）· 注册后自行绑定'}
        id={order.buyerUserId}
        name={order.buyerNickname}
        avatar={order.buyerAvatar}
      />
      {order.providerUserId ? (
        <OrderParticipantRow
          part="履约大神"
          id={order.providerUserId}
          name={order.providerName}
          avatar={order.providerAvatar}
        />
      ) : (
        !isEndedStatus(order.status) && (
          <OrderParticipantRow
            part="履约大神"
            placeholder={order.status === 'HALL_OPEN' ? '等待大神抢单' : '发布到大厅后由大神抢单'}
          />
        )
      )}
      {hasOpenGroup(order) && (
        <Tappable
          disabled={busy}
          onTap={onEnterGroup}
          className="flex min-h-46 items-center gap-12 rounded-14 bg-accent-tint px-14 py-8 text-start text-13 font-bold text-accent"
        >
          <GroupIcon className="size-18 shrink-0" />
          <span className="min-w-0 grow">进入订单群（你 · 买家 · 大神）</span>
          <ChevronIcon className="size-20 shrink-0 rtl:-scale-x-100" />
        </Tappable>
      )}
    </div>
  </FormSectionCard>
);

/** The members of a split order and their progress. */
export const StaffOrderTeamPanel = ({ team }: { team: StaffOrderTeam }) => (
  <FormSectionCard title="拆单分成" note={team.allAccepted ? '全部已接受' : '有分份未被接受'}>
    <div className="flex flex-col gap-14">
      {team.members.map((member) => (
        <OrderParticipantRow
          key={member.slotNo}
          part={[teamPartOf(member), ...memberFacts(member)].join(' · ')}
          id={`${member.slotNo}:${member.nickname}`}
          avatar={member.avatar}
          {...(isTaken(member) ? { name: member.nickname } : { placeholder: '还没分享给大神' })}
        />
      ))}
    </div>
  </FormSectionCard>
);

const isTaken = ({ owner, status }: StaffOrderTeamMember) =>
  owner || status === 'ACCEPTED' || status === 'INVITED';

function memberFacts({ owner, status, amount, startProof, finishProof }: StaffOrderTeamMember): string[] {
  const state = (isUploaded: boolean) => (isUploaded ? '已传' : '未传');
  return [
    ...(amount === undefined ? [] : [`预计 ¥${formatCentsPlain(amount)}`]),
    ...(owner || status === 'ACCEPTED'
      ? [`开始截图${state(startProof)}`, `完单截图${state(finishProof)}`]
      : []),
  ];
}
