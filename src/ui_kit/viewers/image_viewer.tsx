import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import type { LocalFile } from '@/platform/files';
import BrokenImageIcon from '~icons/ic/round-broken-image';
import { LoadingIndicator } from '../basics/loading_indicator';
import { isHuge } from '../media/huge_pictures';
import type { PageView } from '../navigation';
import { useScreen } from '../screen_model';
import { saveImageToAlbum } from './album';
import { ViewedFile, type ViewedMedia } from './viewed_file';
import { ViewerBar, ViewerFrame } from './viewer_frame';
import { Zoomable } from './zoomable';

export const ImageViewer: PageView<ViewedMedia> = observer(({ close, ...media }) => {
  const screen = useScreen((scope) => new ViewedFile(scope, media, saveImageToAlbum));
  return (
    <ViewerFrame
      onClose={close}
      closeAt={120}
      onTap={(leave) => leave()}
      bar={(leave) => (
        <ViewerBar
          title={media.title ?? '图片'}
          onClose={leave}
          onSave={screen.save}
          isSaving={screen.isSaving}
          className="px-10 pt-18"
          titleClassName="inset-x-72 top-28"
        />
      )}
    >
      <Zoomable>
        <Picture screen={screen} />
      </Zoomable>
    </ViewerFrame>
  );
});

const Picture = observer(({ screen: { file, hasFailed, broken } }: { screen: ViewedFile }) => {
  const [loaded, setLoaded] = useState<LocalFile>();
  if (file && hasFailed)
    return <BrokenImageIcon aria-label="图片暂时无法加载" className="size-44 text-white/60" />;
  if (file)
    return (
      <>
        {loaded && <img src={loaded.address} alt="" draggable={false} className="size-full object-contain" />}
        {file !== loaded && (
          <img
            src={file.address}
            alt=""
            className="hidden"
            onLoad={({ currentTarget }) => (isHuge(currentTarget) ? broken() : setLoaded(file))}
            onError={broken}
          />
        )}
      </>
    );
  if (hasFailed) return <p className="text-13">图片暂时无法加载</p>;
  return (
    <p className="flex flex-col items-center gap-12 text-13">
      <LoadingIndicator className="text-white" spinning ringSize={28} />
      加载图片
    </p>
  );
});
