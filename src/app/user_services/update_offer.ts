import { findNewUpdate } from '@/settings/update/update_service';
import { launchScope } from './load_user_services';
import { askOverShell } from './questions';

let isOffered = false;

/** Once for each start of the app. Where nothing works without the update, it does not wait for a better moment. */
export const offerUpdate = () =>
  launchScope.load('update', findNewUpdate, (update) => {
    if (update?.isBlocking) void update.show();
    else if (update && !isOffered) {
      isOffered = true;
      void askOverShell(update.show);
    }
  });
