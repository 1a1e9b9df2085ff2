import { observer } from 'mobx-react-lite';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { YouthPasswordPad } from './youth_password_pad';
import { YouthPasswordScreen } from './youth_password_screen';

/** Sets the guardian password, which also switches youth mode on. */
export const YouthPasswordPage: PageView<object, boolean> = observer(({ close }) => {
  const screen = useScreen(() => new YouthPasswordScreen(() => close(true)));
  return (
    <PageFrame title="设置监护密码" className="scroll-y px-24 pt-32 pb-24 text-center">
      <h2 className="text-19 font-black" aria-live="polite">
        {screen.isRepeating ? '请再次输入监护密码' : '设置 4 位监护密码'}
      </h2>
      <p className="mt-8 mb-28 text-13 text-secondary">
        监护密码用于关闭青少年模式和延长使用时间，请由家长设置并妥善保管
      </p>
      <YouthPasswordPad message={screen.message} onCompleted={screen.enter} />
    </PageFrame>
  );
});
