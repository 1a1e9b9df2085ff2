import { observer } from 'mobx-react-lite';
import { appearance } from '@/core/config/appearance';
import { LottieAnimation } from '@/ui_kit/motion/lottie_animation';
import { withOperationHaptic } from '@/ui_kit/theme/haptics';
import { handleHomeScan } from './home_scan';

const ACCENT = '#735aff';
const PALE_ACCENT = '#9d8cff';

/** The drawing was made for the dark theme. On a light page the code is white and pale on the accent. */
function lightColors(layer: string, group: string) {
  const field = layer.startsWith('qr-code') && /^Group (\d+)$/.exec(group)?.[1];
  if (!field) return ACCENT;
  return Number(field) <= 3 ? '#ffffff' : PALE_ACCENT;
}

/** The moving scan sign in the headers of the main tabs. */
export const ScanEntryButton = observer(() => (
  <button
    type="button"
    aria-label="扫一扫"
    onClick={withOperationHaptic(handleHomeScan)}
    className="flex size-48 shrink-0 items-center justify-center transition-opacity active:opacity-50"
  >
    <LottieAnimation
      src="/assets/lottie/Scanqrcode.json"
      recolor={appearance.theme === 'light' ? lightColors : undefined}
      className="size-56 shrink-0"
    />
  </button>
));
