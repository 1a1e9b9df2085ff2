import ErrorIcon from '~icons/ic/round-error-outline';
import HelpIcon from '~icons/ic/round-help-outline';
import { type PageView, page, push, stay, useBack } from '../navigation';
import type { Icon } from '../theme/icon';
import { DialogActions } from './dialog_button';
import { DialogCard, DialogHead } from './dialog_frame';

export interface Question {
  title: string;
  message: string;
  confirmLabel: string;
  cancelLabel?: string;
  /** For destructive actions. */
  danger?: boolean;
  /** If false, the dialog is a message with one button. */
  showCancel?: boolean;
  /** If false, only the buttons close the dialog. */
  dismissible?: boolean;
  icon?: Icon;
}

const ConfirmDialog: PageView<Question, boolean> = ({
  title,
  message,
  confirmLabel,
  cancelLabel,
  danger,
  showCancel = true,
  dismissible = true,
  icon = danger ? ErrorIcon : HelpIcon,
  close,
}) => {
  useBack(dismissible ? undefined : stay);
  return (
    <DialogCard>
      <DialogHead icon={icon} title={title} message={message} danger={danger} />
      {/* Stays visible below a long message. */}
      <div className="sticky -bottom-18 -mb-18 bg-surface pt-20 pb-18">
        <DialogActions
          confirmLabel={confirmLabel}
          cancelLabel={cancelLabel}
          danger={danger}
          onConfirm={() => close(true)}
          onCancel={showCancel ? () => close(false) : undefined}
        />
      </div>
    </DialogCard>
  );
};

const confirmDialog = page(() => ConfirmDialog, 'dialog');

/** Asks a yes-or-no question. Returns true only for the confirm button. */
export async function showConfirmDialog(question: Question): Promise<boolean> {
  return (await push(confirmDialog, question)) === true;
}
