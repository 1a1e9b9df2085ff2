import { platformNoticeService } from '@/chat_service/notice_service';
import { accountCopy } from '@/core/storage/device_copy';
import { RecordChanges } from '@/core/values/record_changes';
import { dropKeptOrder } from './kept_orders';
import type { ServiceOrder } from './service_order';

/** What the signed-in person does to orders. What others do, a platform notice tells. */
export const orderChanges = new RecordChanges<ServiceOrder>();

const CHANGED = 'orders_changed';
const changedCopy = accountCopy(CHANGED, Number);

orderChanges.listen(({ id }) => {
  dropKeptOrder(id);
  changedCopy.keep(Date.now());
});

// In another window of the same person no notice comes of it, but its pages are to follow as well.
globalThis.window?.addEventListener('storage', ({ key }) => {
  if (key?.endsWith(`.${CHANGED}`)) platformNoticeService.bumpNoticeChanges();
});
