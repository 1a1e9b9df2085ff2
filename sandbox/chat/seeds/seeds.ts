/*
 * Fills a world with its first chats. One `Scribe` writes them all: the showcase, the buyer's
 * private chats, a crowded inbox for a second account, the group chats and the order groups. Pins,
 * drafts and receive options are not part of the writing; they are set afterwards on the buyer's
 * inbox entries, so the chat concerned must be written first.
 */
import { atEveryone } from '../../../src/platform/chat_sdk/records';
import { type Account, accountsIn } from '../../accounts';
import { presentOrders } from '../../orders/seeds/orders';
import { progressCard } from '../../orders/steps/conversation';
import type { World } from '../../world';
import type { Sender } from '../calls';
import { tipContent, tipTypes } from '../groups/changes/news';
import { groupsIn } from '../groups/groups';
import { inboxesIn } from '../inboxes';
import { platformSenders } from '../posts';
import { contents } from './contents';
import { type Line, Scribe, talk } from './scribe';
import { seedShowcase } from './showcase';
import { longTalk, smallTalk, strangers } from './talks';

/**
 * In minutes, the unit in which `talk` and `longTalk` take ages.
 */
const day = 24 * 60;

/** The initial chats, most of them with the buyer. */
export function seedChats(world: World) {
  const scribe = new Scribe(world);
  const named = (name: string) => accountsIn(world).named(name);
  const buyer = named('阿豪');

  seedShowcase(world, scribe);
  // 10,000 lines half an hour apart span 299,970 minutes, so this chat begins about 211 days ago
  // and ends three days ago.
  scribe.between(buyer, named('可乐'), longTalk(buyer, named('可乐'), 10_000, 3 * day));
  // The square makes the gaps grow: the five chats end 40, 210, 720, 1,570 and 2,760 minutes ago,
  // in the order of the table.
  for (const [index, [name, lines, unread]] of smallTalk.entries()) {
    const friend = named(name);
    const said = lines.map(([who, text]): [Sender, string] => [who === '我' ? buyer : friend, text]);
    scribe.between(buyer, friend, talk(40 + index * index * 170, said), unread);
  }
  for (const [index, fan] of accountsIn(world).crowd.slice(40, 64).entries()) {
    const hello = strangers[index % strangers.length]!;
    scribe.between(buyer, fan, talk((4 + index) * day, [[fan, hello]]), index < 2 ? 1 : 0);
  }
  // One account has more chats than fit on a page.
  const provider = named('南枝');
  // These are 140 chats, the newest 300 minutes old and the oldest 42,000, about 29 days. The
  // texts repeat after five, and the first three chats are unread.
  for (const [index, fan] of accountsIn(world).crowd.slice(200, 340).entries()) {
    const hello = strangers[index % strangers.length]!;
    scribe.between(provider, fan, talk((1 + index) * 300, [[fan, hello]]), index < 3 ? 1 : 0);
  }
  // The `!` relies on the small talk with this friend having been written above; without an entry
  // `Object.assign` would throw.
  Object.assign(
    inboxesIn(world)
      .of(buyer)
      .get(`c2c_${named('小满').imUserId}`)!,
    { isPinned: true },
  );
  Object.assign(
    inboxesIn(world)
      .of(buyer)
      .get(`c2c_${named('橙子').imUserId}`)!,
    { draft: '明天下班早的话，' },
  );
  seedGroupTalk(world, scribe, buyer);
  seedOrderTalk(world, scribe);
}

/** Posts the card of each order in its group. */
function seedOrderTalk(world: World, scribe: Scribe) {
  for (const order of presentOrders(world)) {
    const { group, provider, createdAt } = order;
    if (!group || !provider) continue;
    const content = progressCard(world, order, { action: 'GROUP_CREATED', title: '大神已接单' });
    // The card appears eight minutes after the order was created and the greeting three minutes
    // later: for an order 60 minutes old, they are 52 and 49 minutes old.
    const minutes = (world.now() - createdAt) / 60_000 - 8;
    const hello: Line = {
      from: provider,
      content: contents.text('我在，准备好了叫我'),
      minutes: minutes - 3,
    };
    // Oldest first, since `append` never lets a time fall below the one before it.
    const lines = [{ from: platformSenders.admin, content, minutes }, hello];
    scribe.inGroup(group.groupId, group.members(), lines, provider);
  }
}

function seedGroupTalk(world: World, scribe: Scribe, buyer: Account) {
  const named = (name: string) => accountsIn(world).named(name);
  const say = (groupNo: string, lines: Line[], unread: number) => {
    const group = groupsIn(world).withNumber(groupNo)!;
    scribe.inGroup(group.groupId, group.members(), lines, buyer, unread);
    return inboxesIn(world).of(buyer).get(`group_${group.groupId}`)!;
  };
  const { admin } = platformSenders;
  const ownGroup = groupsIn(world).withNumber('10086')!;
  const invited = { operator: buyer, members: [named('橙子')] };
  // The two unread lines are the sticker and the mention, so the buyer's conversation starts with
  // an unread mention.
  say(
    '10086',
    talk(12, [
      [admin, contents.card('px_group_notice', { text: '群公告已发布', event: 'notice' })],
      [admin, tipContent(ownGroup, tipTypes.invited, invited)],
      [named('南枝'), '周六的车还有人吗'],
      [buyer, '我在，还差一个辅助'],
      [named('可乐'), '辅助我可以，就是有点久没玩了'],
      [named('阿野'), contents.picture(world, 'star-lobby')],
      [named('小满'), contents.sticker(world, 'duck/go')],
      [named('橙子'), '@阿豪 八点准时？', { atUserIds: [buyer.imUserId] }],
    ]),
    2,
  );
  const large = say(
    '66888',
    talk(95, [
      [accountsIn(world).crowd[3]!, '今晚有直播吗'],
      [named('南枝'), '九点开，先打两把热身'],
      [accountsIn(world).crowd[17]!, '蹲一个'],
      [named('南枝'), '@所有人 今晚九点不见不散', { atUserIds: [atEveryone] }],
    ]),
    1,
  );
  large.receiveOption = 2;
  say(
    '20260',
    talk(2 * day, [
      [named('老周'), '昨天那局的录像我剪好了'],
      [named('墨白'), contents.file(world, 'review')],
    ]),
    0,
  );
  say('31415', talk(3 * day, [[named('林小夏'), contents.picture(world, 'snow-map')]]), 0);
}
