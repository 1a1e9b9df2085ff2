import '../motion/motion.css';
import { LottieAnimation } from '../motion/lottie_animation';

interface LoadingViewProps {
  /** The width of the animation. */
  size?: number;
  caption?: string;
  /** Centres it in the available space. */
  fill?: boolean;
}

/** The large loading indicator for a page or panel without content yet. */
export const LoadingView = ({ size = 48, caption, fill = true }: LoadingViewProps) => (
  <div
    role="status"
    aria-label={caption ?? '加载中'}
    className={`late flex flex-col items-center justify-center gap-8 ${fill ? 'size-full grow' : ''}`}
  >
    <div style={{ width: size, height: size * 1.125 }}>
      <LottieAnimation src="/assets/lottie/Shapes_changing_preloader.json" className="size-full" />
    </div>
    {caption && <p className="grounded text-13 font-medium text-tertiary">{caption}</p>}
  </div>
);
