import { observer } from 'mobx-react-lite';
import { LoadingView } from '@/ui_kit/basics/loading_view';
import { FocusReleaseArea } from '@/ui_kit/inputs/focus_rules';
import { LayerStackView } from '@/ui_kit/navigation';
import { ToastHost } from '@/ui_kit/overlays/toast_host';
import { SystemBarColor } from '@/ui_kit/theme/system_bars';
import { YouthLockLayer } from '@/youth_mode/youth_lock_layer';
import { youthMode } from '@/youth_mode/youth_mode';
import { LayersAboveAll } from './layers_above_all';
import { PagePlaceholder } from './navigation/page_placeholder';
import { accountChange } from './start/account_change';

/**
 * The layers of the app from bottom to top: pages and dialogs, message banners, gift effects, the youth mode
 * lock, the cover during a change of account, toasts.
 */
export const RootApp = observer(() => (
  <FocusReleaseArea>
    <SystemBarColor />
    <div className="contents" inert={youthMode.isLocked || accountChange.isLoading}>
      <LayerStackView placeholder={PagePlaceholder} />
      <LayersAboveAll />
    </div>
    <YouthLockLayer />
    {accountChange.isLoading && (
      <div className="absolute inset-0 bg-page-background">
        <LoadingView caption="正在等待网络…" />
      </div>
    )}
    <ToastHost />
  </FocusReleaseArea>
));
