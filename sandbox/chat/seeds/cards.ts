import { type Account, accountsIn } from '../../accounts';
import { momentsIn } from '../../community/moments';
import { gamesIn } from '../../games/games';
import { ordersIn } from '../../orders/orders';
import { invitationCard } from '../../orders/splits/changes';
import { providerOf } from '../../providers/providers';
import { publicRecord } from '../../providers/public_record';
import { seedId } from '../../seed_ids';
import type { World } from '../../world';
import { contents } from './contents';

/** The cards that people share and that the backend posts, as they stand in a chat. */
export const cards = {
  quote: (world: World) =>
    contents.card('px_order_quote', {
      quoteId: seedId('quote', 0),
      quoteNo: 'Q20260001',
      title: '星陨纪元 陨冠冲刺陪练',
      issuerType: 'PROVIDER',
      quoteKind: 'CUSTOM',
      status: 'SENT',
      content: '三局两胜，带复盘',
      amount: '88.00',
      zoneName: '星海一区',
      expireAt: world.now() + 86_400_000,
    }),

  progress: (world: World, buyer: Account, provider: Account) =>
    contents.card('px_order_progress', {
      orderId: seedId('order', 0),
      orderNo: 'TV20260001',
      title: '大神已接单',
      action: 'ACCEPT',
      status: 'ACCEPTED',
      content: '星陨纪元 · 陪玩 60 分钟',
      buyerIm: buyer.imUserId,
      providerIm: provider.imUserId,
      at: world.now() - 3_600_000,
    }),

  split(world: World) {
    const order = ordersIn(world).get(seedId('order', 1))!;
    return invitationCard(world, order, order.shares[0]!);
  },

  moment(world: World, authorName: string) {
    const moment = momentsIn(world).find(
      ({ author, media }) => author.nickname === authorName && media.length > 0,
    )!;
    const [game] = gamesIn(world);
    return contents.card('px_moment', {
      momentId: moment.id,
      authorName: moment.author.nickname,
      authorAvatar: moment.author.avatar,
      authorPublicId: moment.author.username,
      content: moment.content,
      mediaKind: '1',
      coverUrl: moment.media[0]!.url,
      mediaCount: moment.media.length,
      createdAt: Math.floor(moment.createdAt / 1000),
      gameId: game!.id,
      gameName: game!.gameName,
      gameIconUrl: game!.iconUrl,
    });
  },

  provider(world: World, name: string, viewer: Account) {
    const provider = providerOf(world, accountsIn(world).named(name))!;
    const record = publicRecord(world, provider, viewer);
    return contents.card('px_card', {
      userId: provider.account.username,
      provider: true,
      nickname: record.displayName,
      avatar: record.avatarUrl,
      bio: record.introduction,
      imUserId: record.imUserId,
      providerNo: record.providerNo,
      skillText: record.skillText,
      rating: String(record.averageRating ?? ''),
      completedOrderCount: record.completedOrderCount,
    });
  },
};
