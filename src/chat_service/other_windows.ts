import { accountCopy } from '@/core/storage/device_copy';
import { platformNoticeService } from './notice_service';

const CHANGED = 'changed_in_window';
const changedCopy = accountCopy(CHANGED, Number);

/** Updates the user's other windows, because their own actions cause no notice. */
export const notifyOtherWindows = () => changedCopy.keep(Date.now());

globalThis.window?.addEventListener('storage', ({ key }) => {
  if (key?.endsWith(`.${CHANGED}`)) platformNoticeService.bumpNoticeChanges();
});
