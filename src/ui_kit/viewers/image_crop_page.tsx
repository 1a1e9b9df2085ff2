import { observer } from 'mobx-react-lite';
import type { LocalFile } from '@/platform/files';
import { PrimaryActionButton } from '../basics/action_buttons';
import { FootBar } from '../basics/foot_bar';
import { LoadingView } from '../basics/loading_view';
import { PageFrame } from '../basics/page_frame';
import type { PageView } from '../navigation';
import { useScreen } from '../screen_model';
import { type CropOptions, ImageCropScreen } from './image_crop_screen';
import { useZoom } from './zoom';

type CropParams = CropOptions & { picture: LocalFile };

export const ImageCropPage: PageView<CropParams, LocalFile> = observer(({ picture, close, ...options }) => {
  const screen = useScreen((scope) => new ImageCropScreen(scope, picture, options, close));
  const zoom = useZoom({ isCrop: true });
  const { title = '裁切图片', hint = '拖动或双指缩放，调整要保留的范围', aspectRatio, circular } = options;
  const corners = circular ? 'rounded-full' : 'rounded-[18px]';

  const confirm = () =>
    screen.confirm(zoom.content.current ? zoom.seen() : undefined, zoom.frame.current?.clientWidth ?? 0);

  return (
    <PageFrame
      title={title}
      subtitle={hint}
      className="p-24"
      foot={
        (screen.isLoading || screen.size) && (
          <FootBar>
            <PrimaryActionButton label="确认裁切" onPressed={confirm} busy={screen.isExporting} />
          </FootBar>
        )
      }
    >
      <div className="@container-size flex size-full items-center justify-center">
        {screen.isLoading ? (
          <LoadingView />
        ) : (
          <div
            ref={zoom.attach}
            data-testid="crop-frame"
            className={`relative touch-none overflow-hidden bg-surface select-none ${corners}`}
            style={{ width: `min(100cqw, 100cqh * ${aspectRatio})`, aspectRatio }}
            onWheel={zoom.onWheel}
          >
            {screen.size ? (
              <div ref={zoom.content} style={coverBox(screen.size.width / screen.size.height, aspectRatio)}>
                <img src={picture.address} alt="" draggable={false} className="size-full" />
              </div>
            ) : (
              <p className="flex size-full items-center justify-center text-13 text-tertiary">图片无法显示</p>
            )}
            <div
              className={`pointer-events-none absolute inset-0 border border-black/12 dark:border-white/24 ${corners}`}
            />
          </div>
        )}
      </div>
    </PageFrame>
  );
});

/** The smallest size that fills the frame. */
const coverBox = (pictureRatio: number, frameRatio: number) => ({
  aspectRatio: pictureRatio,
  ...(pictureRatio > frameRatio ? { height: '100%' } : { width: '100%' }),
});
