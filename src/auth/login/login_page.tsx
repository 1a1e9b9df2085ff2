import { observer } from 'mobx-react-lite';
import { FormBackdrop } from '@/ui_kit/inputs/form_backdrop';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { BrandHeader } from './brand_header';
import { LoginScreen } from './login_screen';
import { PasswordForm } from './password_form';
import './login_page.css';

export const LoginPage: PageView<{ onLoggedIn?: () => void }> = observer(({ onLoggedIn }) => {
  const screen = useScreen((scope) => new LoginScreen(scope, onLoggedIn));
  return (
    <main className="relative h-full">
      <FormBackdrop />
      <div className="relative h-full pt-safe pb-safe">
        <div className="login-space h-full">
          <div className="login-column mx-auto flex h-full max-w-440 flex-col">
            <div className="flex min-h-fit flex-30 flex-col justify-center">
              <BrandHeader />
            </div>
            <div className="min-h-0 flex-70">
              <PasswordForm screen={screen} />
            </div>
          </div>
        </div>
      </div>
    </main>
  );
});
