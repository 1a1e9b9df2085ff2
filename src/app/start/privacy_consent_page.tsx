import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { platformName } from '@/platform/device';
import { leaveApp } from '@/platform/leave_app';
import { FormBackdrop } from '@/ui_kit/inputs/form_backdrop';
import { type PageView, push } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { pages } from '../navigation/pages';
import { leaveLaunchScreen } from './launch_screen';
import { PrivacyConsentScreen } from './privacy_consent_screen';
import { type GuideSpan, PrivacyGuideCard } from './privacy_guide_card';

const AGREEMENT: GuideSpan = { text: '《用户协议》', documentKey: 'user_agreement', title: '用户协议' };
const PRIVACY: GuideSpan = { text: '《隐私政策》', documentKey: 'privacy_policy', title: '隐私政策' };

const STEPS = {
  first: {
    title: '个人信息保护指引',
    spans: [
      '欢迎使用Tavrel！我们非常重视你的个人信息与隐私保护。请在使用前仔细阅读',
      AGREEMENT,
      '和',
      PRIVACY,
      '，了解我们如何收集、使用和保护你的个人信息。\n\n' +
        '我们会在你使用账号登录、聊天消息、订单服务等功能时，按协议说明处理必要的信息；' +
        '相机、麦克风、相册、位置、通知等权限只会在你使用对应功能时单独申请，你可以拒绝或在系统设置中关闭。\n\n' +
        '点击“同意”即表示你已阅读并同意上述协议。',
    ],
    primaryLabel: '同意并继续',
  },
  second: {
    title: '温馨提示',
    spans: ['我们需要你同意', AGREEMENT, '和', PRIVACY, '后才能继续为你提供服务。不同意将无法使用Tavrel。'],
    primaryLabel: '同意',
  },
} as const;

/** iOS apps must not close themselves. */
const leaveLabel = () => (platformName() === 'ios' ? undefined : '退出应用');

export const PrivacyConsentPage: PageView<{ onAgreed: () => void }> = observer(({ onAgreed }) => {
  const screen = useScreen(() => new PrivacyConsentScreen(onAgreed));
  const isFirst = screen.step === 'first';
  useEffect(leaveLaunchScreen, []);
  return (
    <main className="relative h-full">
      <FormBackdrop />
      <div className="absolute inset-0 flex items-center justify-center bg-black/28 px-28 py-40">
        <div key={screen.step} className="flex max-h-full motion-safe:animate-appear justify-center">
          <PrivacyGuideCard
            {...STEPS[screen.step]}
            secondaryLabel={isFirst ? '不同意' : leaveLabel()}
            busy={screen.isAgreed}
            onPrimary={screen.agree}
            onSecondary={isFirst ? screen.refuse : leaveApp}
            onLinkTap={({ documentKey, title }) => push(pages.legalDocument, { documentKey, title })}
          />
        </div>
      </div>
    </main>
  );
});
