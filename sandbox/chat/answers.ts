import type { ChatAnswer } from '../../src/platform/chat_sdk/records';
import type { Account } from '../accounts';
import { faultsIn } from '../faults';
import { Refusal, textFrom } from '../routes';
import { type World, worldPart } from '../world';
import type { ChatCall } from './calls';
import { chatChanges, chatReads } from './features';

export interface SentCall {
  id: string;
  call: string;
  args: Record<string, unknown>;
}

const memory = 1000;
const reads = new Map(Object.entries(chatReads));
const changes = new Map(Object.entries(chatChanges));

/** Recent answers by account and call id. */
const answersIn = worldPart(() => new Map<Account, Map<string, ChatAnswer<unknown>>>());

/** Answers a call. A repeated change returns its first answer and is not made twice. */
export function answer(world: World, me: Account, sent: SentCall): ChatAnswer<unknown> {
  const refusal = faultsIn(world).takeRefusal(`/chat/${sent.call}`);
  if (refusal) return { code: refusal.code, desc: refusal.msg };
  const call = openCall(world, me, sent);
  const read = reads.get(sent.call);
  if (read) return run(read, call);
  const given = answersIn(world).get(me) ?? new Map<string, ChatAnswer<unknown>>();
  answersIn(world).set(me, given);
  const known = given.get(sent.id);
  if (known) return known;
  const change = changes.get(sent.call);
  const fresh = change ? run(change, call) : { code: 7013, desc: `No call "${sent.call}"` };
  given.set(sent.id, fresh);
  if (given.size > memory) given.delete(given.keys().next().value!);
  return fresh;
}

function run(handle: (call: ChatCall) => unknown, call: ChatCall): ChatAnswer<unknown> {
  try {
    return { code: 0, desc: '', data: handle(call) };
  } catch (error) {
    if (error instanceof Refusal) return { code: error.code, desc: error.message };
    console.error(error);
    return { code: 20005, desc: String(error) };
  }
}

const openCall = (world: World, me: Account, { id, args }: SentCall): ChatCall => ({
  world,
  me,
  id,
  sent: args,
  text: (name) => textFrom(args[name]),
  texts: (name) => (Array.isArray(args[name]) ? args[name].map(textFrom) : []),
  int: (name, fallback = 0) => (Number.isInteger(args[name]) ? (args[name] as number) : fallback),
  flag: (name) => args[name] === true,
});
