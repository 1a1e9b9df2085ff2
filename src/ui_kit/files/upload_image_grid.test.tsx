import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { LocalFile } from '@/platform/files';
import { FormDraft } from '../inputs/form_draft';
import { ScreenScope } from '../screen_model';
import { FormPictures } from './form_pictures';
import { UploadEntry } from './upload_entry';
import { UploadImageGrid } from './upload_image_grid';

test("shows each upload's progress and errors, and stops adding when the form is full", async () => {
  const pictures = new FormPictures(
    new ScreenScope(),
    {
      label: '图片',
      maxCount: () => 3,
      rules: { maxBytes: 1, tooLarge: '太大了' },
    },
    new FormDraft('test', { pictures: [] }),
  );
  for (const progress of [0.996, 0.456]) {
    const entry = new UploadEntry(LocalFile.from(new Blob(['picture']), 'a.png'));
    pictures.attach(Object.assign(entry, { uploading: true, progress }));
  }
  const [first, second] = pictures.entries;
  render(<UploadImageGrid pictures={pictures} />);
  expect(screen.getByText('100%')).toBeTruthy();
  expect(screen.getByText('46%')).toBeTruthy();

  Object.assign(second!, { uploading: false, error: '网络已断开' });
  await userEvent.click(await screen.findByText('重试'));
  expect(await screen.findByText(/^太大了/)).toBeTruthy();
  expect(screen.queryByText('重试')).toBeNull();

  pictures.attach(new UploadEntry(undefined));
  await expect.poll(() => screen.queryByLabelText('添加图片')).toBeNull();
  await userEvent.click(screen.getByLabelText('移除图片 1'));
  expect(pictures.entries).not.toContain(first);
  expect(screen.getByLabelText('添加图片')).toBeTruthy();
});
