import { type ReactNode, useRef } from 'react';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { focusEmptyField, KeyboardKeepRegion } from '@/ui_kit/inputs/focus_rules';

interface SecurityPageFrameProps {
  title: string;
  subtitle?: string;
  children: ReactNode;
}

/** The scrolling frame of all account security pages. */
export const SecurityPageFrame = ({ title, subtitle, children }: SecurityPageFrameProps) => (
  <PageFrame title={title} subtitle={subtitle} className="scroll-y">
    <div className="flex min-h-full flex-col gap-16 px-16 pt-8 pb-24">{children}</div>
    <div className="pb-safe" />
  </PageFrame>
);

interface SecurityFormCardProps {
  title: string;
  description?: string;
  children: ReactNode;
}

export const SecurityFormCard = ({ title, description, children }: SecurityFormCardProps) => (
  <section className="rounded-16 bg-surface p-14 shadow-card">
    <h2 className="text-15 font-extrabold">{title}</h2>
    {description && <p className="mt-4 text-12 text-secondary">{description}</p>}
    {children}
  </section>
);

interface SecurityFieldProps {
  label: string;
  /** The field. Screen readers also read its own label. */
  children: ReactNode;
}

/** A field in a form card, with its label above. */
export const SecurityFieldLabel = ({ label, children }: SecurityFieldProps) => (
  <div className="mt-14">
    <div className="mb-6 text-12 font-bold text-secondary">{label}</div>
    {children}
  </div>
);

interface SecuritySubmitBarProps {
  label: string;
  busy: boolean;
  onSubmit: () => void;
}

export const SecuritySubmitBar = ({ label, busy, onSubmit }: SecuritySubmitBarProps) => {
  const bar = useRef<HTMLDivElement>(null);
  const submit = () => {
    onSubmit();
    focusEmptyField(bar.current?.closest('main'));
  };
  return (
    <div ref={bar} className="px-4">
      <KeyboardKeepRegion>
        <GradientPrimaryButton flat label={label} busy={busy} onPressed={submit} />
      </KeyboardKeepRegion>
      <p className="mt-20 text-center text-11 text-secondary">验证码和密码仅用于本次安全验证</p>
    </div>
  );
};
