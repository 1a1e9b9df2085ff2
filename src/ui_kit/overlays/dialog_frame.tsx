import type { ReactNode } from 'react';
import type { Icon } from '../theme/icon';

/** The card of every dialog. It scrolls if it does not fit the screen. */
export function DialogCard({
  size = 'max-w-360 px-22 pt-22',
  children,
}: {
  size?: string;
  children: ReactNode;
}) {
  return (
    <div
      className={`scroll-y no-scrollbar max-h-[calc(100%-48px)] w-full rounded-22 border bg-surface pb-18 shadow-dialog ${size}`}
    >
      {children}
    </div>
  );
}

/** A dialog card with a title. */
export function DialogFrame({ title, children }: { title: string; children: ReactNode }) {
  return (
    <DialogCard size="max-w-380 px-20 pt-20">
      <h2 className="mb-16 text-19 font-black">{title}</h2>
      {children}
    </DialogCard>
  );
}

/** The head of a dialog: an icon in a circle, a question and an explanation. */
export function DialogHead({
  icon: Drawing,
  title,
  message,
  danger,
}: {
  icon: Icon;
  title: string;
  message: ReactNode;
  danger?: boolean;
}) {
  return (
    <div className="flex flex-col items-center text-center">
      <span
        className={`flex size-48 items-center justify-center rounded-full ${danger ? 'bg-danger/12 text-danger' : 'bg-accent/12 text-accent'}`}
      >
        <Drawing className="text-[25px]" />
      </span>
      <h2 className="mt-14 text-19 font-black wrap-anywhere">{title}</h2>
      <p className="mt-9 text-13 leading-[1.55] whitespace-pre-line wrap-anywhere text-secondary">
        {message}
      </p>
    </div>
  );
}
