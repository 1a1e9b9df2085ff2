import { copyText } from '@/platform/clipboard';
import { showErrorToast, showSuccessToast } from './toasts';

export async function copyTextWithToast(text: string, done = '已复制') {
  try {
    await copyText(text);
    showSuccessToast(done);
  } catch (error) {
    showErrorToast(error);
  }
}
