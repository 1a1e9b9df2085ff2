import type { ChatTarget } from '../../src/platform/chat_sdk/records';
import type { Account } from '../accounts';
import { accountWith } from '../control';
import { type World, worldPart } from '../world';
import { gatewayIn } from './gateway';
import { groupsIn } from './groups/groups';
import { inboxesIn } from './inboxes';
import { speechIn } from './messages/languages';
import { confirmReading } from './messages/receipts';
import { customContent, post, recall } from './posts';
import { contents } from './seeds/contents';
import type { StoredMessage } from './threads';

/** Interrupts the next uploads. */
class UploadFaults {
  left = 0;

  take(): boolean {
    if (!this.left) return false;
    this.left -= 1;
    return true;
  }
}

export const uploadFaultsIn = worldPart(() => new UploadFaults());

/** The acting person, and the chat with the phone number `to` or a group. */
interface Place {
  phone: string;
  to?: string;
  groupNo?: string;
}

export const chatControls = {
  /** Sends a message: a text, a card or signal (`payload`), or a file of `world/` (`kind` and `name`). */
  writeMessage(world: World, { text = '你好', ...said }: Place & Said) {
    const { from, target } = placeIn(world, said);
    const content = said.payload
      ? customContent(said.payload)
      : said.kind
        ? contents[said.kind](world, said.name ?? '')
        : contents.text(text);
    const atUserIds = (said.at ?? []).map((phone) => accountWith(world, phone).imUserId);
    const { onlineOnly = false } = said;
    return post(world, { ...target, from, content, atUserIds, onlineOnly, needReadReceipt: true }).msgId;
  },

  /** Recalls the last message of the person in this chat. */
  recallMessage(world: World, place: Place) {
    const { from, messages } = placeIn(world, place);
    const last = messages.findLast(({ sender, revoker }) => sender === from && !revoker);
    if (!last) throw new Error('Nothing to take back');
    recall(world, last, from);
  },

  /** Marks the whole chat as read by the person. */
  readMessages(world: World, place: Place) {
    const { from, messages } = placeIn(world, place);
    confirmReading(world, from, messages);
  },

  /** 70001: the signature has expired. 6208: another device has signed in. */
  endChatLogin(world: World, { phone, code = 70001 }: { phone: string; code?: number }) {
    gatewayIn(world).dismiss(accountWith(world, phone), code);
  },

  breakUploads(world: World, { times = 1 }: { times?: number } = {}) {
    uploadFaultsIn(world).left = times;
  },

  /** Sets the transcript of the recording at this address. */
  teachSpeech(world: World, { url, text }: { url: string; text: string }) {
    speechIn(world).set(url, text);
  },
};

interface Said {
  text?: string;
  payload?: object;
  kind?: 'picture' | 'voice' | 'video' | 'file' | 'sticker';
  name?: string;
  /** The phone numbers of mentioned people. */
  at?: string[];
  onlineOnly?: boolean;
}

function placeIn(
  world: World,
  { phone, to, groupNo }: Place,
): { from: Account; target: ChatTarget; messages: StoredMessage[] } {
  const from = accountWith(world, phone);
  const groupId = groupNo && groupsIn(world).withNumber(groupNo)?.groupId;
  if (!groupId && !to) throw new Error('Say with whom: "to" or "groupNo"');
  const target = groupId ? { groupId } : { userId: accountWith(world, to!).imUserId };
  const id = groupId ? `group_${groupId}` : `c2c_${target.userId}`;
  return { from, target, messages: inboxesIn(world).of(from).get(id)?.thread.messages ?? [] };
}
