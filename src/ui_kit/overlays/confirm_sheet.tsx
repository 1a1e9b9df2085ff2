import type { ReactNode } from 'react';
import HelpIcon from '~icons/ic/round-help-outline';
import { type PageView, page, push } from '../navigation';
import type { Icon } from '../theme/icon';
import { DialogActions } from './dialog_button';

interface SheetQuestion {
  title: string;
  message: string;
  confirmLabel: string;
  cancelLabel: string;
  icon?: Icon;
  /** Takes the place of the icon, such as an illustration. */
  header?: ReactNode;
  /** Scrolls between the message and the buttons. */
  content?: ReactNode;
}

type Heading = Pick<SheetQuestion, 'title' | 'message'>;

const IconHead = ({ icon: Drawing, title, message }: Heading & { icon: Icon }) => (
  <div className="flex items-center gap-12">
    <span className="flex size-44 shrink-0 items-center justify-center rounded-full bg-accent/12 text-accent">
      <Drawing className="size-23" />
    </span>
    <div className="min-w-0">
      <h2 className="text-16 font-extrabold">{title}</h2>
      <p className="mt-4 text-[0.78125rem] leading-normal text-secondary">{message}</p>
    </div>
  </div>
);

const PictureHead = ({ header, title, message }: Heading & { header: ReactNode }) => (
  <div className="flex flex-col items-center gap-6 text-center">
    {header}
    <h2 className="text-[1.0625rem] font-extrabold">{title}</h2>
    <p className="text-[0.78125rem] leading-normal text-secondary">{message}</p>
  </div>
);

const ConfirmSheet: PageView<SheetQuestion, boolean> = ({
  title,
  message,
  confirmLabel,
  cancelLabel,
  icon = HelpIcon,
  header,
  content,
  close,
}) => (
  <div className="mx-auto flex max-h-[86dvh] min-h-0 w-full max-w-560 flex-col rounded-t-[24px] bg-surface px-20 pt-20 pb-[calc(16px+env(safe-area-inset-bottom,0px))]">
    {header ? (
      <PictureHead header={header} title={title} message={message} />
    ) : (
      <IconHead icon={icon} title={title} message={message} />
    )}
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

/** A yes-or-no question with room for a picture or more. Only the confirm button answers true. */
export async function showConfirmSheet(question: SheetQuestion): Promise<boolean> {
  return (await push(confirmSheet, question)) === true;
}
