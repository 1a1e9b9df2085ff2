import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { enterChat } from '@/chat_service/testing';
import { connectSandbox, holdNextAnswer } from '@/core/testing';
import { LocalFile } from '@/platform/files';
import { ScreenScope } from '@/ui_kit/screen_model';
import type { Sandbox } from '../../../sandbox/server';
import { CreateGroupScreen } from './create_group_screen';

vi.mock('@/ui_kit/files/resource_picker', () => ({
  openResourcePicker: async () => ({
    status: 'selected',
    items: [{ file: LocalFile.from(new Blob(['照片'], { type: 'image/jpeg' }), '照片.jpg') }],
  }),
}));
vi.mock('@/ui_kit/viewers', () => ({ openImageCrop: async (file: LocalFile) => file }));

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await enterChat();
});
afterAll(() => sandbox.stop());

test('a picture that arrives after its group was created is not used for the next one', async () => {
  const open = () => new CreateGroupScreen(new ScreenScope());
  const first = open();
  const answerNow = holdNextAnswer('/oss/upload');
  const uploading = first.changePicture();
  await answerNow.reached;
  first.scope.close();
  const again = open();
  again.type('新群');
  await again.submit();
  again.scope.close();
  answerNow();
  await uploading;
  expect(open().values).toMatchObject({ name: '', picture: null });
});
