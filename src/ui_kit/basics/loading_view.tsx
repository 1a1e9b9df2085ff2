import '../motion/motion.css';
import { LottieAnimation } from '../motion/lottie_animation';

interface LoadingViewProps {
  /** The width of the drawing. */
  size?: number;
  caption?: string;
  /** Centres it in all the space there is. */
  fill?: boolean;
}

/** The large waiting sign of a page or panel that has no content yet. */
export const LoadingView = ({ size = 48, caption, fill = true }: LoadingViewProps) => (
  <div
    role="status"
    aria-label={caption ?? '加载中'}
    className={`late flex flex-col items-center justify-center gap-8 ${fill ? 'size-full grow' : ''}`}
  >
    <div style={{ width: size, height: size * 1.125 }}>
      <LottieAnimation src="/assets/lottie/Shapes_changing_preloader.json" className="size-full" />
    </div>
    {caption && <p className="text-13 font-medium text-tertiary">{caption}</p>}
  </div>
);
