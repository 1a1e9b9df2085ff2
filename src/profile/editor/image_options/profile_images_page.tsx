import { observer } from 'mobx-react-lite';
import { type PresetImage, presetPicture } from '@/people/image_catalogue';
import { ownPicture, type ProfileImageKind } from '@/people/own_profile';
import { buildLoadFailureView, EmptyStateView } from '@/ui_kit/basics/empty_state';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { ProgressRing } from '@/ui_kit/basics/progress_ring';
import { Tappable } from '@/ui_kit/basics/tappable';
import { SegmentedTabs } from '@/ui_kit/chips/segmented_tabs';
import { profileCoverHeight } from '@/ui_kit/cover_page';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import type { Icon } from '@/ui_kit/theme/icon';
import { safeArea } from '@/ui_kit/theme/screen_measures';
import PictureIcon from '~icons/ic/outline-image';
import CheckIcon from '~icons/ic/round-check';
import CameraIcon from '~icons/ic/round-photo-camera';
import AlbumIcon from '~icons/ic/round-photo-library';
import { OwnAvatar } from '../../own_pictures';
import { isSamePicture, pictureNames } from '../picture_choice';
import { ProfileImagesScreen } from './profile_images_screen';

let statusBar: number | undefined;

/** The community cover extends below the status bar. */
function statusBarHeight(): number {
  statusBar ??= safeArea('top');
  return statusBar;
}

/** Width divided by height, as the picture is shown. */
const ratioOf: Record<ProfileImageKind, () => number> = {
  avatar: () => 1,
  profileCardCover: () => screen.width / profileCoverHeight(),
  momentsCover: () => screen.width / (316 + statusBarHeight()),
};

const cropOf = (kind: ProfileImageKind) => ({
  aspectRatio: ratioOf[kind](),
  circular: kind === 'avatar',
  outputWidth: kind === 'avatar' ? 512 : 1280,
  fileNamePrefix: { avatar: 'avatar', profileCardCover: 'profile_cover', momentsCover: 'moments_cover' }[
    kind
  ],
});

const kindsOf: Record<'avatar' | 'cover', readonly ProfileImageKind[]> = {
  avatar: ['avatar'],
  cover: ['profileCardCover', 'momentsCover'],
};

export const ProfileImagesPage: PageView<{ kind: 'avatar' | 'cover' }> = observer(({ kind }) => {
  const screen = useScreen((scope) => new ProfileImagesScreen(scope, kindsOf[kind]));
  return (
    <PageFrame title={kind === 'avatar' ? '头像' : '封面'} className="scroll-y pb-safe">
      <div className="flex flex-col gap-16 px-16 pt-8 pb-24">
        {screen.kinds.length > 1 && (
          <SegmentedTabs
            items={screen.kinds.map((value) => ({ value, label: pictureNames[value] }))}
            selectedValue={screen.current}
            onSelected={screen.show}
          />
        )}
        <Preview screen={screen} />
        <Presets screen={screen} />
      </div>
    </PageFrame>
  );
});

const Preview = observer(({ screen }: { screen: ProfileImagesScreen }) => {
  const { current, choice, profile } = screen;
  const isAvatar = current === 'avatar';
  const picture = {
    ...ownPicture(profile, current, choice.pictureOf(current).url),
    placeholder: <PicturePlaceholder />,
  };
  const albumButton = (
    <SourceButton
      icon={AlbumIcon}
      label="相册"
      primary
      onTap={() => screen.takeOwn(cropOf(current), false)}
      disabled={Boolean(screen.uploading)}
      progress={screen.uploading === current ? (screen.progress ?? 0.04) : undefined}
    />
  );
  if (isAvatar) {
    return (
      <div className="flex flex-col items-center gap-14 rounded-16 border bg-surface p-16">
        <NetworkImageView {...picture} className="size-[clamp(96px,62vw-20px,170px)] rounded-full" />
        <div className="flex gap-8">
          <SourceButton
            icon={CameraIcon}
            label="拍照"
            onTap={() => screen.takeOwn(cropOf(current), true)}
            disabled={Boolean(screen.uploading)}
          />
          {albumButton}
        </div>
      </div>
    );
  }
  return (
    <div
      className="relative isolate overflow-hidden rounded-16 bg-surface"
      style={{ aspectRatio: ratioOf[current]() }}
    >
      <NetworkImageView {...picture} className="size-full [&>img]:object-top" />
      <CoverLook screen={screen} />
      <div className={`absolute right-12 ${current === 'momentsCover' ? 'top-12' : 'bottom-12'}`}>
        {albumButton}
      </div>
    </div>
  );
});

