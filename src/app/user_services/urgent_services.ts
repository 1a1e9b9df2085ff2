import { minorMode } from '@/youth_mode/minor_mode_controller';
import { deepLinks } from '../deep_links';

/** What does not wait for the other services: nobody may go without limits, and a link opens its page at once. */
export function startUrgentServices() {
  minorMode.refresh().catch(() => undefined);
  deepLinks.markReady();
}
