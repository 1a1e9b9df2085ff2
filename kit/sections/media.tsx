/*
 * Lays out avatars, game icons, a network image and a QR code with differing inputs, such as a
 * missing address, a blank name or an empty icon address, so the variants can be compared on one
 * screen. The button raises a counter that serves as the key of the picture group, so React
 * discards that group and mounts it afresh. The QR code stands outside the keyed group and keeps
 * its instance.
 */
import { useState } from 'react';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { GameIcon } from '@/ui_kit/media/game_icon';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { QrCodeBox } from '@/ui_kit/media/qr_code_box';
import { StackedGameIcons } from '@/ui_kit/media/stacked_game_icons';
import { SkeletonBlock } from '@/ui_kit/motion/skeleton_block';
import { brandColor } from '@/ui_kit/theme/palette';
import GroupIcon from '~icons/ic/round-group';
import lake from '../../sandbox/world/covers/lake.webp';

/**
 * Turns a root-relative path into an absolute address on the current origin; an address that is
 * already absolute comes back with its own host.
 */
const here = (path: string) => new URL(path, location.href).href;
const game = { id: '1', name: '星陨纪元', themeColor: brandColor, iconUrl: '' };
/**
 * The id must come after the spread, or the four entries would share the id '1' instead of getting
 * '0' to '3'.
 */
const games = [brandColor, '#ec4899', '#14a08f', '#ff6b35'].map((themeColor, index) => ({
  ...game,
  id: String(index),
  themeColor,
}));

const Pictures = () => (
  <>
    <div className="flex items-end gap-12">
      <InitialAvatar id="1" name="南枝" url={here('/assets/mock/avatars/user.png')} size={56} />
      <InitialAvatar id="2" name="南枝" url={undefined} size={56} />
      <InitialAvatar id="3" name="👩‍🚀 小北" url="https://nowhere.invalid/a.png" size={40} />
      <InitialAvatar id="4" name=" " url={undefined} size={28} />
      <InitialAvatar id="5" name="开黑群" url={undefined} size={48} icon={GroupIcon} radius={13} />
    </div>
    <div className="flex items-end gap-12">
      <GameIcon game={game} size={50} />
      <GameIcon game={{ ...game, id: '2', iconUrl: here('/assets/icons/service_companion.png') }} size={36} />
      <GameIcon game={{ ...game, name: '', themeColor: '#ff6b35' }} size={22} />
      <StackedGameIcons games={games} size={34} step={17} showsRest />
    </div>
    <NetworkImageView
      url={here(lake)}
      namespace="cover"
      className="h-160 w-full rounded-16"
      placeholder={<SkeletonBlock className="size-full" />}
    />
  </>
);

export default function Media() {
  const [round, setRound] = useState(0);
  return (
    <div className="flex flex-col gap-20 p-16">
      <PrimaryActionButton label="重新显示" onPressed={() => setRound(round + 1)} />
      <Pictures key={round} />
      <QrCodeBox text="https://example.com/invite?code=TAVREL2026" size={168} label="推荐注册二维码" />
    </div>
  );
}
