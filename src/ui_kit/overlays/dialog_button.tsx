import { Tappable } from '../basics/tappable';
import { lightHaptic, mediumHaptic } from '../theme/haptics';

type Tone = 'quiet' | 'brand' | 'danger';

const LOOK: Record<Tone, string> = {
  quiet: 'bg-accent-tint text-secondary',
  brand: 'bg-brand-gradient text-white',
  danger: 'bg-danger text-white',
};

interface DialogButtonProps {
  label: string;
  tone?: Tone;
  /** Looks disabled while the input is incomplete, but can still be tapped. */
  faint?: boolean;
  onTap: () => void;
}

export function DialogButton({ label, tone = 'quiet', faint, onTap }: DialogButtonProps) {
  const tap = () => {
    if (tone === 'quiet') lightHaptic();
    else mediumHaptic();
    onTap();
  };
  return (
    <Tappable
      className={`min-h-46 w-full min-w-0 flex-1 rounded-[13px] px-8 text-14 font-extrabold ${LOOK[tone]} ${faint ? 'opacity-42' : ''}`}
      quiet
      onTap={tap}
    >
      {label}
    </Tappable>
  );
}

interface DialogActionsProps {
  confirmLabel: string;
  cancelLabel?: string;
  danger?: boolean;
  faint?: boolean;
  onConfirm: () => void;
  /** The cancel button is left out if this is missing. */
  onCancel?: () => void;
}

/** The buttons of a dialog: cancel on the left, confirm on the right. */
export function DialogActions({
  confirmLabel,
  cancelLabel = '取消',
  danger,
  faint,
  onConfirm,
  onCancel,
}: DialogActionsProps) {
  return (
    <div className="flex w-full gap-10">
      {onCancel && <DialogButton label={cancelLabel} onTap={onCancel} />}
      <DialogButton label={confirmLabel} tone={danger ? 'danger' : 'brand'} faint={faint} onTap={onConfirm} />
    </div>
  );
}
