import { findNewUpdate } from '@/settings/update/find_update';
import { launchScope } from './load_user_services';
import { promptOverShell } from './questions';

let isOffered = false;

/** Offers an update once per start of the app. A blocking update shows at once, without waiting in the queue. */
export const offerUpdate = () =>
  launchScope.load('update', findNewUpdate, (update) => {
    if (update?.isBlocking) void update.show();
    else if (update && !isOffered) {
      isOffered = true;
      void promptOverShell(update.show);
    }
  });
