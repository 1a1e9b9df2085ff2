import { RecordChanges } from '@/core/values/record_changes';
import type { ServiceOrder } from './service_order';

/** What the signed-in person does to orders. What others do, a platform notice tells. */
export const orderChanges = new RecordChanges<ServiceOrder>();
