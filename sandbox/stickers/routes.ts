/*
 * Serves the sticker store, the packs on a user's emoji panel and their favourite stickers. The
 * pack routes look up packs in the shop's catalogue and change the two sets on the user's shelf:
 * what they own and what their panel shows. A purchase pays from the user's beans first and then
 * fills both sets. Favourites are kept apart from the shelf, as single sticker ids.
 */
import { anyone, type Routes, refuse } from '../routes';
import { beansOf } from '../wallet/books';
import { ledgerIn } from '../wallet/ledger';
import { youthModeIn } from '../youth_mode/youth_mode';
import { favouriteStickersOf } from './favourite_stickers';
import { findPack, packDetail, packRecord, packs, shelfOf, stickerById } from './shop';

export const stickerRoutes: Routes = {
  'GET /app/emoji/store/packs': ({ world, me }) => packs.map((pack) => packRecord(world, me, pack)),

  'GET /app/emoji/store/packs/:id': ({ world, me, param }) => packDetail(world, me, findPack(param('id'))),

  'POST /app/emoji/store/packs/:id/purchase': ({ world, me, param }) => {
    const { id, title, priceCents } = findPack(param('id'));
    const { owned, panel } = shelfOf(world, me);
    // A pack that is already owned is not charged again, so repeating a purchase only puts the
    // pack back on the panel.
    if (!owned.has(id)) {
      // A price of 0 skips this check, so free packs can still be added in youth mode.
      if (priceCents && youthModeIn(world).guardOf(me).enabled) refuse('青少年模式下不能购买表情包');
      const out = { type: 'sticker_purchase', bizId: id, title: `表情包「${title}」` } as const;
      // Paying comes before the shelf changes: if the move throws, the user does not get the pack.
      ledgerIn(world).move({ cents: priceCents, from: beansOf(me), to: 'platform', out });
    }
    owned.add(id);
    panel.add(id);
  },

  'GET /app/emoji/my/panel/packs': ({ world, me }) =>
    [...shelfOf(world, me).panel].map((id) => packRecord(world, me, findPack(id))),

  'POST /app/emoji/my/panel/packs/:id': ({ world, me, param }) => {
    const { owned, panel } = shelfOf(world, me);
    const { id } = findPack(param('id'));
    if (!owned.has(id)) refuse('请先获取该表情包');
    panel.add(id);
  },

  'DELETE /app/emoji/my/panel/packs/:id': ({ world, me, param }) => {
    // The pack stays in `owned`, so it can be added again without paying. An id that is not on the
    // panel changes nothing.
    shelfOf(world, me).panel.delete(param('id'));
  },

  'GET /app/emoji/favorite/list': ({ world, me }) =>
    [...favouriteStickersOf(world, me)].map((id) => stickerById(world, id)).filter(Boolean),

  'POST /app/emoji/favorite/:assetId': ({ world, me, param }) => {
    // Stored without a lookup. The list route drops ids that match no sticker.
    favouriteStickersOf(world, me).add(param('assetId'));
  },

  'DELETE /app/emoji/favorite/:assetId': ({ world, me, param }) => {
    favouriteStickersOf(world, me).delete(param('assetId'));
  },

  'GET /app/emoji/asset/:assetId': anyone(
    ({ world, param }) => stickerById(world, param('assetId')) ?? refuse('表情不存在'),
  ),
};
