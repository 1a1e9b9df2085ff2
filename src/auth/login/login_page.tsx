import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useRef } from 'react';
import { pages } from '@/app/navigation/pages';
import { PageBackButton } from '@/ui_kit/basics/page_header';
import { FormBackdrop } from '@/ui_kit/inputs/form_backdrop';
import { type PageView, preload, useBack } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { OneClickForm } from '../number_auth/one_click_form';
import { BrandHeader } from './brand_header';
import { LoginScreen } from './login_screen';
import { PasswordForm } from './password_form';
import { SmsForm } from './sms_form';
import './login_page.css';

export const LoginPage: PageView<{ onLoggedIn?: () => void }> = observer(({ onLoggedIn }) => {
  const screen = useScreen((scope) => new LoginScreen(scope, onLoggedIn));
  const { form, isSubmitting, numberLogin } = screen;
  useBack(form === 'number' && !isSubmitting ? undefined : screen.stepBack);
  // Preloads the next page during the login.
  useEffect(() => {
    if (isSubmitting) void preload(pages.mainShell);
  }, [isSubmitting]);
  return (
    <main ref={numberLogin.drawnAs} className="relative h-full">
      <div data-testid="numberAuthBackdrop" className="absolute inset-0">
        <FormBackdrop />
      </div>
      <div className="relative h-full pt-safe pb-safe">
        <div className="login-space h-full">
          <div className="login-column mx-auto flex h-full max-w-440 flex-col">
            <div className="login-brand flex min-h-fit flex-30 flex-col items-center justify-center">
              <BrandHeader />
            </div>
            <div className="relative min-h-0 flex-70 overflow-clip">
              <Form isOpen={form === 'number'}>
                <OneClickForm screen={screen} />
              </Form>
              <Form isOpen={form === 'sms'}>
                <SmsForm screen={screen} />
              </Form>
              <Form isOpen={form === 'password'}>
                <PasswordForm screen={screen} />
              </Form>
            </div>
          </div>
        </div>
      </div>
      {onLoggedIn && form === 'number' && (
        <div className="absolute start-0 top-0 pt-safe">
          <PageBackButton />
        </div>
      )}
      {/* Blocks taps: a page opened now would close when the login ends. */}
      {(isSubmitting || numberLogin.isRunning) && (
        <div className="absolute inset-0" data-testid="touch-barrier" />
      )}
    </main>
  );
});

/** Visible at once, because hidden elements cannot be focused. */
const OPEN = 'ease-out motion-safe:transition-[translate,opacity]';
const CLOSED = 'invisible translate-x-[3.5%] opacity-0 ease-in motion-safe:transition-all';

/** Stacks the forms. The open one slides in while the last one fades out. */
const Form = ({ isOpen, children }: { isOpen: boolean; children: ReactNode }) => {
  const form = useRef<HTMLDivElement>(null);
  // The focused button is in the last form.
  useEffect(() => {
    if (isOpen) form.current?.focus({ preventScroll: true });
  }, [isOpen]);
  return (
    <div
      ref={form}
      tabIndex={-1}
      inert={!isOpen}
      className={`absolute inset-0 outline-none duration-260 ${isOpen ? OPEN : CLOSED}`}
    >
      {children}
    </div>
  );
};
