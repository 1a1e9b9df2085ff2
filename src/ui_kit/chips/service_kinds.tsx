import VerifiedIcon from '~icons/ic/round-verified';

const kinds = {
  companion: { label: '陪', code: 'COMPANION', fill: 'from-[#ec4899] to-[#a855f7]' },
  coaching: { label: '练', code: 'COACHING', fill: 'from-[#ff8a00] to-[#ff4d1f]' },
  group: { label: '群聊', code: '', fill: 'from-[#735aff] to-[#ec4899]' },
};

export type ServiceTagKind = keyof typeof kinds;

const normalize = (serviceType: string) => serviceType.trim().toUpperCase();

/** The kind of a service type in the backend's words; none when the app has no tag for it. */
function kindOfServiceType(serviceType: string): ServiceTagKind | undefined {
  const code = normalize(serviceType);
  return (['companion', 'coaching'] as const).find((kind) => kinds[kind].code === code);
}

interface ServiceTypeIconProps {
  serviceType: string;
  size: number;
  /** A white ring for pictures on a coloured ground. */
  ringed?: boolean;
}

/** Stands in for a missing avatar or cover. */
export function ServiceTypeIcon({ serviceType, size, ringed = false }: ServiceTypeIconProps) {
  const inset = ringed ? Math.min(Math.max(size * 0.06, 1), 2) : 0;
  const picture = kindOfServiceType(serviceType) === 'companion' ? 'companion' : 'coaching';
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

export const ServiceKindTag = ({ kind, compact }: { kind: ServiceTagKind; compact?: boolean }) => (
  <span
    className={`shrink-0 rounded-4 bg-linear-to-r px-4 py-1 leading-[1.2] font-black text-white ${
      compact ? 'text-[0.65625rem]' : 'text-11'
    } ${kinds[kind].fill}`}
  >
    {kinds[kind].label}
  </span>
);

/** Tells that somebody offers services. */
export const ProviderMark = ({ size }: { size: number }) => (
  <VerifiedIcon width={size} height={size} className="shrink-0 text-accent" />
);

interface ServiceTagRowProps {
  /** In the backend's words; those without a tag are left out. */
  serviceTypes?: readonly string[];
  showMark?: boolean;
  showGroupTag?: boolean;
  compact?: boolean;
}

export function ServiceTagRow({ serviceTypes = [], showMark, showGroupTag, compact }: ServiceTagRowProps) {
  const tags = serviceTypes.map(kindOfServiceType).filter((kind) => kind !== undefined);
  if (!showMark && !showGroupTag && !tags.length) return null;
  return (
    <span className={`inline-flex shrink-0 items-center ${compact ? 'gap-4' : 'gap-6'}`}>
      {showMark && <ProviderMark size={compact ? 12 : 13} />}
      {showGroupTag && <ServiceKindTag kind="group" compact={compact} />}
      {tags.map((kind, index) => (
        <ServiceKindTag key={index} kind={kind} />
      ))}
    </span>
  );
}
