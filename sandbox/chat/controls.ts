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

/** How many of the next uploads break off in the middle. */
class UploadFaults {
  left = 0;

  take(): boolean {
    if (!this.left) return false;
    this.left -= 1;
    return true;
  }
}

export const uploadFaultsIn = worldPart(() => new UploadFaults());

/** Who does something, and where: with the person of the phone number `to`, or in a group. */
interface Place {
  phone: string;
  to?: string;
  groupNo?: string;
}

export const chatControls = {
  /** Somebody writes. `payload` makes it a card or a signal, a name from `world/` a picture and the like. */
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

  /** Somebody takes back the last thing he said there. */
  recallMessage(world: World, place: Place) {
    const { from, messages } = placeIn(world, place);
    const last = messages.findLast(({ sender, revoker }) => sender === from && !revoker);
    if (!last) throw new Error('Nothing to take back');
    recall(world, last, from);
  },

  /** Somebody reads all that stands there. */
  readMessages(world: World, place: Place) {
    const { from, messages } = placeIn(world, place);
    confirmReading(world, from, messages);
  },

  /** 70001 lets the signature run out, 6208 is what another device does. */
  endChatLogin(world: World, { phone, code = 70001 }: { phone: string; code?: number }) {
    gatewayIn(world).dismiss(accountWith(world, phone), code);
  },

  breakUploads(world: World, { times = 1 }: { times?: number } = {}) {
    uploadFaultsIn(world).left = times;
  },

  /** From now on the recording at this address can be turned into text. */
  teachSpeech(world: World, { url, text }: { url: string; text: string }) {
    speechIn(world).set(url, text);
  },
};

interface Said {
  text?: string;
  payload?: object;
  kind?: 'picture' | 'voice' | 'video' | 'file' | 'sticker';
  name?: string;
  /** The phone numbers of those who are mentioned. */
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
