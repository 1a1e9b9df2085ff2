import BrokenImageIcon from '~icons/ic/round-broken-image';
import { LoadingIndicator } from '../basics/loading_indicator';

/** Shown in a viewer until its picture has loaded. */
export const LoadingPicture = () => (
  <span className="flex size-full flex-col items-center justify-center gap-12 text-13">
    <LoadingIndicator className="text-white" spinning ringSize={28} />
    加载图片
  </span>
);

/** Shown in a viewer if its picture cannot be displayed. */
export const BrokenPicture = () => (
  <span className="flex size-full items-center justify-center">
    <BrokenImageIcon role="img" aria-label="图片暂时无法加载" className="size-44 text-white/60" />
  </span>
);
