import { youthMode } from '@/youth_mode/youth_mode';
import { deepLinks } from '../navigation/deep_links';

/** Starts the limits of youth mode and deep links, which cannot wait for the other services. */
export function startUrgentServices() {
  youthMode.catchUp();
  deepLinks.markReady();
}
