import { observer } from 'mobx-react-lite';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { LoadingView } from '@/ui_kit/basics/loading_view';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { KeyboardKeepRegion } from '@/ui_kit/inputs/focus_rules';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import type { Icon } from '@/ui_kit/theme/icon';
import RejectedIcon from '~icons/ic/round-error';
import ReviewIcon from '~icons/ic/round-hourglass-top';
import InfoIcon from '~icons/ic/round-info';
import WaitingIcon from '~icons/ic/round-pending-actions';
import VerifiedIcon from '~icons/ic/round-verified-user';
import { WalletCard } from '../components/wallet_card';
import { WalletTextField } from '../components/wallet_text_field';
import { kycStatusSummary } from '../wallet_setup';
import type { WalletStatus } from '../wallet_status';
import { IdPhotoSlot } from './id_photo_slot';
import { KycSafetyBanner } from './kyc_safety_banner';
import { type IdCardSide, idCardSides, RealNameScreen } from './real_name_screen';

interface RealNameParams {
  /** Loaded if the caller does not pass it. */
  status?: WalletStatus;
}

/** Returns true if a real name was submitted. */
export const RealNameVerificationPage: PageView<RealNameParams, boolean> = observer(({ status, close }) => {
  const screen = useScreen((scope) => new RealNameScreen(scope, status, close));
  const view = () => {
    if (!screen.status && screen.isLoading) return <LoadingView caption="正在核验实名状态" />;
    return screen.canFillIn ? <RealNameForm screen={screen} /> : <StateView screen={screen} close={close} />;
  };
  return (
    <PageFrame title="实名认证" className="scroll-y">
      <div className="flex min-h-full flex-col gap-12 px-16 pt-8 pb-24">{view()}</div>
      <div className="pb-safe" />
    </PageFrame>
  );
});

const idCardCharacters = (text: string) => text.replace(/[^0-9Xx]/g, '');

const RealNameForm = observer(({ screen }: { screen: RealNameScreen }) => {
  const { needsPhotos, rejection, type } = screen;
  return (
    <>
      <KycSafetyBanner />
      {rejection && (
        <p className="flex gap-8 rounded-16 bg-danger/8 p-14 text-13 text-danger">
          <RejectedIcon className="mt-1 size-18 shrink-0" />
          审核意见：{rejection}
        </p>
      )}
      <WalletCard>
        <h2 className="text-[1.0625rem] font-black">填写本人信息</h2>
        <p className="mt-4 mb-14 text-12 text-secondary">
          {needsPhotos
            ? '仅用于钱包实名审核，平台不会在个人资料中公开。'
            : '仅用于钱包实名核验，提交后即时出结果，无需上传证件照片。'}
        </p>
        <div className="flex flex-col gap-12">
          <WalletTextField
            hint="真实姓名"
            value={screen.name}
            onChange={(name) => type({ name })}
            action="next"
          />
          <WalletTextField
            hint="18 位身份证号码"
            value={screen.idCard}
            onChange={(idCard) => type({ idCard })}
            filter={idCardCharacters}
            maxLength={18}
          />
        </div>
        <p className="mt-12 flex gap-6 rounded-12 bg-accent-tint p-10 text-[0.71875rem] leading-normal text-secondary">
          <InfoIcon className="mt-1 size-14 shrink-0 text-accent" />
          根据法规，未满 18 周岁的用户认证后将自动开启青少年模式，并不能提现、申请成为大神；满 18
          周岁当天自动解除。
        </p>
      </WalletCard>
      {needsPhotos &&
        (Object.keys(idCardSides) as IdCardSide[]).map((side) => (
          <IdPhotoSlot
            key={side}
            label={idCardSides[side]}
            photo={screen.photos[side]}
            onTap={() => screen.pickPhoto(side)}
          />
        ))}
      <div className="mt-4">
        <KeyboardKeepRegion>
          <GradientPrimaryButton
            label={needsPhotos ? '安全提交审核' : '立即核验'}
            flat
            busy={screen.isSubmitting}
            onPressed={screen.submit}
          />
        </KeyboardKeepRegion>
      </div>
      <p className="text-center text-11 text-secondary">
        {needsPhotos
          ? '提交即确认信息属于本人。审核期间请勿重复提交。'
          : '提交即确认信息属于本人。每天核验次数有限，请仔细核对后提交。'}
      </p>
    </>
  );
});

interface StateLook {
  title: string;
  icon: Icon;
  color: string;
}

function lookOf({ status, isVerified, isInReview }: RealNameScreen): StateLook {
  const waiting = { icon: WaitingIcon, color: 'text-warning' };
  if (!status) return { ...waiting, title: '状态暂时不可用' };
  if (isVerified) return { title: '实名认证已完成', icon: VerifiedIcon, color: 'text-success' };
  if (isInReview) return { title: '资料正在审核', icon: ReviewIcon, color: 'text-accent' };
  return { ...waiting, title: status.walletEnabled ? '完成钱包准备后认证' : '实名认证暂未开放' };
}

/** Replaces the form while there is nothing to fill in. */
const StateView = observer(({ screen, close }: { screen: RealNameScreen; close: () => void }) => {
  const { title, icon: Drawing, color } = lookOf(screen);
  return (
    <>
      <KycSafetyBanner />
      <WalletCard className="flex flex-col items-center px-20 py-28 text-center">
        <span className={`flex size-72 items-center justify-center rounded-full bg-current/12 ${color}`}>
          <Drawing className="size-36" />
        </span>
        <h2 className="mt-16 text-[1.25rem] font-black">{title}</h2>
        <p className="mt-8 mb-22 text-13 text-secondary">
          {screen.status ? kycStatusSummary(screen.status) : '请检查服务连接后重新加载。'}
        </p>
        <GradientPrimaryButton
          label={screen.isTooEarly ? '返回钱包继续开通' : '刷新认证状态'}
          flat
          busy={screen.isLoading}
          onPressed={screen.isTooEarly ? () => close() : screen.reload}
        />
      </WalletCard>
    </>
  );
});
