import VerifiedIcon from '~icons/ic/round-verified';
import { serviceTypeGradient, serviceTypeOf, serviceTypeShortLabel } from './service_types';

interface ServiceTypeIconProps {
  serviceType: string;
  size: number;
  /** Adds a white ring, for coloured backgrounds. */
  ringed?: boolean;
}

/** A placeholder for a missing avatar or cover. */
export function ServiceTypeIcon({ serviceType, size, ringed = false }: ServiceTypeIconProps) {
  const inset = ringed ? Math.min(Math.max(size * 0.06, 1), 2) : 0;
  const picture = serviceTypeOf(serviceType) === 'COMPANION' ? 'companion' : 'coaching';
  return (
    <span
      className={`block shrink-0 ${ringed ? 'bg-white/85' : ''}`}
      style={{ width: size, height: size, padding: inset, borderRadius: size * 0.28 }}
    >
      <img
        src={`/assets/icons/service_${picture}.png`}
        alt=""
        className="size-full object-cover"
        style={{ borderRadius: size * 0.28 - inset }}
      />
    </span>
  );
}

interface KindTagProps {
  label: string;
  gradient: string;
  compact?: boolean;
}

const KindTag = ({ label, gradient, compact }: KindTagProps) => (
  <span
    className={`shrink-0 rounded-4 px-4 py-1 leading-[1.2] font-black text-white ${
      compact ? 'text-[0.65625rem]' : 'text-11'
    }`}
    style={{ backgroundImage: gradient }}
  >
    {label}
  </span>
);

/** The verified badge of a provider. */
export const ProviderMark = ({ size }: { size: number }) => (
  <VerifiedIcon width={size} height={size} className="shrink-0 text-accent" />
);

interface ServiceTagRowProps {
  /** The backend's service types. Those without a tag are left out. */
  serviceTypes?: readonly string[];
  /** Shows the provider badge before the services. */
  showMark?: boolean;
  showGroupTag?: boolean;
  compact?: boolean;
}

export function ServiceTagRow({ serviceTypes = [], showMark, showGroupTag, compact }: ServiceTagRowProps) {
  const tags = serviceTypes.filter((type) => serviceTypeOf(type));
  if (!showGroupTag && !tags.length) return null;
  return (
    <span className={`inline-flex shrink-0 items-center ${compact ? 'gap-4' : 'gap-6'}`}>
      {showMark && tags.length > 0 && <ProviderMark size={compact ? 12 : 13} />}
      {showGroupTag && (
        <KindTag label="群聊" gradient="var(--background-image-brand-gradient)" compact={compact} />
      )}
      {tags.map((type) => (
        <KindTag key={type} label={serviceTypeShortLabel(type)} gradient={serviceTypeGradient(type)} />
      ))}
    </span>
  );
}
