import { observer } from 'mobx-react-lite';
import { FocusReleaseArea } from '@/ui_kit/inputs/focus_rules';
import { LayerStackView } from '@/ui_kit/navigation';
import { ToastHost } from '@/ui_kit/overlays/toast_host';
import { SystemBarColor } from '@/ui_kit/theme/system_bars';
import { YouthLockLayer } from '@/youth_mode/youth_lock_layer';
import { youthMode } from '@/youth_mode/youth_mode';
import { LayersAboveAll } from './layers_above_all';
import { PagePlaceholder } from './navigation/page_placeholder';

/**
 * The layers of the app from bottom to top: pages and dialogs, message banners, gift effects, the youth mode
 * lock, toasts.
 */
export const RootApp = observer(() => (
  <FocusReleaseArea>
    <SystemBarColor />
    <div className="contents" inert={youthMode.isLocked}>
      <LayerStackView placeholder={PagePlaceholder} />
      <LayersAboveAll />
    </div>
    <YouthLockLayer />
    <ToastHost />
  </FocusReleaseArea>
));
