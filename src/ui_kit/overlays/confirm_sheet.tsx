import type { ReactNode } from 'react';
import { type PageView, page, push } from '../navigation';
import { DialogActions } from './dialog_button';

interface SheetQuestion {
  title: string;
  message: string;
  confirmLabel: string;
  cancelLabel: string;
  /** Shown above the title, such as an illustration. */
  header: ReactNode;
  /** Scrolls between the message and the buttons. */
  content?: ReactNode;
}

const ConfirmSheet: PageView<SheetQuestion, boolean> = ({
  title,
  message,
  confirmLabel,
  cancelLabel,
  header,
  content,
  close,
}) => (
  <div className="mx-auto flex max-h-[86dvh] min-h-0 w-full max-w-560 flex-col rounded-t-[24px] bg-surface px-20 pt-20 pb-[calc(16px+env(safe-area-inset-bottom,0px))]">
    <div className="flex flex-col items-center gap-6 text-center">
      {header}
      <h2 className="text-[1.0625rem] font-extrabold">{title}</h2>
      <p className="text-[0.78125rem] leading-normal text-secondary">{message}</p>
    </div>
    {content && <div className="scroll-y mt-14 min-h-0">{content}</div>}
    <div className="mt-18">
      <DialogActions
        confirmLabel={confirmLabel}
        cancelLabel={cancelLabel}
        onConfirm={() => close(true)}
        onCancel={() => close(false)}
      />
    </div>
  </div>
);

const confirmSheet = page(() => ConfirmSheet, 'sheet');

/** A yes-or-no question with a picture. Returns true only for the confirm button. */
export async function showConfirmSheet(question: SheetQuestion): Promise<boolean> {
  return (await push(confirmSheet, question)) === true;
}
