import type { Account } from '../accounts';
import type { World } from '../world';

/** A platform notice about an order, an application or a report. */
export interface Notice {
  readonly id: string;
  readonly account: Account;
  receiverRole: '' | 'BUYER' | 'PROVIDER' | 'ORDER_SERVICE' | 'APPLICANT';
  domain: 'HR' | 'ORDER' | 'REPORT';
  /** Usually the new status of the order or application. */
  bizType: string;
  bizNo: string;
  title: string;
  content: string;
  /** The page to open, such as "ORDER_DETAIL" with the order's id. */
  targetType: string;
  targetId: string;
  targetExtra: Record<string, unknown>;
  /** The user has to do something about it. */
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
