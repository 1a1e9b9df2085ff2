import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { RetryPill } from '@/ui_kit/basics/empty_state';
import { Tappable } from '@/ui_kit/basics/tappable';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import UploadIcon from '~icons/ic/round-add-photo-alternate';
import CheckIcon from '~icons/ic/round-check';
import { type CoverPreset, coverPresets, ProviderCoverView } from '../../public/provider_cover';
import type { CoverSource, PageEditorScreen } from './page_editor_screen';

interface PanelProps {
  screen: PageEditorScreen;
}

const sources: [CoverSource, string][] = [
  ['custom', '自定义'],
  ['preset', '默认'],
  ['certified', '头像认证'],
];

export const CoverPanel = observer(({ screen }: PanelProps) => (
  <>
    <div className="mb-14 flex flex-wrap gap-8">
      {sources.map(([source, label]) => {
        const isCurrent = source === screen.coverSource;
        return (
          <Tappable
            key={source}
            aria-pressed={isCurrent}
            onTap={() => screen.showCovers(source)}
            quiet={isCurrent}
            className={`tap min-h-32 rounded-full border px-14 text-12 ${
              isCurrent
                ? 'border-accent bg-(--color-accent)/14 font-bold text-accent'
                : 'font-semibold text-secondary'
            }`}
          >
            {label}
          </Tappable>
        );
      })}
    </div>
    {screen.coverSource === 'custom' && <CustomCover screen={screen} />}
    {screen.coverSource === 'preset' && (
      <div className="grid grid-cols-2 gap-x-10 gap-y-12">
        {coverPresets.map((preset) => (
          <PresetTile
            key={preset.key}
            preset={preset}
            selected={preset.key === screen.cover.coverAssetId}
            onTap={() => screen.choosePreset(preset.key)}
          />
        ))}
      </div>
    )}
    {screen.coverSource === 'certified' && <CertifiedPhotos screen={screen} />}
  </>
));

const CustomCover = observer(({ screen }: PanelProps) => {
  const { coverAssetId, coverOssId } = screen.cover;
  return (
    <>
      <PrimaryActionButton
        icon={UploadIcon}
        label="上传自定义封面"
        onPressed={screen.uploadCover}
        busy={screen.isBusy}
      />
      {!coverAssetId && coverOssId && (
        <figure className="mt-14">
          <figcaption className="mb-8 text-12 font-semibold text-secondary">当前自定义封面</figcaption>
          <ProviderCoverView cover={screen.cover} className="aspect-video w-full rounded-16" />
        </figure>
      )}
    </>
  );
});

const ChosenMark = ({ className }: { className: string }) => (
  <span
    className={`absolute flex size-20 items-center justify-center rounded-full bg-white text-[#7c3aed] shadow-float ${className}`}
  >
    <CheckIcon className="size-14" />
  </span>
);

interface TileProps {
  label: string;
  selected: boolean;
  onTap: () => void;
  className: string;
  children: ReactNode;
}

/** The thicker border of the selected tile does not move its content. */
const CoverTile = ({ label, selected, onTap, className, children }: TileProps) => (
  <Tappable
    label={label}
    aria-pressed={selected}
    onTap={onTap}
    className={`relative overflow-hidden after:absolute after:inset-0 after:rounded-[inherit] ${className} ${
      selected ? 'after:border-2 after:border-accent' : 'after:border'
    }`}
  >
    {children}
  </Tappable>
);

interface PresetTileProps {
  preset: CoverPreset;
  selected: boolean;
  onTap: () => void;
}

const PresetTile = ({ preset: { key, label }, selected, onTap }: PresetTileProps) => (
  <CoverTile
    label={label}
    selected={selected}
    onTap={onTap}
    className="flex aspect-[1.38] flex-col rounded-[15px] bg-page-background"
  >
    <ProviderCoverView
      cover={{ coverAssetId: key, coverOssId: undefined, coverUrl: '' }}
      className="min-h-0 w-full grow"
    />
    {selected && <ChosenMark className="top-7 right-7" />}
    <span className="flex items-center justify-between px-10 py-7 text-12 font-semibold">
      {label}
      {selected && <span className="text-10 font-bold text-accent">使用中</span>}
    </span>
  </CoverTile>
);

const CertifiedPhotos = observer(({ screen }: PanelProps) => {
  const { certifiedPhotos: photos, cover, scope, load } = screen;
  if (!photos && scope.failure('photos')) {
    return (
      <div className="py-24">
        <RetryPill message="认证图片加载失败" onRetry={load} />
      </div>
    );
  }
  if (!photos?.length) {
    return (
      <p className="py-24 text-center text-12 text-secondary">
        {photos ? '暂无已通过的头像本人认证图片' : '正在加载认证图片…'}
      </p>
    );
  }
  return (
    <div className="grid grid-cols-3 gap-8">
      {photos.map((photo, place) => {
        const isChosen = !cover.coverAssetId && cover.coverOssId === photo.id;
        return (
          <CoverTile
            key={photo.id}
            label={`头像本人 ${place + 1}`}
            selected={isChosen}
            onTap={() => screen.choosePhoto(photo)}
            className="aspect-square rounded-[13px]"
          >
            <NetworkImageView
              url={photo.url}
              namespace="provider_certified_avatar"
              cacheKey={photo.id}
              className="size-full"
            />
            <span className="absolute top-0 left-0 rounded-br-10 bg-linear-to-r from-[#7c3aed] to-[#db2777] px-6 py-3 text-[0.5625rem] leading-none font-bold text-white">
              头像本人
            </span>
            {isChosen && <ChosenMark className="right-5 bottom-5" />}
          </CoverTile>
        );
      })}
    </div>
  );
});
