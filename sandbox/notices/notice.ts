import type { Account } from '../accounts';
import type { World } from '../world';

/** What the platform tells somebody about an order, an application or a report. */
export interface Notice {
  readonly id: string;
  readonly account: Account;
  receiverRole: '' | 'BUYER' | 'PROVIDER' | 'ORDER_SERVICE' | 'APPLICANT';
  domain: 'HR' | 'ORDER' | 'REPORT';
  /** Usually the new state of what it is about. */
  bizType: string;
  bizNo: string;
  title: string;
  content: string;
  /** What a tap opens, such as "ORDER_DETAIL" and the order's id. */
  targetType: string;
  targetId: string;
  targetExtra: Record<string, unknown>;
  /** It waits for this person. */
  actionRequired: boolean;
  read: boolean;
  readonly createdAt: number;
}

export type NoticeText = Pick<Notice, 'domain' | 'title' | 'content'> &
  Partial<Omit<Notice, 'id' | 'account' | 'read' | 'createdAt'>>;

export const newNotice = (world: World, account: Account, text: NoticeText): Notice => ({
  receiverRole: '',
  bizType: '',
  bizNo: '',
  targetType: '',
  targetId: '',
  targetExtra: {},
  actionRequired: false,
  ...text,
  id: world.newId(),
  account,
  read: false,
  createdAt: world.now(),
});
