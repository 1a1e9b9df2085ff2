import { youthMode } from '@/youth_mode/youth_mode';
import { deepLinks } from '../navigation/deep_links';

/** What does not wait for the other services: nobody may go without limits, and a link opens its page at once. */
export function startUrgentServices() {
  youthMode.refresh().catch(() => undefined);
  deepLinks.markReady();
}
