import { worldPart } from '../world';

/** How order customer service receives buyers. */
export const receptionIn = worldPart(() => ({
  version: 1,
  workStatus: 'ONLINE',
  maxActiveTasks: 8,
  orderWelcomeMode: 'PLATFORM',
  orderWelcomeMessage: '',
  platformWelcomeMessage: '你好，我是你的订单客服，想玩什么游戏、什么时候开始，直接告诉我就好。',
  offlineReplyMode: 'PLATFORM',
  offlineReplyMessage: '',
  platformOfflineReply: '客服暂时不在，留言后会尽快回复你。',
}));

type Reception = ReturnType<typeof receptionIn>;

/** What buyers read when customer service receives them. */
export const welcomeOf = ({ orderWelcomeMessage, platformWelcomeMessage }: Reception) =>
  orderWelcomeMessage || platformWelcomeMessage;

/** What they read when nobody is there. */
export const offlineReplyOf = ({ offlineReplyMessage, platformOfflineReply }: Reception) =>
  offlineReplyMessage || platformOfflineReply;
