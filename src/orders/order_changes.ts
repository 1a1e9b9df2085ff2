import { notifyOtherWindows } from '@/chat_service/other_windows';
import { RecordChanges } from '@/core/values/record_changes';
import { updateKeptOrder } from './kept_orders';
import type { ServiceOrder } from './service_order';

/** The user's own changes to orders. Changes by others arrive as platform notices. */
export const orderChanges = new RecordChanges<ServiceOrder>();

orderChanges.listen(({ id, isGone }) => {
  if (id && isGone) updateKeptOrder(id);
  notifyOtherWindows();
});
