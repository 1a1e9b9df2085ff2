import { observer } from 'mobx-react-lite';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import type { LocalFile } from '@/platform/files';
import { useKeys } from '../inputs/use_keys';
import type { PageView } from '../navigation';
import { useScreen } from '../screen_model';
import { saveImageToAlbum } from './album';
import { saveShown } from './save_shown';
import { ViewerBar, ViewerFrame } from './viewer_frame';
import { Zoomable } from './zoomable';

export interface GalleryItem {
  title: string;
  /** Renders the picture, which gets the whole screen. */
  buildContent: () => ReactNode;
  /** Set if the picture can be saved. */
  fetchFile?: () => Promise<LocalFile>;
}

interface GalleryParams {
  items: readonly GalleryItem[];
  initialIndex: number;
}

export const GalleryViewer: PageView<GalleryParams> = observer(({ items, initialIndex, close }) => {
  const scope = useScreen((scope) => scope);
  const pager = useRef<HTMLDivElement>(null);
  const [index, setIndex] = useState(initialIndex);
  const { title, fetchFile } = items[index]!;

  const shown = useRef(initialIndex);
  // Runs again after another page has covered this one.
  useLayoutEffect(() => {
    pager.current!.scrollLeft = shown.current * pager.current!.clientWidth;
  }, []);
  useKeys(pager, (key) => {
    const way = { ArrowLeft: -1, ArrowRight: 1 }[key];
    if (way) pager.current!.scrollBy({ left: way * pager.current!.clientWidth, behavior: 'smooth' });
  });

  const save = () => fetchFile && saveShown(scope, async () => saveImageToAlbum(await fetchFile()));

  return (
    <ViewerFrame
      onClose={close}
      closeAt={96}
      isLight
      onTap={close}
      bar={
        <ViewerBar
          title={items.length > 1 ? `${title}  ${index + 1}/${items.length}` : title}
          onClose={close}
          onSave={fetchFile && save}
          isSaving={scope.isBusy('save')}
          className="px-12 pt-8"
          titleClassName="inset-x-64 top-18"
        />
      }
    >
      <div
        ref={pager}
        data-testid="gallery"
        className="no-scrollbar flex size-full snap-x snap-mandatory overflow-x-auto overflow-y-hidden"
        onScroll={({ currentTarget }) => {
          shown.current = Math.round(currentTarget.scrollLeft / currentTarget.clientWidth);
          setIndex(shown.current);
        }}
      >
        {items.map((item, place) => (
          <div key={place} className="size-full shrink-0 snap-center snap-always">
            {Math.abs(place - index) < 2 && (
              <Zoomable isCurrent={place === index}>{item.buildContent()}</Zoomable>
            )}
          </div>
        ))}
      </div>
    </ViewerFrame>
  );
});
