/*
 * Runs the two editor screens without their pages against a sandbox, signed in as the demo
 * provider. The tests share that sandbox and its stored data, so each loads the current record
 * before it builds a screen. After saving, they load the record again to check what was really
 * stored.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { LocalFile } from '@/platform/files';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../../sandbox/accounts';
import type { Sandbox } from '../../../../sandbox/server';
import { loadOperationsProfile } from '../../centre/provider_centre_store';
import { SkillsEditorScreen } from './skills_editor_screen';
import { TagsEditorScreen } from './tags_editor_screen';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn(demoPhones.provider);
});
afterAll(() => sandbox.stop());

test('a picture that is too large blocks saving until it is removed', async () => {
  const { profile } = await loadOperationsProfile();
  const screen = new SkillsEditorScreen(new ScreenScope(), profile!);
  const known = profile!.skillImages.map(({ ossId }) => ossId);
  // The first size is one byte over 5 MB, which the message still rounds to 5.0MB. The second is
  // small enough to upload.
  const sizes = [5 * 1024 * 1024 + 1, 10];
  await screen.pictures.take(
    sizes.map((size) => ({ file: LocalFile.from(new Blob([new Uint8Array(size)]), 'a.png') })),
  );
  const [refused, added] = screen.pictures.entries.slice(-2);
  expect(refused).toMatchObject({ error: '单张图片不能超过 5MB，当前 5.0MB', isUnfit: true });
  expect(await screen.save()).toBe(false);

  // The pictures already saved take the places 0 to known.length - 1, so this index is the first
  // new one, the refused picture.
  screen.pictures.remove(known.length);
  screen.setText('  ');
  expect(await screen.save()).toBe(true);
  const saved = (await loadOperationsProfile()).profile!;
  expect(saved.skillImages.map(({ ossId }) => ossId)).toEqual([...known, added!.stored!.ossId]);
  expect(saved.skillText).toBe('');

  // The screen still has the old version number.
  expect(await screen.save()).toBe(false);
});

test('tags keep their colours, differ from their neighbours, and are limited to eight', async () => {
  const { shop } = await loadOperationsProfile();
  const screen = new TagsEditorScreen(new ScreenScope(), {
    tags: ['甲', '乙', '丙'],
    tagColors: ['#111111'],
    version: shop!.version,
  });
  const colors = () => screen.tags.map(({ color }) => color);
  // Just the first tag has a stored colour. The other two get theirs from their places in the
  // list.
  expect(colors()).toEqual(['#111111', '#2563EB', '#DB2777']);
  screen.removeTag('乙');
  expect(colors()).toEqual(['#111111', '#DB2777']);

  // Starts with two tags. The padded 丙 is a duplicate after trimming and the blank adds nothing,
  // then 丁 to 壬 bring the count to eight, so 癸 is refused and stays in the field.
  for (const text of [' 丙 ', ' ', '丁', '戊', '己', '庚', '辛', '壬', '癸']) {
    screen.setInput(text);
    screen.addTag();
  }
  expect(screen.tags.map(({ text }) => text).join('')).toBe('甲丙丁戊己庚辛壬');
  expect([screen.input, toasts.current?.text]).toEqual(['癸', '主页标签最多添加 8 个']);
  expect(colors().every((color, place) => color !== colors()[place + 1])).toBe(true);

  // Saving tries to add 癸 once more, fails because the list is still full, and sends nothing until
  // the field is cleared.
  expect(await screen.save()).toBe(false);
  screen.setInput('');
  expect(await screen.save()).toBe(true);
  const saved = (await loadOperationsProfile()).shop!;
  expect(saved).toMatchObject({ tagColors: colors() });

  const again = new TagsEditorScreen(new ScreenScope(), saved);
  again.removeTag('甲');
  // Removing 甲 has left seven tags, so there is room for this text, which save adds without a call
  // of addTag here.
  again.setInput('没按添加');
  await again.save();
  expect((await loadOperationsProfile()).shop!.tags.at(-1)).toBe('没按添加');
});
