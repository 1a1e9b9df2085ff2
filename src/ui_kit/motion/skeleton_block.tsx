import './motion.css';

/** A grey block in place of what is loading. Size and corners come from the classes. */
export const SkeletonBlock = ({ className }: { className: string }) => (
  <div aria-hidden="true" className={`skeleton shrink-0 ${className}`} />
);
