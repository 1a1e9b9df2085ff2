import './motion.css';

/** A grey placeholder for loading content. Pass its size and corners as classes. */
export const SkeletonBlock = ({ className }: { className: string }) => (
  <div aria-hidden="true" className={`skeleton shrink-0 ${className}`} />
);
