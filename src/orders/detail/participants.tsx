import { Tappable } from '@/ui_kit/basics/tappable';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import type { Icon } from '@/ui_kit/theme/icon';
import ChevronIcon from '~icons/ic/round-chevron-right';
import ChatIcon from '~icons/ic/round-forum';
import PersonIcon from '~icons/ic/round-person';
import AgentIcon from '~icons/ic/round-support-agent';
import { FormSectionCard } from '../components/form_sections';
import { isEndedStatus } from '../order_status';
import { groupButtonLabel, hasOrderGroup } from '../rules/order_group';
import { orderSideOf } from '../rules/order_guidance';
import type { ServiceOrder } from '../service_order';

interface OrderParticipantRowProps {
  /** The role in the order, such as "下单用户". */
  part: string;
  id?: string;
  name?: string;
  avatar?: string;
  icon?: Icon;
  /** Shown while the role is vacant. */
  placeholder?: string;
  isSelf?: boolean;
}

export const OrderParticipantRow = ({
  part,
  id = '',
  name = '',
  avatar,
  icon,
  placeholder,
  isSelf = false,
}: OrderParticipantRowProps) => (
  <div className="flex items-center gap-12">
    <InitialAvatar
      id={id}
      name={name}
      url={avatar}
      size={38}
      emptyLetter="?"
      icon={placeholder ? PersonIcon : icon}
    />
    <div className="min-w-0">
      <p className="flex items-center gap-6 text-14">
        {placeholder ? (
          <span className="text-secondary">{placeholder}</span>
        ) : (
          <span className="line-clamp-2 font-bold wrap-anywhere">{name || '—'}</span>
        )}
        {isSelf && (
          <span className="shrink-0 rounded-full bg-accent-tint px-7 py-1 text-10 font-bold text-accent">
            你
          </span>
        )}
      </p>
      <p className="text-12 text-secondary">{part}</p>
    </div>
  </div>
);

interface ParticipantsProps {
  order: ServiceOrder;
  busy: boolean;
  onEnterGroup: () => void;
  onContact: () => void;
}

/** The people involved in an order, with buttons to contact them. */
export function Participants({ order, busy, onEnterGroup, onContact }: ParticipantsProps) {
  const { customerName, providerUserId, split, splitPartners, csStaffName } = order;
  const isBuyer = orderSideOf(order) === 'buyer';
  const isShared = !!split?.slots.length || splitPartners.length > 0;
  const groupLabel = groupButtonLabel(order);
  const canContact = !hasOrderGroup(order) && order.counterpartImUserId !== '';
  return (
    <FormSectionCard title="参与人">
      <div className="flex flex-col gap-14">
        <OrderParticipantRow
          part="下单用户"
          id={order.buyerUserId}
          name={customerName}
          avatar={order.customerAvatar}
          isSelf={isBuyer}
        />
        {providerUserId ? (
          <OrderParticipantRow
            part={isShared ? '主接单大神' : '服务大神'}
            id={providerUserId}
            name={order.providerName}
            avatar={order.providerAvatar}
            isSelf={!isBuyer && order.viewerRole !== 'MEMBER'}
          />
        ) : (
          !isEndedStatus(order.status) && <OrderParticipantRow part="服务大神" placeholder="等待大神接单" />
        )}
        {isBuyer &&
          splitPartners.map(({ userId, nickname, avatar }) => (
            <OrderParticipantRow key={userId} part="协助大神" id={userId} name={nickname} avatar={avatar} />
          ))}
        {csStaffName && (
          <OrderParticipantRow
            part="订单客服"
            id={`staff:${csStaffName}`}
            name={csStaffName}
            avatar={order.csStaffAvatar}
            icon={AgentIcon}
          />
        )}
        {groupLabel && <TalkRow label={groupLabel} busy={busy} onTap={onEnterGroup} />}
        {canContact && <TalkRow label={isBuyer ? '联系大神' : '联系老板'} busy={busy} onTap={onContact} />}
      </div>
    </FormSectionCard>
  );
}

const TalkRow = ({ label, busy, onTap }: { label: string; busy: boolean; onTap: () => void }) => (
  <Tappable
    disabled={busy}
    onTap={onTap}
    className="flex min-h-46 items-center gap-12 rounded-14 bg-accent-tint px-14 py-8 text-start text-14 font-bold"
  >
    <ChatIcon className="size-18 shrink-0 text-accent" />
    <span className="line-clamp-2 min-w-0 grow wrap-anywhere">{label}</span>
    <ChevronIcon className="size-20 shrink-0 text-secondary rtl:-scale-x-100" />
  </Tappable>
);
