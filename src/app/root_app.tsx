import { FocusReleaseArea } from '@/ui_kit/inputs/focus_rules';
import { LayerStackView } from '@/ui_kit/navigation';
import { ToastHost } from '@/ui_kit/overlays/toast_host';
import { PagePlaceholder } from './navigation/page_placeholder';

/** The layers of the app from below: its pages and dialogs, then the toast. */
export const RootApp = () => (
  <FocusReleaseArea>
    <LayerStackView placeholder={PagePlaceholder} />
    <ToastHost />
  </FocusReleaseArea>
);
