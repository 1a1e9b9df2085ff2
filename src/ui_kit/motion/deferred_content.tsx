import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useState } from 'react';
import { useLayer } from '../navigation';

interface DeferredContentProps {
  children: ReactNode;
  placeholder: ReactNode;
}

/** Renders heavy content only after the page's entrance, to keep the animation smooth. */
export const DeferredContent = observer(({ children, placeholder }: DeferredContentProps) => {
  const layer = useLayer();
  const arrived = !layer || layer.phase === 'open';
  const [ready, setReady] = useState(false);
  useEffect(() => {
    if (arrived) setReady(true);
  }, [arrived]);
  return ready ? children : placeholder;
});
