/*
 * Supplies the orders a sandbox starts with, as plain data: a handwritten list in many statuses
 * and a generated list of completed ones. Ages are relative hours, not dates, so the orders keep
 * their spacing whenever a sandbox starts. Indexes must stay unique across both lists, because ids
 * come from them: the handwritten scenes use 0 to 24 and the generated ones 100 to 126.
 */
import type { OrderSource, OrderStatus } from '../order';

/** A seeded order. */
export interface Scene {
  /** The index makes the id, which seeded chat cards refer to. */
  index: number;
  /**
   * Set on the first two scenes; the others leave it out.
   */
  orderNo?: string;
  /**
   * Left out for external orders, which identify their buyer through `outside.buyerRef`.
   */
  buyer?: string;
  /**
   * Missing while no one has taken the order, as in the hall or before dispatch, and in scene 21,
   * which was cancelled without a provider.
   */
  provider?: string;
  source?: OrderSource;
  status: OrderStatus;
  /** The age of the order. */
  hours: number;
  game: string;
  /** A package of the platform, or the title and price in yuan of a custom order. */
  offer: string | [title: string, price: number];
  note?: string;
  /**
   * Present on completed scenes only.
   */
  rating?: number;
  /** An invited member, with their percentage. */
  invited?: [name: string, percent: number];
  /**
   * Goes with the source EXTERNAL_CHANNEL and takes the place of `buyer`.
   */
  outside?: { orderNo: string; buyerRef: string };
}

/**
 * These titles stand for platform packages: a scene that uses one carries no price, whereas a
 * custom order states its own, such as 110 yuan in scene 1.
 */
const voice = '语音陪玩 · 1 小时';
const duo = '双排开黑 · 3 局';
const climb = '上分冲刺 · 5 局';
const focus = '单点突破 · 1 小时';
const replay = '录像复盘 · 2 局';

