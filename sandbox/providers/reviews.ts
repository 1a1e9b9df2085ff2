import { type Account, accountsIn, isStaff } from '../accounts';
import type { World } from '../world';

export interface Review {
  reviewerName: string;
  reviewerAvatarUrl: string;
  rating: number;
  content: string;
  /** In milliseconds. */
  reviewTime: number;
}

const praises = [
  '讲得特别清楚，跟着打就赢了，下次还点。',
  '声音很舒服，输了也不急，聊得很开心。',
  '准时上线，三局打满，中间掉线还补了一局。',
  '教得很细，回去自己打也稳多了。',
  '第一次点陪玩有点紧张，结果全程没冷场。',
  '会夸人，打得不好也能找到优点哈哈哈',
  '复盘给了三条建议，条条都在点上。',
  '朋友推荐来的，果然靠谱。',
  '凌晨一点还在线，救了我的一晚上。',
  '话不多但意识很好，跟着学到了不少。',
  '',
];
const grumbles = [
  '打得不错，就是开始晚了十分钟。',
  '中间有点卡，后来换了网络好多了。',
  '整体可以，希望多讲讲思路。',
];

/** Makes reviews with an average near `stars`, newest first. */
export function reviewsFor(world: World, provider: Account, count: number, stars: number): Review[] {
  const buyers = accountsIn(world)
    .all()
    .filter((account) => account.avatar && !account.official && !isStaff(account) && account !== provider);
  const offset = Number(provider.phone.slice(-2));
  const everyNth = Math.max(Math.round(1.33 / (5.01 - stars)), 2);
  return Array.from({ length: count }, (_, index) => {
    const buyer = buyers[(index * 7 + offset) % buyers.length]!;
    const isGrumble = index % everyNth === everyNth - 1;
    const isAnonymous = index % 5 === 3;
    return {
      reviewerName: isAnonymous ? '匿名老板' : buyer.nickname,
      reviewerAvatarUrl: isAnonymous ? '' : buyer.avatar,
      rating: isGrumble ? (index % (everyNth * 3) === everyNth - 1 ? 3 : 4) : 5,
      content: isGrumble ? grumbles[index % grumbles.length]! : praises[(index + offset) % praises.length]!,
      reviewTime: world.now() - (index + 1) * 9 * 3600_000,
    };
  });
}
