import { type PageView, page, push } from '@/ui_kit/navigation';
import { SheetFrame } from '@/ui_kit/overlays/sheet_frame';
import { useScreen } from '@/ui_kit/screen_model';
import { PadMessage } from './pad_message';
import { youthMode } from './youth_mode';
import { YouthPasswordPad } from './youth_password_pad';

const YouthModeOffSheet: PageView<object, boolean> = ({ close }) => {
  const message = useScreen(() => new PadMessage());
  const turnOff = async (password: string) => {
    if (await message.guard(() => youthMode.disable(password))) close(true);
  };
  return (
    <SheetFrame title="关闭青少年模式" subtitle="请输入 4 位监护密码">
      <YouthPasswordPad message={message} onCompleted={turnOff} />
    </SheetFrame>
  );
};

const youthModeOffSheet = page(() => YouthModeOffSheet, 'sheet');

/** Turns youth mode off with the guardian password. Resolves with whether it did. */
export const openYouthModeOffSheet = async () => (await push(youthModeOffSheet)) === true;
