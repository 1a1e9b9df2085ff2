import { AppError } from '@/core/values/errors';

/** Puts text on the clipboard. Web views refuse the browser's own one, and without https there is none. */
export async function copyText(text: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
  } catch {
    copyByCommand(text);
  }
}

function copyByCommand(text: string) {
  const field = document.createElement('textarea');
  field.value = text;
  document.body.append(field);
  field.select();
  const copied = document.execCommand('copy');
  field.remove();
  if (!copied) throw new AppError('复制失败，请稍后重试');
}
