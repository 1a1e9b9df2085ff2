import type { ReceptionTextKind } from './reception_profile';

export const workStatuses = ['AVAILABLE', 'BUSY', 'OFFLINE'] as const;
export type WorkStatus = (typeof workStatuses)[number];

interface TextUse {
  title: string;
  /** What the text is called after its source, such as "欢迎语" in "个人欢迎语". */
  noun: string;
  /** When it is sent. */
  ownHint: string;
  /** A hint for writing it. */
  note: string;
  editorTitle: string;
}

/** The differences between the desks for buyers and for applicants. */
export interface ReceptionDesk {
  path: string;
  /** The name of the profile in error messages. */
  profileName: string;
  /** The explanation of each status. */
  statusHints: Record<WorkStatus, string>;
  texts: Record<ReceptionTextKind, TextUse>;
  /** The recipients of the offline reply, such as "买家". */
  writer: string;
}

export const orderDesk: ReceptionDesk = {
  path: '/app/staff/order',
  profileName: '订单客服资料',
  statusHints: {
    AVAILABLE: '接收首页「找客服」的新咨询和系统派单',
    BUSY: '暂停分配新咨询和派单，手上的咨询、订单照常处理，买家仍由你接待',
    OFFLINE: '暂停分配，买家发消息时自动发送离线回复；还没发报价的咨询，买家再点「找客服」会转给在线客服',
  },
  texts: {
    welcome: {
      title: '接待欢迎语',
      noun: '欢迎语',
      ownHint: '点击接待时自动以你的身份发送',
      note: '点击接待后自动发送，{服务} 会替换成买家咨询的服务，最多 500 字',
      editorTitle: '个人欢迎语',
    },
    offlineReply: {
      title: '离线自动回复',
      noun: '离线回复',
      ownHint: '离线时以你的身份自动回复',
      note: '接待状态为「已离线」时，买家发来消息自动回复，同一离线期间每位买家每天最多一次，最多 500 字',
      editorTitle: '个人离线回复',
    },
  },
  writer: '买家',
};

export const hrDesk: ReceptionDesk = {
  path: '/app/staff/hr',
  profileName: '人事工作台资料',
  statusHints: {
    AVAILABLE: '可以接收新的入驻申请',
    BUSY: '暂缓分配新的申请；超过 24 小时，你长期负责的用户的新申请会改派给其他同事',
    OFFLINE:
      '停止接收新的申请，申请人发消息时自动发送离线回复；超过 24 小时，你长期负责的用户的新申请会改派给其他同事',
  },
  texts: {
    welcome: {
      title: '自动欢迎语',
      noun: '欢迎语',
      ownHint: '开始沟通时自动以你的身份发送',
      note: '人事点击开始沟通后自动发送，最多 500 字',
      editorTitle: '个人自动欢迎语',
    },
    offlineReply: {
      title: '离线自动回复',
      noun: '离线回复',
      ownHint: '离线时以你的身份自动回复',
      note: '接待状态为「已离线」时，申请人发来消息自动回复，同一离线期间每人每天最多一次，最多 500 字',
      editorTitle: '个人离线回复',
    },
  },
  writer: '申请人',
};

const looks: Record<string, { label: string; color: string }> = {
  AVAILABLE: { label: '可接待', color: 'var(--color-success)' },
  BUSY: { label: '处理中', color: 'var(--color-warning)' },
  OFFLINE: { label: '已离线', color: 'var(--text-color-tertiary)' },
};

export const workStatusLabel = (status: string): string =>
  looks[status.toUpperCase()]?.label ?? (status || '未知状态');

/** A CSS colour. */
export const workStatusColor = (status: string): string =>
  (looks[status.toUpperCase()] ?? looks.OFFLINE!).color;
