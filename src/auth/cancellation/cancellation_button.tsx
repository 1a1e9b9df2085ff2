import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { withOperationHaptic } from '@/ui_kit/theme/haptics';

interface CancellationButtonProps {
  label: string;
  busy: boolean;
  danger?: boolean;
  onTap: () => void;
}

export const CancellationButton = ({ label, busy, danger, onTap }: CancellationButtonProps) => (
  <button
    type="button"
    aria-label={label}
    disabled={busy}
    onClick={withOperationHaptic(onTap)}
    className={`flex min-h-48 w-full items-center justify-center rounded-14 px-14 text-14 font-black text-white transition-opacity active:opacity-80 ${danger ? 'bg-danger' : 'bg-accent'}`}
  >
    {busy ? <LoadingIndicator className="text-white" /> : label}
  </button>
);
