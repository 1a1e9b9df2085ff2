import PrivacyIcon from '~icons/ic/round-privacy-tip';

export const SafetyNotice = () => (
  <p className="flex gap-8 rounded-12 bg-accent-tint p-12 text-12 text-secondary">
    <PrivacyIcon className="size-18 shrink-0 text-accent" />
    平台工作人员不会向你索要验证码、登录密码或资金密码，请勿透露给任何人。
  </p>
);
