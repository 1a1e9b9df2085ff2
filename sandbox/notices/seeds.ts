import { accountsIn, demoPhones } from '../accounts';
import { timeText, type World, worldPart } from '../world';

export interface Notice {
  id: string;
  /** Whom it is for. */
  accountId: string;
  domain: 'HR' | 'ORDER' | 'REPORT';
  bizType: string;
  bizNo: string;
  title: string;
  content: string;
  targetType: string;
  targetId: string;
  actionRequired: boolean;
  read: boolean;
  createTime: string;
}

/** Newest first. */
export const noticesIn = worldPart((world): { rows: Notice[] } => {
  const rows = Object.values(demoPhones).map((phone) =>
    compose(world, accountsIn(world).withPhone(phone)!.id, {
      title: '欢迎来到 Tavrel',
      content: '完善资料后，大神更容易记住你。',
    }),
  );
  return { rows };
});

/** Tells somebody something in the name of the platform. */
export function notify(world: World, accountId: string, notice: Partial<Notice>) {
  noticesIn(world).rows.unshift(compose(world, accountId, notice));
}

const compose = (world: World, accountId: string, notice: Partial<Notice>): Notice => ({
  id: world.newId(),
  accountId,
  domain: 'HR',
  bizType: '',
  bizNo: '',
  title: '',
  content: '',
  targetType: '',
  targetId: '',
  actionRequired: false,
  read: false,
  createTime: timeText(world.now()),
  ...notice,
});

export interface Interaction {
  accountId: string;
  kind: string;
  read: boolean;
}

/** What others did with somebody's posts. */
export const interactionsIn = worldPart((): { rows: Interaction[] } => ({ rows: [] }));

interface Announcement {
  id: string;
  title: string;
  contentHtml: string;
  publishTime: string;
}

/** The announcement that pops up after the start, if there is one. */
export const popupIn = worldPart((): { announcement?: Announcement } => ({}));
