import { youthMode } from '@/youth_mode/youth_mode';
import { deepLinks } from '../navigation/deep_links';

/** Starts what cannot wait for the other services: the limits of youth mode and links into the app. */
export function startUrgentServices() {
  youthMode.catchUp();
  deepLinks.markReady();
}
