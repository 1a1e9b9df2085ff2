import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { Sticker } from '@/chat_service/messages/payloads/gifts_and_stickers';
import { connectSandbox, signIn } from '@/core/testing';
import { emojiCodes } from '@/ui_kit/inputs/emoji_set';
import { stack } from '@/ui_kit/navigation/stack';
import { ScreenScope } from '@/ui_kit/screen_model';
import type { Sandbox } from '../../../../sandbox/server';
import { stickerStoreService } from '../stickers/sticker_store_service';
import { EmojiPanelScreen } from './emoji_panel_screen';

let sandbox: Sandbox;
let scope: ScreenScope;
const onEmoji = vi.fn();
const onSticker = vi.fn<(sticker: Sticker) => void>();

beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn();
});
beforeEach(() => {
  scope = new ScreenScope();
  return scope.close;
});
afterAll(() => sandbox.stop());

const openPanel = () => new EmojiPanelScreen(scope, () => ({ onEmoji, onSticker }));

test('favourites that fail to load are not shown as empty, and are retried', async () => {
  sandbox.control.refuse({ path: '/app/emoji/favorite/list', times: 1 });
  const panel = openPanel();
  await panel.select('favorite');
  await vi.waitFor(() => expect(scope.failure('favorite')).toBeDefined());
  expect(panel.stickers).toBeUndefined();
  await vi.waitFor(() => expect(panel.stickers).toHaveLength(1));
});

test('a sticker from a pack is sent with its pack id, a favourite without one', async () => {
  const panel = openPanel();
  panel.load();
  await vi.waitFor(() => expect(panel.packs.length).toBeGreaterThan(1));
  const packId = panel.packs[0]!.id;

  await panel.select(packId);
  await vi.waitFor(() => expect(panel.stickers).toHaveLength(8));
  panel.chooseSticker(panel.stickers![1]!);
  expect(onSticker).toHaveBeenLastCalledWith(expect.objectContaining({ source: 'store', packId }));

  panel.select('favorite');
  await vi.waitFor(() => expect(panel.stickers).toHaveLength(1));
  panel.chooseSticker(panel.stickers![0]!);
  expect(onSticker).toHaveBeenLastCalledWith(expect.objectContaining({ source: 'favorite', packId: '' }));
});

test('an open panel updates when a favourite is removed or added elsewhere', async () => {
  const panel = openPanel();
  panel.select('favorite');
  await vi.waitFor(() => expect(panel.stickers).toHaveLength(1));
  const [favorite] = panel.stickers!;

  const removing = panel.removeFavorite(favorite!);
  await vi.waitFor(() => expect(stack.top?.page.kind).toBe('dialog'));
  stack.top!.close(true);
  await removing;
  expect(panel.stickers).toEqual([]);

  await stickerStoreService.addFavoriteSticker(favorite!.id);
  expect(panel.stickers).toEqual([favorite]);
});

test('recent emoji keep their order while the panel is open', () => {
  const panel = openPanel();
  for (const code of [...emojiCodes.slice(0, 25), emojiCodes[3]!]) panel.chooseEmoji(code);
  expect(panel.recent).toEqual([]);
  const { recent } = openPanel();
  expect(recent).toHaveLength(24);
  expect(recent.slice(0, 2)).toEqual([emojiCodes[3], emojiCodes[24]]);
  expect(recent).not.toContain(emojiCodes[0]);
});
