import { tellOtherWindows } from '@/chat_service/other_windows';
import { RecordChanges } from '@/core/values/record_changes';
import { dropKeptOrder } from './kept_orders';
import type { ServiceOrder } from './service_order';

/** What the signed-in person does to orders. What others do, a platform notice tells. */
export const orderChanges = new RecordChanges<ServiceOrder>();

orderChanges.listen(({ id }) => {
  dropKeptOrder(id);
  tellOtherWindows();
});
