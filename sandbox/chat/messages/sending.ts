import { objectIn } from '../../../src/chat_service/messages/json_values';
import type { ChatElem } from '../../../src/platform/chat_sdk/records';
import { type Account, accountsIn, isStaff } from '../../accounts';
import { isOwnFile } from '../../files';
import { relationsIn } from '../../follows/relations';
import { returnGift, unsentGiftsIn } from '../../gifts/unsent_gifts';
import { refuse, textFrom } from '../../routes';
import { offlineReplyFor } from '../../staff/reception';
import type { World } from '../../world';
import { youthModeIn } from '../../youth_mode/youth_mode';
import type { ChatCall, ChatCalls } from '../calls';
import { gatewayIn } from '../gateway';
import { groupsIn } from '../groups/groups';
import { refreshLast } from '../inboxes';
import { platformSenders, post, recall, totalUnread } from '../posts';
import { contents } from '../seeds/contents';
import { type StoredMessage, threadsIn } from '../threads';
import { conversationFor, messageFor } from '../views';
import { seenBy } from './history';

const recallSeconds = 120;
/** Types that only the chat service may send: tips and reports in groups. */
const ownTypes = [9, 11];

export const sendingReads: ChatCalls = {
  /** Listed among the reads, because it recognises repeated messages itself, for longer than answers are cached. */
  send(call) {
    const { world, me, id } = call;
    // Checked first, because a message that was accepted must not be refused when it is repeated.
    const known = threadsIn(world).find(id);
    if (known && known.sender.imUserId !== me.imUserId) refuse('消息状态冲突', 20027);
    return view(call, known ?? take(call));
  },
};

export const sendingChanges: ChatCalls = {
  revoke({ world, me, text }) {
    const [found] = seenBy(world, me, [text('msgId')]);
    const { message } = found ?? refuse('消息不存在', 10030);
    if (message.revoker) return;
    if (message.sender.imUserId !== me.imUserId) refuse('你没有执行该操作的权限', 10007);
    const age = world.now() / 1000 - message.serverTime;
    if (age > recallSeconds) refuse('已超过撤回时间限制', message.thread.groupId ? 10031 : 20016);
    recall(world, message, me);
  },

  deleteMessages({ world, me, texts }) {
    for (const { entry, message } of seenBy(world, me, texts('ids'))) {
      entry.deleted.add(message);
      entry.unread.delete(message);
      if (entry.last === message) refreshLast(entry);
      gatewayIn(world).tell(me, ['changed', [conversationFor(world, entry)]], totalUnread(world, me));
    }
  },
};

function take(call: ChatCall): StoredMessage {
  const { world, me, text, flag, texts } = call;
  if (ownTypes.includes(call.int('elemType'))) refuse('请求参数异常', 6017);
  const target = { userId: text('userId'), groupId: text('groupId') };
  const card = objectIn(objectIn(objectIn(call.sent.elem)?.data)?.data) ?? {};
  const giftNo = textFrom(card.giftNo);
  checkGift(world, me, giftNo, () => checkMayWrite(world, me, target));
  checkPictures(world, card);
  const message = post(world, {
    ...target,
    from: me,
    msgId: call.id,
    content: { elemType: call.int('elemType'), elem: withOwnFiles(world, call.sent.elem) } as ChatElem,
    atUserIds: texts('atUserIds'),
    clientTime: call.int('clientTime'),
    cloudCustomData: text('cloudCustomData'),
    needReadReceipt: flag('needReadReceipt'),
    onlineOnly: flag('onlineOnly'),
    excludedFromLast: flag('excludedFromLast'),
    excludedFromUnread: flag('excludedFromUnread'),
  });
  if (unsentGiftsIn(world).get(giftNo)?.giver === me) unsentGiftsIn(world).delete(giftNo);
  if (!flag('onlineOnly')) replyWhileAway(world, me, target.userId);
  return message;
}

/** Posts the automatic reply of staff who are away. */
function replyWhileAway(world: World, me: Account, userId: string) {
  const staff = accountsIn(world).withImUserId(userId);
  const reply = staff && offlineReplyFor(world, staff, me);
  if (reply) post(world, { from: staff, userId: me.imUserId, content: contents.text(reply) });
}

/**
 * Removes local paths and foreign addresses. A file on a foreign server would tell its owner who opens it, when and
 * from where.
 */
const withOwnFiles = (world: World, elem: unknown) =>
  JSON.parse(
    JSON.stringify(elem, (key, value) =>
      /path$/i.test(key) || (/url$/i.test(key) && !isOwnFile(world, textFrom(value))) ? '' : value,
    ),
  );

/** The same for pictures on cards. */
function checkPictures(world: World, card: Record<string, unknown>) {
  for (const [name, value] of Object.entries(card)) {
    const isOwn = !value || /^\d+$/.test(textFrom(value)) || isOwnFile(world, textFrom(value));
    if (/(url|avatar|ossid)$/i.test(name) && !isOwn) refuse('请求参数异常', 6017);
  }
}

/** If the receiver cannot get a gift, it is refunded and cannot be sent again. */
function checkGift(world: World, me: Account, giftNo: string, checkMessage: () => void) {
  const returned = () => refuse('对方现在收不到礼物，金豆已退回', 120006);
  if (unsentGiftsIn(world).get(giftNo)?.isReturned) returned();
  try {
    checkMessage();
  } catch (error) {
    if (returnGift(world, me, giftNo)) returned();
    throw error;
  }
}

function view({ world, me }: ChatCall, message: StoredMessage) {
  const entry = [...message.thread.entries].find(({ owner }) => owner === me);
  return messageFor(world, entry!, message);
}

/** Refuses if the person may not write in this chat. */
export function checkMayWrite(
  world: World,
  me: Account,
  { userId, groupId }: Record<'userId' | 'groupId', string>,
) {
  if (groupId) checkGroup(world, me, groupId);
  else checkPerson(world, me, userId);
}

function checkGroup(world: World, me: Account, groupId: string) {
  const room = groupsIn(world).find(groupId);
  if (!room?.has(me)) refuse('群聊不存在或已解散', 10010);
  if (room.isMuted(me)) refuse('你已被禁言，暂不可发言', 10017);
}

function checkPerson(world: World, me: Account, userId: string) {
  if (Object.values(platformSenders).some(({ imUserId }) => imUserId === userId)) return;
  const other = accountsIn(world).withImUserId(userId) ?? refuse('对方账号无效或不存在', 20003);
  if (relationsIn(world).hasBlocked(other, me)) refuse('对方已将你拉黑', 20007);
  if (other === me || isStaff(me) || isStaff(other) || relationsIn(world).areMutual(me, other)) return;
  const isYouth = [me, other].some((account) => youthModeIn(world).guardOf(account).enabled);
  if (isYouth) refuse('青少年模式下只能与互相关注的好友私聊', 120005);
  const { messages } = threadsIn(world).between(me.imUserId, userId);
  const hasAnswered = messages.some(({ sender }) => sender.imUserId === userId);
  if (messages.length > 0 && !hasAnswered) refuse('未互关用户仅可发送一条消息', 120002);
}
