import { AppError } from '@/core/values/errors';

/** Copies text. The browser's clipboard API is missing without https and blocked in web views. */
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
