/*
 * Manages how the two staff desks, `order` and `hr`, greet people and answer while they are away.
 * Both share the same routes, built by `receptionRoutes`, and each has its own `Reception` in the
 * world. Every change passes a version check, so devices cannot silently overwrite each other.
 * `offlineReplyFor` reads the same state and records who has been answered.
 */
import { type Account, demoPhones } from '../accounts';
import { type Call, type Routes, refuse } from '../routes';
import { type World, worldPart } from '../world';

/**
 * `own` may be filled while `mode` is `PLATFORM`; it is then kept but not sent.
 */
interface SentText {
  mode: 'PLATFORM' | 'PERSONAL';
  own: string;
  platform: string;
}

const workStatuses = ['AVAILABLE', 'BUSY', 'OFFLINE'];
const day = 86_400_000;

/** The reception settings of a staff member. */
class Reception {
  /**
   * Rises by one with every saved change. A client has to send the version it last saw.
   */
  version = 1;
  workStatus = 'AVAILABLE';
  readonly welcome: SentText;
  readonly offlineReply: SentText;
  /** When each person last got the offline reply. Cleared whenever the work status changes. */
  readonly toldAt = new Map<Account, number>();

  constructor(welcome: string, offlineReply: string) {
    this.welcome = { mode: 'PLATFORM', own: '', platform: welcome };
    this.offlineReply = { mode: 'PLATFORM', own: '', platform: offlineReply };
  }
}

export const receptionsIn = worldPart(() => ({
  order: new Reception(
    '你好，我是你的订单客服，想玩什么游戏、什么时候开始，直接告诉我就好。',
    '客服暂时不在，留言后会尽快回复你。',
  ),
  hr: new Reception(
    '你好，我是你的入驻顾问，接下来由我陪你完成入驻。',
    '入驻顾问暂时不在，请留言，上线后尽快回复你。',
  ),
}));

type Desk = keyof ReturnType<typeof receptionsIn>;

/**
 * Falls back to the platform's text if the personal one is empty.
 */
export const textOf = ({ mode, own, platform }: SentText) => (mode === 'PERSONAL' && own ? own : platform);

/** The settings as sent to the app. The desks use different field names for the welcome text. */
export const receptionView = (
  { version, workStatus, welcome, offlineReply }: Reception,
  welcomeName: 'orderWelcome' | 'onboardingWelcome',
) => ({
  version,
  workStatus,
  [`${welcomeName}Mode`]: welcome.mode,
  [`${welcomeName}Message`]: welcome.own,
  platformWelcomeMessage: welcome.platform,
  effectiveWelcomeMessage: textOf(welcome),
  offlineReplyMode: offlineReply.mode,
  offlineReplyMessage: offlineReply.own,
  platformOfflineReply: offlineReply.platform,
  effectiveOfflineReply: textOf(offlineReply),
});

/** The routes for the settings of a desk. `profileOf` checks the access and makes the answer. */
export function receptionRoutes(desk: Desk, profileOf: (call: Call) => object): Routes {
  const change = (apply: (reception: Reception, call: Call) => void) => (call: Call) => {
    // Called for its access check, before anything is read or changed. The second call below
    // builds the answer from the new state.
    profileOf(call);
    const reception = receptionsIn(call.world)[desk];
    // If two devices both hold version 3, the first change makes it 4 and the second, still
    // sending 3, is refused with 409.
    if (call.int('version') !== reception.version) refuse('接待设置已在其他设备更新，请重试', 409);
    apply(reception, call);
    // Not reached when `apply` refuses the input, so a failed change leaves the version as it was.
    reception.version += 1;
    return profileOf(call);
  };
  const changeText = (name: 'welcome' | 'offlineReply') =>
    change((reception, { text }) => {
      const [mode, own] = [text('mode'), text('message').trim()];
      if (mode !== 'PLATFORM' && mode !== 'PERSONAL') refuse('请选择平台内容或个人内容');
      if (mode === 'PERSONAL' && !own) refuse('个人内容不能为空');
      // Counts characters as a reader sees them: a family emoji counts as 1, though its `length`
      // is 8.
      if ([...new Intl.Segmenter('zh').segment(own)].length > 500) refuse('最多 500 字');
      // Stores the message in either mode, so choosing `PLATFORM` with an empty message erases the
      // personal text.
      Object.assign(reception[name], { mode, own });
    });
  return {
    [`PUT /app/staff/${desk}/work-status`]: change((reception, { text }) => {
      const workStatus = text('workStatus');
      if (!workStatuses.includes(workStatus)) refuse('接待状态不存在');
      // Compared before the assignment below, which would hide the difference. Sending the same
      // status again keeps the times, so nobody gets a second reply early.
      if (workStatus !== reception.workStatus) reception.toldAt.clear();
      reception.workStatus = workStatus;
    }),
    [`PUT /app/staff/${desk}/welcome-message`]: changeText('welcome'),
    [`PUT /app/staff/${desk}/offline-reply`]: changeText('offlineReply'),
  };
}

/** The offline reply for a writer, at most once a day. */
export function offlineReplyFor(world: World, staff: Account, writer: Account): string | undefined {
  // Staff are matched to a desk by phone number. For others `desk` is undefined and no reply is
  // sent.
  const desks: Record<string, Desk> = { [demoPhones.orderService]: 'order', [demoPhones.hr]: 'hr' };
  const desk = desks[staff.phone];
  const reception = desk && receptionsIn(world)[desk];
  if (reception?.workStatus !== 'OFFLINE') return undefined;
  // For a new writer the difference below becomes `Infinity`, so the first message gets a reply.
  const toldAt = reception.toldAt.get(writer) ?? Number.NEGATIVE_INFINITY;
  // At exactly 86,400,000 ms the reply is due again.
  if (world.now() - toldAt < day) return undefined;
  reception.toldAt.set(writer, world.now());
  return textOf(reception.offlineReply);
}
