import { accountCopy } from '@/core/storage/device_copy';
import { platformNoticeService } from './notice_service';

const CHANGED = 'changed_in_window';
const changedCopy = accountCopy(CHANGED, Number);

/** No notice comes of what the user does himself, but the pages in his other windows are to follow as well. */
export const tellOtherWindows = () => changedCopy.keep(Date.now());

globalThis.window?.addEventListener('storage', ({ key }) => {
  if (key?.endsWith(`.${CHANGED}`)) platformNoticeService.bumpNoticeChanges();
});
