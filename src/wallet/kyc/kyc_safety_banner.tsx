import ShieldIcon from '~icons/ic/round-verified-user';

export const KycSafetyBanner = () => (
  <div className="flex items-center gap-14 rounded-[24px] bg-linear-135 from-[#6a4dff] via-[#8b6fff] to-[#22b8d6] p-20 text-white shadow-[0_10px_24px] shadow-brand/24">
    <ShieldIcon className="size-38 shrink-0" />
    <div>
      <p className="text-19 font-black">让每一笔交易更安心</p>
      <p className="mt-5 text-12 text-white/85">身份资料加密传输，保障隐私安全</p>
    </div>
  </div>
);
