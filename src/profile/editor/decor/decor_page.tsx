import { observer } from 'mobx-react-lite';
import { useDeferredValue } from 'react';
import { imageCatalogue, type PresetImage, presetPicture } from '@/people/image_catalogue';
import type { ProfileImageKind } from '@/people/own_profile';
import { buildLoadFailureView, EmptyStateView } from '@/ui_kit/basics/empty_state';
import { Tappable } from '@/ui_kit/basics/tappable';
import { SegmentedTabs } from '@/ui_kit/chips/segmented_tabs';
import { CoverBackButton, CoverPage } from '@/ui_kit/cover_page';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { AvatarRing } from '@/ui_kit/motion/lights';
import { SkeletonBlock } from '@/ui_kit/motion/skeleton_block';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import PictureIcon from '~icons/ic/outline-image';
import SavingIcon from '~icons/ic/round-autorenew';
import CheckIcon from '~icons/ic/round-check';
import { isSamePicture, pictureNames } from '../picture_choice';
import { DecorPreview } from './decor_preview';
import { DecorScreen, decorKinds } from './decor_screen';

const previewHeight = () =>
  `calc(${Math.min(Math.max(screen.height * 0.33, 250), 310)}px + env(safe-area-inset-top, 0px))`;

/** Lets the user choose the decoration of their page. Each tap saves at once. */
export const DecorPage: PageView = observer(() => {
  const screen = useScreen((scope) => new DecorScreen(scope));
  // The hidden grids render after the first paint. Their pictures are then preloaded.
  const hasOthers = useDeferredValue(true, false);
  return (
    <CoverPage
      cover={<DecorPreview screen={screen} />}
      height={previewHeight()}
      overlap={20}
      title="个性装扮"
      bar={(isFilled) => <CoverBackButton isFilled={isFilled} />}
    >
      <div className="relative min-h-full rounded-t-20 bg-page-background px-16 pt-14 pb-[calc(env(safe-area-inset-bottom,0px)+28px)]">
        <SegmentedTabs
          items={decorKinds.map((value) => ({ value, label: pictureNames[value] }))}
          selectedValue={screen.current}
          onSelected={screen.show}
        />
        {decorKinds.map((kind) => (
          <div key={kind} hidden={kind !== screen.current} className="pt-16">
            {(hasOthers || kind === screen.current) && <DecorGrid screen={screen} kind={kind} />}
          </div>
        ))}
      </div>
    </CoverPage>
  );
});

const emptyTitles: Record<ProfileImageKind, string> = {
  avatar: '暂无头像装扮',
  profileCardCover: '暂无资料卡封面',
  momentsCover: '暂无社区封面',
};

interface GridProps {
  screen: DecorScreen;
  kind: ProfileImageKind;
}

const DecorGrid = observer(({ screen, kind }: GridProps) => {
  const { scope } = screen;
  const presets = imageCatalogue.imagesOf(kind);
  const isAvatar = kind === 'avatar';
  const look = isAvatar ? 'grid grid-cols-4 gap-x-10 gap-y-16' : 'grid grid-cols-2 gap-x-11 gap-y-13';
  if (presets?.length) {
    return (
      <div className={look}>
        {presets.map((preset, index) => {
          const tile = { screen, kind, preset, number: String(index + 1).padStart(2, '0') };
          return isAvatar ? (
            <AvatarTile key={preset.id} {...tile} />
          ) : (
            <CoverTile key={preset.id} {...tile} />
          );
        })}
      </div>
    );
  }
  if (scope.isBusy(kind)) {
    return (
      <div className={look}>
        {Array.from({ length: 8 }, (_, index) => (
          <SkeletonBlock
            key={index}
            className={isAvatar ? 'mx-auto size-68 rounded-full' : 'aspect-[1.36] rounded-14'}
          />
        ))}
      </div>
    );
  }
  const failure = scope.failure(kind);
  if (failure) return buildLoadFailureView({ message: failure, onRetry: screen.load, compact: true });
  return <EmptyStateView icon={PictureIcon} title={emptyTitles[kind]} compact />;
});

interface TileProps extends GridProps {
  preset: PresetImage;
  number: string;
}

const AvatarTile = observer(({ screen: { choice }, kind, preset, number }: TileProps) => {
  const isChosen = isSamePicture(preset, choice.pictureOf(kind));
  return (
    <Tappable
      aria-pressed={isChosen}
      onTap={() => choice.choose(kind, preset)}
      className={`flex flex-col items-center gap-6 text-10 transition-transform duration-240 ${
        isChosen ? 'scale-105 font-black text-accent' : 'font-medium text-secondary'
      }`}
    >
      <span className="relative">
        <AvatarRing size={64} active={isChosen}>
          <NetworkImageView
            {...presetPicture(kind, preset)}
            placeholder={<span className="block size-full bg-accent-tint" />}
            className="size-64"
          />
        </AvatarRing>
        {isChosen && <SelectedBadge saving={choice.isSaving(kind)} className="right-2 bottom-2" />}
      </span>
      头像 {number}
    </Tappable>
  );
});

const CoverTile = observer(({ screen: { choice }, kind, preset, number }: TileProps) => {
  const isChosen = isSamePicture(preset, choice.pictureOf(kind));
  return (
    <Tappable
      aria-pressed={isChosen}
      onTap={() => choice.choose(kind, preset)}
      className={`relative overflow-hidden rounded-14 bg-surface text-start inset-ring ${
        isChosen ? 'inset-ring-[2.5px] inset-ring-accent' : 'inset-ring-border'
      }`}
    >
      <span className={`block ${isChosen ? 'p-[2.5px] pb-0' : 'p-1 pb-0'}`}>
        <NetworkImageView
          {...presetPicture(kind, preset)}
          placeholder={<span className="block size-full bg-accent-tint" />}
          className="aspect-[1.72] rounded-t-12"
        />
      </span>
      {isChosen && <SelectedBadge saving={choice.isSaving(kind)} className="top-8 right-8" />}
      <span className="flex items-center justify-between px-10 py-7 text-11 font-bold">
        封面 {number}
        {isChosen && <span className="text-10 font-extrabold text-accent">使用中</span>}
      </span>
    </Tappable>
  );
});

const SelectedBadge = ({ saving, className }: { saving: boolean; className: string }) => (
  <span
    className={`absolute flex size-21 items-center justify-center rounded-full bg-accent text-white ${className}`}
  >
    {saving ? <SavingIcon className="turning size-14" /> : <CheckIcon className="size-14" />}
  </span>
);
