/*
 * Builds 28 saved messages without storing them; that is left to the caller. Short descriptions of
 * texts, pictures, films and files are listed first, then each gets a sender, an id and a time
 * from its position. The senders' accounts must exist in the world before this runs.
 */
import { type Account, accountsIn } from '../accounts';
import { contents } from '../chat/seeds/contents';
import { seedId } from '../seed_ids';
import { timeText, type World } from '../world';
import type { SavedMessage } from './saved_messages';

const HOUR = 3_600_000;

const words = [
  '周六晚上八点，老地方，带上你的麦。',
  '这套出装先别急着换，等版本更新再看。[e:smile]',
  '复盘要点：先看地图再交技能；兵线不好就别开团；队友说话的时候先听完。下次我把录像一起发你，你先按这三条打两天试试，打完告诉我哪一条最难。',
  '房间号 58213，密码是你生日。',
  '谢谢你今天陪我，真的很开心。',
];

const tips = [
  '这张图先打左路，右路留给后期。',
  '开局三分钟不要单独去河道。',
  '落地先找背包，再找枪。',
  '残局先数对面还剩几个技能。',
  '灵敏度调到 42，打两天就习惯了。',
  '输两局就休息，第三局多半也是输。',
  '弯道前先松油门，出弯再加速。',
  '别追残血，先推塔。',
  '队友倒了先看周围，再去扶。',
  '残棋先动王，再动兵。',
  '雾天出海，渔获会多一倍。',
  '新赛季第一周先别急着冲分。',
  '耳机开立体声，脚步更清楚。',
  '每周三更新商店，记得去换材料。',
  '团战先保后排，别管人头。',
  '副本第三关可以从左边绕过去。',
];

/**
 * `elemType` is required, while the other fields are optional and get a default or a generated
 * value at the end.
 */
type Content = Partial<SavedMessage> & Pick<SavedMessage, 'elemType'>;

const written = (textContent: string): Content => ({ elemType: 1, textContent });

/** The buyer's saved messages: enough for two pages, some with failed copies. */
export function seedSavedMessages(world: World): SavedMessage[] {
  const picture = (name: string): Content => {
    const url = world.picture(`pictures/${name}.webp`);
    return { elemType: 3, originMediaUrl: url, mediaUrl: url, coverUrl: url };
  };
  const film = (name: string, duration: number): Content => {
    const mediaUrl = world.picture(`videos/${name}.mp4`);
    const coverUrl = world.picture(`videos/${name}.webp`);
    return { elemType: 5, duration, originMediaUrl: mediaUrl, mediaUrl, coverUrl };
  };
  const file = (name: string, fileName: string): Content => {
    // The size and URL come from the chat's own file content, so a saved file matches the one in a
    // chat message.
    const { elem } = contents.file(world, name) as { elem: { url: string; size: number } };
    return { elemType: 6, fileName, fileSize: elem.size, originMediaUrl: elem.url, mediaUrl: elem.url };
  };
  const gone = world.picture('pictures/long-gone.webp');
  // The copies cover three states: done by default, still running for one picture and failed for
  // one file. The latter two have an empty `mediaUrl`, as there is no copy to show.
  const kept: Content[] = [
    ...words.map(written),
    picture('star-victory'),
    picture('rain-cafe'),
    { ...picture('milk-tea'), mediaUrl: '', coverUrl: '', transferStatus: '0' },
    { elemType: 3, originMediaUrl: gone, mediaUrl: gone },
    film('sea', 6),
    file('review', '赛季复盘.pdf'),
    { ...file('settings', '键位设置.zip'), mediaUrl: '', transferStatus: '2' },
    ...tips.map(written),
  ];
  const senders = ['南枝', '可乐', '慧姐'].map((name) => accountsIn(world).named(name)!);
  return kept.map((content, index) => {
    const sender: Account = senders[index % senders.length]!;
    // Each message is five hours older than the one before, from 5 hours for the first to 140 for
    // the last, so the list is already newest first.
    const time = world.now() - (index + 1) * 5 * HOUR;
    // The order of the fields decides who wins. Content may replace the three defaults above it,
    // such as `transferStatus`, but not the id, sender or times below it.
    return {
      mediaUrl: '',
      coverUrl: '',
      transferStatus: '1',
      ...content,
      id: seedId('savedMessage', index),
      msgKey: `kept-${index}`,
      conversationId: `c2c_${sender.imUserId}`,
      fromName: sender.nickname,
      fromAvatar: sender.avatar,
      msgTime: Math.floor(time / 1000),
      createTime: timeText(time),
    };
  });
}
