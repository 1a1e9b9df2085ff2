import '../motion/motion.css';
import type { Icon } from '../theme/icon';
import { firstLetter } from './first_letter';
import { NetworkImageView } from './network_image_view';

interface InitialAvatarProps {
  /** The id of the user or group. It finds the cached picture when the signed address changes. */
  id: string;
  name: string;
  url: string | undefined;
  size: number;
  /** Shown when there is no name: "友" for a friend, "群" for a group. */
  emptyLetter?: string;
  /** Replaces the letter. */
  icon?: Icon;
  /** Round by default. */
  radius?: number;
  /** The account whose cache keeps the picture; the active one by default. */
  accountId?: string;
}

/** The picture of a person or group, or the first letter of the name. */
export function InitialAvatar({
  id,
  name,
  url,
  size,
  emptyLetter = '友',
  icon: Drawing,
  radius = size / 2,
  accountId,
}: InitialAvatarProps) {
  const letter = (look: string) => (
    <span
      aria-hidden="true"
      className="flex size-full items-center justify-center bg-[color-mix(in_srgb,var(--color-accent)_16%,var(--color-surface))] leading-none font-bold text-accent"
      style={{ fontSize: size * 0.42 }}
    >
      <span className={`flex size-full items-center justify-center ${look}`}>
        {Drawing ? <Drawing className="size-1/2" /> : firstLetter(name, emptyLetter)}
      </span>
    </span>
  );
  return (
    <NetworkImageView
      url={url}
      namespace="avatar"
      cacheKey={id}
      scope="account"
      accountId={accountId}
      placeholder={letter('late')}
      fallback={letter('')}
      style={{ width: size, height: size, borderRadius: radius }}
    />
  );
}