const PicturePlaceholder = () => (
  <span className="flex size-full items-center justify-center bg-linear-to-br from-header-gradient-top to-accent/30 text-accent">
    <PictureIcon className="size-32" />
  </span>
);

/** The user's avatar and name on top of the cover, as on their page. */
const CoverLook = observer(({ screen }: { screen: ProfileImagesScreen }) => {
  const { profile, current } = screen;
  const isCard = current === 'profileCardCover';
  return (
    <div
      className={`absolute inset-0 flex items-end gap-10 bg-linear-[#00000057,transparent_42%,#0000008f] px-14 pb-12 text-white ${
        isCard ? 'pe-100' : 'flex-row-reverse'
      }`}
    >
      <OwnAvatar profile={profile} size={isCard ? 48 : 40} />
      <span
        className={`min-w-0 truncate pb-8 font-bold [text-shadow:0_1px_6px_#00000073] ${isCard ? 'text-15' : 'text-14'}`}
      >
        {profile?.nickname || '未设置昵称'}
      </span>
    </div>
  );
});

interface SourceButtonProps {
  icon: Icon;
  label: string;
  primary?: boolean;
  disabled: boolean;
  progress?: number;
  onTap: () => void;
}

const SourceButton = ({ icon: Drawing, label, primary, disabled, progress, onTap }: SourceButtonProps) => (
  <Tappable
    label={label}
    disabled={disabled}
    onTap={onTap}
    className={`tap flex min-h-34 items-center gap-5 rounded-full px-12 text-12 font-bold text-white ${
      primary ? 'bg-accent' : 'bg-[#5c5c72]'
    }`}
  >
    {progress === undefined ? (
      <Drawing className="size-15" />
    ) : (
      <ProgressRing progress={progress} size={15} strokeWidth={2} />
    )}
    {label}
  </Tappable>
);

const Presets = observer(({ screen }: { screen: ProfileImagesScreen }) => {
  const { current, presets, scope } = screen;
  const title = `预设${pictureNames[current]}`;
  return (
    <section>
      <div className="mb-10 flex items-baseline justify-between">
        <h2 className="text-13 font-bold">{title}</h2>
        <span className="text-12 text-secondary tabular-nums">{presets?.length ?? 0} 个</span>
      </div>
      {presets?.length ? (
        <div className={`grid gap-10 ${current === 'avatar' ? 'grid-cols-4' : 'grid-cols-2'}`}>
          {presets.map((preset) => (
            <PresetTile key={preset.id} screen={screen} preset={preset} />
          ))}
        </div>
      ) : scope.isBusy(current) ? (
        <div className="flex h-140 items-center justify-center">
          <LoadingIndicator />
        </div>
      ) : scope.failure(current) ? (
        buildLoadFailureView({ message: scope.failure(current), onRetry: screen.load, compact: true })
      ) : (
        <EmptyStateView icon={PictureIcon} title={`暂时没有可用的${title}`} compact />
      )}
    </section>
  );
});

const PresetTile = observer(({ screen, preset }: { screen: ProfileImagesScreen; preset: PresetImage }) => {
  const { current, choice } = screen;
  const isChosen = isSamePicture(preset, choice.pictureOf(current));
  const isAvatar = current === 'avatar';
  return (
    <Tappable
      data-testid={`profile-image-option-${preset.id}`}
      label={`${pictureNames[current]} ${preset.id}`}
      aria-pressed={isChosen}
      onTap={() => choice.choose(current, preset)}
      className={`relative overflow-hidden ${isAvatar ? 'rounded-full' : 'rounded-14'}`}
      style={{ aspectRatio: ratioOf[current]() }}
    >
      <NetworkImageView
        {...presetPicture(current, preset)}
        placeholder={<span className="block size-full bg-accent-tint" />}
        className="size-full"
      />
      <span
        className={`absolute inset-0 flex items-center justify-center rounded-[inherit] ${
          isChosen ? 'border-2 border-accent bg-accent/22' : 'border'
        }`}
      >
        {isChosen && (
          <span className="flex size-26 items-center justify-center rounded-full bg-accent text-on-accent">
            <CheckIcon className="size-16" />
          </span>
        )}
      </span>
    </Tappable>
  );
});
