import { observer } from 'mobx-react-lite';
import { type Ref, useRef } from 'react';
import type { GroupProfile } from '@/chat_service/groups/group_reads';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import { QrCodeBox } from '@/ui_kit/media/qr_code_box';
import type { PageView } from '@/ui_kit/navigation';
import { copyTextWithToast } from '@/ui_kit/overlays/copy_text';
import { type ScreenScope, useScreen } from '@/ui_kit/screen_model';
import { saveAsPicture } from '@/ui_kit/viewers/save_as_picture';
import LinkIcon from '~icons/ic/outline-content-copy';
import SaveIcon from '~icons/ic/outline-download';
import { OpenGroup } from '../open_group';

export const GroupQrPage: PageView<{ groupId: string }> = observer(({ groupId, close }) => {
  const { scope, group } = useScreen((scope) => {
    const group = new OpenGroup(scope, groupId, { onGone: close });
    return { scope, group, load: group.load };
  });
  const card = useRef<HTMLDivElement>(null);
  const { info, detail } = group;
  return (
    <PageFrame title="群二维码" className="scroll-y">
      {info && detail ? (
        <div className="flex flex-col items-center gap-20 px-16 pt-16 pb-[calc(env(safe-area-inset-bottom,0px)+24px)]">
          <GroupQrCard group={info} groupNo={detail.groupNo} link={detail.inviteUrl ?? ''} ref={card} />
          <div className="grid w-full max-w-320 grid-cols-2 gap-12">
            <PrimaryActionButton
              label="复制链接"
              icon={LinkIcon}
              primary={false}
              onPressed={() => copyTextWithToast(detail.inviteUrl ?? '', '入群链接已复制')}
            />
            <PrimaryActionButton
              label="保存图片"
              icon={SaveIcon}
              busy={scope.isBusy('save')}
              onPressed={() => void saveCard(scope, card.current)}
            />
          </div>
        </div>
      ) : (
        <AwaitedView loadingText="加载群资料" failure={group.failure} onRetry={group.reload} />
      )}
    </PageFrame>
  );
});

const saveCard = (scope: ScreenScope, card: HTMLElement | null) =>
  saveAsPicture(scope, card, {
    fileName: 'kelvaro_group_qr',
    missing: '二维码尚未准备好',
    failed: '二维码图片生成失败',
    saved: '群二维码已保存到相册',
  });

interface GroupQrCardProps {
  group: GroupProfile;
  groupNo: string;
  link: string;
  ref: Ref<HTMLDivElement>;
}

/** Light in both themes, as it is saved and shared as a picture. */
const GroupQrCard = ({ group, groupNo, link, ref }: GroupQrCardProps) => (
  <div
    ref={ref}
    className="flex w-320 max-w-full flex-col items-center rounded-[24px] bg-white px-22 pt-22 pb-20 text-[#18182a] shadow-[0_8px_24px_#00000014]"
  >
    <div className="mb-16 flex w-full items-center gap-12">
      <InitialAvatar
        id={group.groupId}
        name={group.name}
        url={group.faceUrl}
        size={50}
        radius={14}
        emptyLetter="群"
      />
      <div className="min-w-0 flex-1">
        <p className="line-clamp-4 text-16 font-extrabold wrap-anywhere">{group.name}</p>
        <p className="mt-2 text-12 text-[#6f6f84] tabular-nums">群号 {groupNo}</p>
      </div>
    </div>
    <QrCodeBox text={link} size={220} label="群二维码" />
    <p className="mt-10 text-14 font-bold">扫一扫二维码，加入群聊</p>
    <p className="mt-4 text-center text-12 text-balance text-[#6f6f84]">支持Tavrel App、微信或手机相机扫码</p>
  </div>
);
