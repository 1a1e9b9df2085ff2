import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { LocalFile } from '@/platform/files';
import { UploadEntry } from './upload_entry';
import { UploadImageGrid } from './upload_image_grid';

test('follows every upload, and taps name the picture they mean', async () => {
  const entries = [0.996, 0.456].map((progress) => {
    const entry = new UploadEntry(LocalFile.from(new Blob(['picture']), 'a.png'));
    return Object.assign(entry, { uploading: true, progress });
  });
  const taps = { onAdd: vi.fn(), onRetry: vi.fn(), onRemove: vi.fn() };
  const { rerender } = render(<UploadImageGrid entries={entries} maxCount={3} {...taps} />);
  expect(screen.getByText('100%')).toBeTruthy();
  expect(screen.getByText('46%')).toBeTruthy();

  Object.assign(entries[1]!, { uploading: false, error: '网络已断开' });
  await userEvent.click(await screen.findByText('重试'));
  await userEvent.click(screen.getByLabelText('移除图片 1'));
  await userEvent.click(screen.getByLabelText('添加图片'));
  expect(taps.onRetry).toHaveBeenCalledExactlyOnceWith(1);
  expect(taps.onRemove).toHaveBeenCalledExactlyOnceWith(0);
  expect(taps.onAdd).toHaveBeenCalledOnce();

  rerender(<UploadImageGrid entries={entries} maxCount={2} {...taps} />);
  expect(screen.queryByLabelText('添加图片')).toBeNull();
});
