import { withOperationHaptic } from '@/ui_kit/theme/haptics';
import { handleHomeScan } from './home_scan';
import { ScanSign } from './scan_sign';

/** Leads to the scanner from the headers of the main tabs. */
export const ScanEntryButton = () => (
  <button
    type="button"
    aria-label="扫一扫"
    onClick={withOperationHaptic(handleHomeScan)}
    className="flex size-48 shrink-0 items-center justify-center transition-opacity active:opacity-50"
  >
    <ScanSign />
  </button>
);
