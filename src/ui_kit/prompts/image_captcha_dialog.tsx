import { observer } from 'mobx-react-lite';
import RefreshIcon from '~icons/ic/round-refresh';
import ShieldIcon from '~icons/ic/round-verified-user';
import { LoadingIndicator } from '../basics/loading_indicator';
import { Tappable } from '../basics/tappable';
import { type PageView, page, push } from '../navigation';
import { DialogActions } from '../overlays/dialog_button';
import { DialogCard, DialogHead } from '../overlays/dialog_frame';
import { useScreen } from '../screen_model';
import { DigitField } from './digit_field';
import { type CaptchaQuestion, ImageCaptchaScreen } from './image_captcha_screen';

const CaptchaPicture = observer(({ screen }: { screen: ImageCaptchaScreen }) => {
  const { captcha, isLoading, load } = screen;
  let content = <span className="text-12 font-bold text-accent">加载失败，点击重试</span>;
  if (isLoading) content = <LoadingIndicator />;
  else if (captcha) content = <img src={captcha.picture} alt="" className="size-full" />;
  return (
    <Tappable
      label="换一张图形验证码"
      className="flex aspect-8/3 h-64 min-w-0 shrink items-center justify-center overflow-hidden rounded-14 border bg-page-background"
      onTap={load}
    >
      {content}
    </Tappable>
  );
});

const ImageCaptchaDialog: PageView<CaptchaQuestion, boolean> = observer(({ close, ...question }) => {
  const screen = useScreen((scope) => new ImageCaptchaScreen(scope, question, () => close(true)));
  return (
    <DialogCard>
      <DialogHead icon={ShieldIcon} title="安全验证" message="为保护账号安全，请输入图中的数字" />
      <div className="mt-18 mb-14 flex justify-center gap-10">
        <CaptchaPicture screen={screen} />
        <Tappable
          className="flex size-64 shrink-0 flex-col items-center justify-center gap-3 rounded-14 bg-accent-tint text-11 font-extrabold text-accent"
          onTap={screen.load}
        >
          <RefreshIcon className="text-[20px]" />
          换一张
        </Tappable>
      </div>
      <DigitField
        value={screen.code}
        onChange={screen.type}
        hint="输入图中数字"
        maxLength={8}
        onSubmit={screen.submit}
      />
      <div className="mt-18">
        <DialogActions
          confirmLabel={screen.isSubmitting ? '发送中…' : '获取验证码'}
          onConfirm={screen.submit}
          onCancel={() => close(false)}
        />
      </div>
    </DialogCard>
  );
});

const imageCaptchaDialog = page(() => ImageCaptchaDialog, 'dialog');

/** Shows a picture with digits until `submit` accepts the user's input. Returns false if the user cancels. */
export async function askImageCaptcha(question: CaptchaQuestion): Promise<boolean> {
  return (await push(imageCaptchaDialog, question)) === true;
}
