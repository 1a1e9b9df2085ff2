import { Tappable } from '@/ui_kit/basics/tappable';
import { handleHomeScan } from './home_scan';
import { ScanSign } from './scan_sign';

/** Opens the scanner from the headers of the main tabs. */
export const ScanEntryButton = () => (
  <Tappable
    label="扫一扫"
    onTap={handleHomeScan}
    className="flex size-48 shrink-0 items-center justify-center"
  >
    <ScanSign />
  </Tappable>
);
