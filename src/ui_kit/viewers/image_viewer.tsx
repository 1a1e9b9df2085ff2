import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import type { LocalFile } from '@/platform/files';
import { isHuge } from '@/platform/huge_pictures';
import type { PageView } from '../navigation';
import { useScreen } from '../screen_model';
import { saveImageToAlbum } from './album';
import { BrokenPicture, LoadingPicture } from './picture_states';
import { ViewedFile, type ViewedMedia } from './viewed_file';
import { ViewerBar, ViewerFrame } from './viewer_frame';
import { Zoomable } from './zoomable';

export const ImageViewer: PageView<ViewedMedia> = observer(({ close, ...media }) => {
  const screen = useScreen((scope) => new ViewedFile(scope, media, close, saveImageToAlbum));
  return (
    <ViewerFrame
      onClose={close}
      closeAt={120}
      onTap={close}
      bar={
        <ViewerBar
          title={media.title ?? '图片'}
          onClose={close}
          onSave={screen.save}
          isSaving={screen.isSaving}
          className="px-10 pt-18"
          titleClassName="inset-x-72 top-28"
        />
      }
    >
      <Zoomable>
        <Picture screen={screen} />
      </Zoomable>
    </ViewerFrame>
  );
});

const Picture = observer(({ screen: { file, hasFailed, broken } }: { screen: ViewedFile }) => {
  const [loaded, setLoaded] = useState<LocalFile>();
  // A thumbnail stays if only the full picture is broken.
  if (file && hasFailed && !loaded) return <BrokenPicture />;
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
  return <LoadingPicture />;
});
