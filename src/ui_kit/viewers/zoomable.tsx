import { type ReactNode, useEffect } from 'react';
import { useZoom } from './zoom';

/** A picture that can be zoomed. The zoom is reset when it is no longer visible. */
export function Zoomable({ isCurrent = true, children }: { isCurrent?: boolean; children: ReactNode }) {
  const { attach, content, onWheel, reset } = useZoom();
  useEffect(() => {
    if (!isCurrent) reset();
  }, [isCurrent, reset]);
  return (
    <div ref={attach} className="size-full overflow-hidden" onWheel={onWheel}>
      <div ref={content} className="flex size-full items-center justify-center">
        {children}
      </div>
    </div>
  );
}
