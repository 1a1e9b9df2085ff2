import { type PageView, page, push } from '@/ui_kit/navigation';
import { DialogActions } from '@/ui_kit/overlays/dialog_button';
import { DialogCard, DialogHead } from '@/ui_kit/overlays/dialog_frame';
import AgreementIcon from '~icons/ic/outline-fact-check';
import { AgreementLinks } from './agreement_links';

/** Fills the screen, so that a tap beside the card does nothing. Back closes it. */
const AgreementConsent: PageView<object, boolean> = ({ close }) => (
  <div className="absolute inset-0 flex items-center justify-center px-24 pt-safe pb-safe">
    <DialogCard>
      <DialogHead
        icon={AgreementIcon}
        title="请阅读并同意相关协议"
        message={
          <>
            继续操作前，请确认你已阅读并同意
            <AgreementLinks />。
          </>
        }
      />
      <div className="mt-20">
        <DialogActions
          confirmLabel="同意并继续"
          cancelLabel="暂不同意"
          onConfirm={() => close(true)}
          onCancel={() => close(false)}
        />
      </div>
    </DialogCard>
  </div>
);

const agreementConsent = page(() => AgreementConsent, 'dialog');

/** Asks for consent when the user signs in without having ticked the box. */
export async function askAgreementConsent(): Promise<boolean> {
  return (await push(agreementConsent)) === true;
}
