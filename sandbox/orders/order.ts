import type { Account } from '../accounts';
import type { ChatGroup } from '../chat/groups/group';
import type { ServiceType } from '../games/games';
import type { PackageTemplate } from '../games/package_templates';
import type { World } from '../world';

export type OrderStatus =
  | 'PENDING_PAYMENT'
  | 'PENDING_DISPATCH'
  | 'HALL_OPEN'
  | 'WAITING_ACCEPT'
  | 'ACCEPTED'
  | 'IN_SERVICE'
  | 'SUBMITTED'
  | 'REVIEW'
  | 'COMPLETED'
  | 'DISPUTE'
  | 'CANCELLED'
  | 'REFUNDED';

export type OrderSource =
  | 'PROFILE_PACKAGE'
  | 'HOME_SELF'
  | 'HOME_DISPATCH'
  | 'HOME_CUSTOM'
  | 'CS_ENTRY'
  | 'EXTERNAL_CHANNEL'
  | 'CUSTOM_ORDER'
  | 'PRIVATE_CHAT_PACKAGE';

/** What is sold. */
export interface Offer {
  gameId: string;
  serviceType: ServiceType;
  /** "" where the game has no regions. */
  zoneId: string;
  /** The package's name, or the title of work made for one buyer. */
  name: string;
  description: string;
  spec: string;
  cents: number;
  /** None for work made for one buyer. */
  template?: PackageTemplate;
}

export interface Order {
  readonly id: string;
  readonly orderNo: string;
  readonly source: OrderSource;
  readonly offer: Offer;
  readonly createdAt: number;
  readonly buyerNote: string;
  readonly scheduleText: string;
  /** What a buyer may tell of himself as a player. */
  readonly player?: { region: string; roleName: string; currentRank: string; preference: string };
  /** An order that was paid elsewhere, where it has a number of its own. */
  readonly outside?: { orderNo: string; buyerRef: string };

  status: OrderStatus;
  version: number;
  /** Nobody as long as an order from outside is not claimed. */
  buyer?: Account;
  /** Who has it, or who is asked. */
  provider?: Account;
  /** The customer service that looks after it. */
  staff?: Account;
  group?: ChatGroup;

  /** When the present state ends by itself, in the order's own time. */
  endsAt?: number;
  /** Until when the buyer may ask for something to be put right, in the order's own time. */
  afterSaleEndsAt?: number;
  /** Since when its time stands still, and for how long it did before. */
  restsSince?: number;
  rested: number;
  frozen?: { reason: string; at: number };

  paidAt?: number;
  publishedAt?: number;
  /** Nobody when it went to the hall by itself. */
  publishedBy?: Account;
  takenAt?: number;
  /** Its provider did not want it, though he could have taken it. */
  isRejected?: boolean;
  startedAt?: number;
  endedAt?: number;

  proofs: Proof[];
  events: { at: number; title: string; text: string }[];
  shares: Share[];
  dispute?: Dispute;
  /** What it brought to whom. */
  settled?: { at: number; incomes: Map<Account, number> };
  refundedCents: number;
  /** What customer service still has to give back where the order was paid. */
  outsideRefundCents: number;
  review?: { rating: number; text: string };
  giftName: string;
}

export interface Proof {
  kind: 'START' | 'END' | 'LOGIN' | 'FINISH';
  url: string;
  uploader: Account;
  at: number;
}

/** A part of an order that its provider gives to another. */
export interface Share {
  readonly id: string;
  readonly slotNo: number;
  readonly percent: number;
  status: 'OPEN' | 'INVITED' | 'ACCEPTED';
  member?: Account;
  /** What the invitation calls him, and when it was sent. */
  invitee: string;
  invitedAt: number;
  /** In the order's own time: when the invitation ends, or from when on a member who has not begun can lose it. */
  dueAt?: number;
}

export interface Dispute {
  readonly id: string;
  readonly disputeNo: string;
  readonly applicant: Account;
  readonly createdAt: number;
  /** Where the order stood, and where it goes back to. */
  readonly before: OrderStatus;
  readonly reason: string;
  readonly evidenceUrls: string[];
  status: 'OPEN' | 'PROCESSING' | 'RESOLVED' | 'REJECTED' | 'CANCELLED';
  version: number;
  refundCents: number;
  /** The part of the refund that came from the provider's deposit. */
  penaltyCents: number;
  decisionReason: string;
  closeReason: string;
}

type Wish = Partial<Order> & { source: OrderSource; offer: Offer };

/** A new record; it stands in no list yet. */
export function newOrder(world: World, wish: Wish): Order {
  const id = wish.id ?? world.newId();
  return {
    id,
    orderNo: `TV${id.slice(-10)}`,
    createdAt: world.now(),
    buyerNote: '',
    scheduleText: '',
    status: 'PENDING_PAYMENT',
    version: 0,
    rested: 0,
    proofs: [],
    events: [],
    shares: [],
    refundedCents: 0,
    outsideRefundCents: 0,
    giftName: '',
    ...wish,
  };
}

export const hour = 3600_000;
export const day = 24 * hour;

/** Time as it passes for an order: it stands still in a dispute and while the order is frozen. */
export const ownTime = ({ restsSince, rested }: Order, at: number): number => (restsSince ?? at) - rested;

/** When something will be that the order knows in its own time, if it rests no longer. */
export const worldTime = (order: Order, own: number, now: number): number => own + now - ownTime(order, now);

export const isEnded = ({ status }: Order) => ['COMPLETED', 'CANCELLED', 'REFUNDED'].includes(status);

/** A provider has it and works on it. */
export const isHeld = ({ status }: Order) => ['ACCEPTED', 'IN_SERVICE', 'SUBMITTED'].includes(status);

export const acceptedShares = ({ shares }: Order) => shares.filter(({ status }) => status === 'ACCEPTED');

/** What stands over an order that nobody took in time. What was paid elsewhere goes back there. */
export const nobodyCame = ({ outside }: Order) =>
  outside ? '暂时无人接单，请在原渠道退款' : '暂时无人接单，款项已退回';

/** Who serves it: the one who took it, then those who accepted a share. */
export const teamOf = (order: Order): Account[] =>
  order.provider ? [order.provider, ...acceptedShares(order).map(({ member }) => member!)] : [];

/** What its provider keeps of an order that he shares. */
export const ownerPercent = ({ shares }: Order): number =>
  shares.reduce((rest, { percent }) => rest - percent, 100);

const startKinds = ['START', 'LOGIN'];

export const hasProof = ({ proofs }: Order, account: Account, phase: 'start' | 'finish'): boolean =>
  proofs.some(
    ({ uploader, kind }) => uploader === account && startKinds.includes(kind) === (phase === 'start'),
  );
