import { observer } from 'mobx-react-lite';
import { type Ref, useEffect, useRef, useState } from 'react';
import { loadCurrentUserRecord, loadOwnDisplayInfo } from '@/core/session/current_user';
import { mediaCache } from '@/core/storage/media_cache';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { firstLetter } from '@/ui_kit/media/first_letter';
import { QrCodeBox } from '@/ui_kit/media/qr_code_box';
import { type PageView, page, push } from '@/ui_kit/navigation';
import { type ScreenScope, useScreen } from '@/ui_kit/screen_model';
import { saveAsPicture } from '@/ui_kit/viewers/save_as_picture';
import SaveIcon from '~icons/ic/outline-download';

interface Invitation {
  code: string;
  link: string;
}

const savePoster = (scope: ScreenScope, poster: HTMLElement | null) =>
  saveAsPicture(scope, poster, {
    fileName: 'kelvaro_referral',
    missing: '海报尚未准备好',
    failed: '海报生成失败',
    saved: '海报已保存到相册',
  });

const PosterDialog: PageView<Invitation> = observer(({ close, ...invitation }) => {
  const { scope } = useScreen((scope) => ({ scope }));
  const poster = useRef<HTMLDivElement>(null);
  return (
    <div className="scroll-y no-scrollbar flex max-h-full w-328 max-w-full flex-col gap-14 rounded-28 bg-page-background p-14">
      <Poster ref={poster} {...invitation} />
      <div className="grid shrink-0 grid-cols-2 gap-10">
        <PrimaryActionButton label="关闭" primary={false} onPressed={() => close()} />
        <PrimaryActionButton
          label="保存到相册"
          icon={SaveIcon}
          busy={scope.isBusy('save')}
          onPressed={() => void savePoster(scope, poster.current)}
        />
      </div>
    </div>
  );
});

/** Ignores the theme, because the poster is saved as a picture and shared. */
const Poster = ({ code, link, ref }: Invitation & { ref: Ref<HTMLDivElement> }) => {
  const own = loadCurrentUserRecord() && loadOwnDisplayInfo();
  const name = own ? own.nickname : 'Tavrel好友';
  return (
    <div
      ref={ref}
      className="flex shrink-0 flex-col items-center rounded-22 bg-linear-135 from-[#4b32b8] via-[#2b1b6b] via-50% to-[#140d33] px-20 py-22 text-center text-white"
    >
      <div className="flex w-full items-center gap-12 text-start">
        <PosterAvatar name={name} url={own?.avatar} />
        <div className="min-w-0">
          <p className="line-clamp-2 text-15 font-extrabold">{name}</p>
          <p className="mt-2 text-12 text-white/72">邀请你加入Tavrel</p>
        </div>
      </div>
      <p className="mt-20 text-[1.375rem] leading-[1.3] font-black">实力相伴，有人并肩</p>
      <p className="mt-6 mb-18 text-11 text-white/72">专业陪练 · 高质量陪玩 · 平台担保交易</p>
      <QrCodeBox text={link} size={156} label="推荐注册二维码" />
      <p className="mt-16 text-13 font-bold">扫码注册 · 邀请码 {code}</p>
      <p className="mt-4 text-10 text-white/66">注册后下载Tavrel App，用手机号短信登录</p>
    </div>
  );
};

/** Uses the cached file, because a cross-origin picture could not be drawn into the poster. */
function PosterAvatar({ name, url = '' }: { name: string; url?: string }) {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    if (!url) return;
    const request = { url, namespace: 'referral_avatar', scope: 'global' } as const;
    mediaCache.fetchCachedMedia(request).then(
      (file) => setAddress(file.address),
      () => undefined,
    );
  }, [url]);
  return (
    <span className="flex size-42 shrink-0 items-center justify-center overflow-hidden rounded-full bg-white/14 text-16 font-bold">
      {address ? <img src={address} alt="" className="size-full object-cover" /> : firstLetter(name, '友')}
    </span>
  );
}

const posterDialog = page(() => PosterDialog, 'dialog');

export const showReferralPoster = (invitation: Invitation) => push(posterDialog, invitation);
