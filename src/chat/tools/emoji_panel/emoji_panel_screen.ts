import { makeAutoObservable } from 'mobx';
import type { Sticker } from '@/chat_service/messages/payloads/gifts_and_stickers';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { loadRecentEmojis, recordRecentEmoji } from '../emoji';
import { fetchPackStickers } from '../stickers/sticker_api';
import type { StickerAsset } from '../stickers/sticker_pack';
import { stickerStoreService } from '../stickers/sticker_store_service';

export interface EmojiPanelEvents {
  onEmoji: (code: string) => void;
  onSticker: (sticker: Sticker) => void;
}

export class EmojiPanelScreen {
  /** Keeps its order while the user picks, so that a second tap hits the same emoji. */
  recent = loadRecentEmojis();
  private chosen = 'emoji';
  private packStickers: ReadonlyMap<string, readonly StickerAsset[]> = new Map();

  constructor(
    readonly scope: ScreenScope,
    private readonly events: () => EmojiPanelEvents,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  load() {
    stickerStoreService.loadPanelPacks().catch(() => undefined);
  }

  get packs() {
    return stickerStoreService.panelPacks ?? [];
  }

  /** "emoji", "favorite" or the id of a pack. */
  get tab() {
    const { chosen } = this;
    return chosen === 'favorite' || this.packs.some(({ id }) => id === chosen) ? chosen : 'emoji';
  }

  /** The stickers of the open tab. Undefined until loaded. */
  get stickers() {
    return this.tab === 'favorite' ? stickerStoreService.favorites : this.packStickers.get(this.tab);
  }

  select(tab: string) {
    this.chosen = tab;
    if (tab === 'emoji') this.recent = loadRecentEmojis();
    else this.loadStickers();
  }

  loadStickers() {
    const { tab } = this;
    if (tab === 'favorite') return this.scope.latest(tab, stickerStoreService.loadFavorites);
    if (this.packStickers.has(tab)) return undefined;
    return this.scope.latest(
      tab,
      () => fetchPackStickers(tab),
      (stickers) => {
        this.packStickers = new Map(this.packStickers).set(tab, stickers);
      },
    );
  }

  chooseEmoji(code: string) {
    this.events().onEmoji(code);
    recordRecentEmoji(code);
  }

  chooseSticker({ id: assetId, url, hash }: StickerAsset) {
    const isFavorite = this.tab === 'favorite';
    const from = isFavorite ? { source: 'favorite', packId: '' } : { source: 'store', packId: this.tab };
    this.events().onSticker({ ...from, assetId, url, hash });
  }

  async removeFavorite({ id }: StickerAsset) {
    const isSure = await showConfirmDialog({
      title: '删除表情',
      message: '确定从「我的表情」中删除该表情吗？',
      confirmLabel: '删除',
      danger: true,
    });
    if (isSure) await this.scope.act(`remove:${id}`, () => stickerStoreService.removeFavoriteSticker(id));
  }
}
