/*
 * Writes four chats through the given `Scribe`. The one between buyer and provider has to come
 * first, because its stored messages are reused as the excerpt of a merged record in the second.
 * In each call of `between`, the account passed first is the one for whom the last lines can stay
 * unread.
 */
import { accountsIn } from '../../accounts';
import type { World } from '../../world';
import { cards } from './cards';
import { contents } from './contents';
import { type Scribe, seedMessageId, talk } from './scribe';

/** The buyer's chats with friends, which contain one message of every kind. */
export function seedShowcase(world: World, scribe: Scribe) {
  const named = (name: string) => accountsIn(world).named(name);
  const [buyer, provider, coach, service] = [named('阿豪'), named('南枝'), named('阿野'), named('思语')];
  const question = '你好，今晚几点上线？';
  // The quoted message isn't stored yet, so its id is computed. It matches only while the question
  // is the first line of the thread and the accounts come in the same order as in `between`.
  const reply = {
    version: 1,
    messageId: seedMessageId(buyer, provider, 1),
    senderName: buyer.nickname,
    preview: question,
  };
  // The 22 lines are two minutes apart, from 49 to 7 minutes ago.
  const { thread } = scribe.between(
    buyer,
    provider,
    talk(7, [
      [buyer, question],
      [provider, '八点以后都在', { cloudCustomData: JSON.stringify({ kelvaroReply: reply }) }],
      [buyer, '打排位，最近一直卡在晋级赛'],
      [provider, contents.picture(world, 'star-victory')],
      [provider, contents.voice(world, 'medium')],
      [buyer, contents.voice(world, 'short')],
      [provider, cards.quote(world)],
      [buyer, contents.sticker(world, 'duck/ok')],
      [provider, cards.progress(world, buyer, provider)],
      [provider, contents.video(world, 'balcony')],
      [provider, contents.picture(world, 'match-history')],
      [buyer, contents.file(world, 'review')],
      [provider, contents.file(world, 'settings')],
      [buyer, contents.picture(world, 'sea-panorama')],
      [provider, cards.moment(world, '南枝')],
      [buyer, cards.provider(world, '阿野', buyer)],
      [provider, contents.place('星河路 18 号网咖\n三楼')],
      [buyer, contents.gift(world, 'rose', buyer, provider)],
      [provider, contents.sticker(world, 'pad/win')],
      [buyer, 'good game'],
      [provider, '发错了', { revoker: provider }],
      [provider, '昨天那局你走位进步很大，今晚继续？'],
    ]),
    1,
  );
  // These are the stored messages themselves, not copies. The abstracts of the record are written
  // separately and cover just the first two.
  const excerpt = thread.messages.slice(0, 4);
  const record = contents.merged('阿豪和南枝的聊天记录', [`阿豪：${question}`, '南枝：八点以后都在']);
  scribe.between(named('林小夏'), buyer, talk(5000, [[buyer, record, { excerpt }]]));
  scribe.between(
    provider,
    coach,
    talk(180, [
      [coach, '这单我一个人带不完，分你一半？'],
      [coach, cards.split(world)],
    ]),
    1,
  );
  scribe.between(
    buyer,
    service,
    talk(30, [
      [service, '你好，我是你的订单客服，想玩什么游戏、什么时候开始，直接告诉我就好。'],
      [buyer, '想找一个声音好听的辅助'],
      [service, '收到，这就帮你看看谁在线'],
    ]),
    1,
  );
}
