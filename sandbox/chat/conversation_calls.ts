import type { ChatTarget } from '../../src/platform/chat_sdk/records';
import { accountsIn } from '../accounts';
import { refuse } from '../routes';
import type { ChatCall, ChatCalls } from './calls';
import { gatewayIn } from './gateway';
import { type Entry, entryOf, inboxesIn, lastTimeOf, refreshLast } from './inboxes';
import { totalUnread } from './posts';
import { threadsIn } from './threads';
import { conversationFor } from './views';

/** Few enough for a slow line: a conversation has about 1 kB. */
const pageSize = 30;

export const conversationReads: ChatCalls = {
  conversations({ world, me, text }) {
    const listed = [...inboxesIn(world).of(me).values()].filter(({ isListed }) => isListed).sort(byOrder);
    // The cursor is a sort key, not an offset, so that a conversation that moves up does not shift the pages.
    const next = text('nextSeq');
    const start = next && next !== '0' ? listed.findIndex((entry) => orderOf(entry) < next) : 0;
    const page = start < 0 ? [] : listed.slice(start, start + pageSize);
    const finished = start < 0 || start + pageSize >= listed.length;
    return {
      list: page.map((entry) => conversationFor(world, entry)),
      nextSeq: finished ? '' : orderOf(page.at(-1)!),
      finished,
    };
  },

  conversation({ world, me, text }) {
    const entry = inboxesIn(world).of(me).get(text('id'));
    return entry && conversationFor(world, entry);
  },

  totalUnread: ({ world, me }) => inboxesIn(world).unreadOf(me),
};

export const conversationChanges: ChatCalls = {
  markRead(call) {
    const entry = inboxesIn(call.world).of(call.me).get(call.text('id'));
    if (entry && readUntil(entry, call.int('seen'))) sendChange(call, entry);
  },

  setDraft: (call) => change(call, call.text('id'), { draft: call.text('text') }),

  pin: (call) => change(call, call.text('id'), { isPinned: call.flag('on') }),

  setReceiveOption(call) {
    const receiveOption = call.int('option') as Entry['receiveOption'];
    const ids = call.text('groupId')
      ? [`group_${call.text('groupId')}`]
      : call.texts('userIds').map((id) => `c2c_${id}`);
    for (const id of ids) change(call, id, { receiveOption });
  },

  clearHistory(call) {
    const entry = inboxesIn(call.world).of(call.me).get(call.text('id'));
    if (!entry) return;
    readUntil(entry, call.int('seen'));
    const [unseen] = entry.unread.keys();
    entry.emptiedAt = lastTimeOf(entry);
    entry.clearedTo = unseen ? unseen.seq - 1 : entry.thread.messages.length;
    refreshLast(entry);
    sendChange(call, entry);
  },

  /** A conversation with a message that the app had not received yet is listed again at once. */
  deleteConversations({ world, me, texts, int }) {
    const ids = texts('ids');
    const entries = ids.flatMap((id) => inboxesIn(world).of(me).get(id) ?? []);
    for (const entry of entries) {
      readUntil(entry, int('seen'));
      Object.assign(entry, { isListed: entry.unread.size > 0, isPinned: false, draft: '' });
    }
    const back = entries.filter(({ isListed }) => isListed).map((entry) => conversationFor(world, entry));
    gatewayIn(world).tell(me, ['deleted', ids], ['added', back], totalUnread(world, me));
    return ids.map((id) => ({ id, code: 0, desc: '' }));
  },
};

/** Sorts as text: pinned ones first, then the newest. */
const orderOf = (entry: Entry) =>
  `${entry.isPinned ? 1 : 0}.${String(lastTimeOf(entry)).padStart(11, '0')}.${entry.id}`;

const byOrder = (one: Entry, other: Entry) => (orderOf(one) < orderOf(other) ? 1 : -1);

/** Marks the messages up to the event `seen` as read. Returns whether there were any. */
function readUntil({ unread }: Entry, seen: number): boolean {
  const read = [...unread].filter(([, event]) => event <= seen);
  for (const [message] of read) unread.delete(message);
  return read.length > 0;
}

type Owner = Pick<ChatCall, 'world' | 'me'>;

function sendChange({ world, me }: Owner, entry: Entry) {
  gatewayIn(world).tell(me, ['changed', [conversationFor(world, entry)]], totalUnread(world, me));
}

function change(owner: Owner, id: string, changes: Partial<Entry>) {
  const entry = openEntry(owner, id);
  Object.assign(entry, changes);
  if (entry.isListed) sendChange(owner, entry);
}

/** Applies a mute that the backend was told of, if the chat service does not have it yet. */
export function muteConversation(owner: Owner, id: string, isMuted: boolean) {
  const { receiveOption } = openEntry(owner, id);
  if (receiveOption > 0 !== isMuted) change(owner, id, { receiveOption: isMuted ? 2 : 0 });
}

/** A chat can have a draft or be muted before it has a message. */
function openEntry({ world, me }: Owner, id: string): Entry {
  const target: ChatTarget = id.startsWith('group_') ? { groupId: id.slice(6) } : { userId: id.slice(4) };
  const entry = entryOf(world, me, target);
  if (entry) return entry;
  const peer = accountsIn(world).withImUserId(target.userId ?? '') ?? refuse('会话不存在', 7011);
  return inboxesIn(world).open(me, threadsIn(world).between(me.imUserId, peer.imUserId), peer);
}