/** One order of the buyer in every status, and tasks for providers and customer service. */
export const scenes: Scene[] = [
  {
    index: 0,
    orderNo: 'TV20260001',
    buyer: '阿豪',
    provider: '南枝',
    status: 'ACCEPTED',
    hours: 1.2,
    game: 'star',
    offer: voice,
    note: '想打辅助位，开麦聊天就好',
  },
  {
    index: 1,
    orderNo: 'TV20260002',
    buyer: '星辰',
    provider: '阿野',
    source: 'CUSTOM_ORDER',
    status: 'ACCEPTED',
    hours: 4,
    game: 'star',
    offer: ['陨冠冲刺陪练', 110],
    invited: ['南枝', 40],
  },
  {
    index: 2,
    buyer: '阿豪',
    provider: '南枝',
    status: 'PENDING_PAYMENT',
    hours: 0.5,
    game: 'star',
    offer: climb,
  },
  {
    index: 3,
    buyer: '阿豪',
    source: 'HOME_DISPATCH',
    status: 'PENDING_DISPATCH',
    hours: 0.2,
    game: 'snow',
    offer: duo,
  },
  {
    index: 4,
    buyer: '阿豪',
    source: 'HOME_SELF',
    status: 'HALL_OPEN',
    hours: 0.1,
    game: 'cube',
    offer: voice,
  },
  {
    index: 5,
    buyer: '阿豪',
    provider: '阿野',
    status: 'WAITING_ACCEPT',
    hours: 0.8,
    game: 'zero',
    offer: focus,
  },
  {
    index: 6,
    buyer: '阿豪',
    provider: '阿野',
    source: 'HOME_CUSTOM',
    status: 'IN_SERVICE',
    hours: 2,
    game: 'zero',
    offer: ['零号特战 枪法特训', 66],
    note: '每天晚上九点以后',
  },
  { index: 7, buyer: '阿豪', provider: '南枝', status: 'SUBMITTED', hours: 6, game: 'star', offer: duo },
  { index: 8, buyer: '阿豪', provider: '南枝', status: 'REVIEW', hours: 27, game: 'cube', offer: duo },
  { index: 9, buyer: '阿豪', provider: '小满', status: 'DISPUTE', hours: 31, game: 'snow', offer: voice },
  { index: 10, buyer: '阿豪', provider: '阿野', status: 'CANCELLED', hours: 50, game: 'zero', offer: replay },
  { index: 11, buyer: '阿豪', provider: '橙子', status: 'REFUNDED', hours: 74, game: 'ball', offer: duo },
  {
    index: 12,
    buyer: '星辰',
    provider: '南枝',
    status: 'WAITING_ACCEPT',
    hours: 0.6,
    game: 'star',
    offer: climb,
    note: '星耀晋级赛，主玩中单',
  },
  {
    index: 13,
    buyer: '安安',
    source: 'HOME_SELF',
    status: 'HALL_OPEN',
    hours: 0.15,
    game: 'star',
    offer: duo,
    note: '今晚九点开始，要会报点',
  },
  {
    index: 14,
    buyer: '莫莫',
    source: 'HOME_SELF',
    status: 'HALL_OPEN',
    hours: 0.05,
    game: 'cube',
    offer: voice,
  },
  {
    index: 15,
    buyer: '大海',
    source: 'HOME_SELF',
    status: 'HALL_OPEN',
    hours: 0.12,
    game: 'zero',
    offer: focus,
  },
  { index: 16, buyer: '小北', provider: '南枝', status: 'IN_SERVICE', hours: 1, game: 'cube', offer: duo },
  { index: 17, buyer: '安安', provider: '南枝', status: 'SUBMITTED', hours: 9, game: 'star', offer: replay },
  { index: 18, buyer: '大海', provider: '南枝', status: 'DISPUTE', hours: 29, game: 'cube', offer: focus },
  {
    index: 19,
    source: 'EXTERNAL_CHANNEL',
    status: 'HALL_OPEN',
    hours: 0.1,
    game: 'star',
    offer: focus,
    outside: { orderNo: 'WX20260001', buyerRef: '奶茶不加冰' },
  },
  {
    index: 20,
    provider: '蔚蓝',
    source: 'EXTERNAL_CHANNEL',
    status: 'IN_SERVICE',
    hours: 1.5,
    game: 'star',
    offer: voice,
    outside: { orderNo: 'WX20260002', buyerRef: '晚风' },
  },
  {
    index: 21,
    source: 'EXTERNAL_CHANNEL',
    status: 'CANCELLED',
    hours: 7,
    game: 'snow',
    offer: duo,
    outside: { orderNo: 'WX20260003', buyerRef: '小鱼' },
  },
  {
    index: 22,
    buyer: '星辰',
    source: 'HOME_DISPATCH',
    status: 'PENDING_DISPATCH',
    hours: 0.25,
    game: 'star',
    offer: duo,
    note: '想找声音好听的',
  },
  {
    index: 23,
    buyer: '莫莫',
    provider: '南枝',
    status: 'COMPLETED',
    hours: 52,
    game: 'star',
    offer: voice,
    rating: 5,
  },
  { index: 24, buyer: '小北', provider: '南枝', status: 'CANCELLED', hours: 60, game: 'star', offer: duo },
];

/**
 * In hours, the unit of `hours`, so 168.
 */
const week = 7 * 24;

/** Nine weeks of past orders, which match the buyer's wallet records. */
export const pastScenes: Scene[] = Array.from({ length: 9 }, (_, index): Scene[] => {
  // Shared by the three orders of a week. `as const` keeps the status a literal; widened to
  // string, it would not fit OrderStatus. Weeks 2 and 6 get a rating of 4, the other seven get 5.
  const past = { buyer: '阿豪', status: 'COMPLETED' as const, rating: index % 4 === 2 ? 4 : 5 };
  // The age at which a week begins, counted back from 64 days. Week 0 begins 1536 hours ago, so
  // its orders are 1464, 1440 and 1380 hours old; week 8 begins 192 hours ago and ends with an
  // order 36 hours old. The list thus runs from oldest to newest.
  const begin = 64 * 24 - index * week;
  return [
    { ...past, index: 100 + index * 3, provider: '南枝', hours: begin - 72, game: 'star', offer: climb },
    {
      ...past,
      index: 101 + index * 3,
      provider: '阿野',
      source: 'CUSTOM_ORDER',
      hours: begin - 96,
      game: 'zero',
      offer: ['枪法小课', 65],
    },
    { ...past, index: 102 + index * 3, provider: '南枝', hours: begin - 156, game: 'cube', offer: duo },
  ];
}).flat();
