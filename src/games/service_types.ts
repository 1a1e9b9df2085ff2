/** The services of providers, playing along or coaching, in display order. */
const looks = {
  COMPANION: {
    label: '陪',
    color: 'var(--color-companion)',
    gradient: 'linear-gradient(90deg, #ec4899, #a855f7)',
  },
  COACHING: {
    label: '练',
    color: 'var(--color-coaching)',
    gradient: 'linear-gradient(90deg, #ff8a00, #ff4d1f)',
  },
};

export type ServiceType = keyof typeof looks;

export const serviceTypes = Object.keys(looks) as ServiceType[];

/** Returns undefined for services that the app does not know. */
export const serviceTypeOf = (text: string): ServiceType | undefined =>
  serviceTypes.find((type) => type === text.trim().toUpperCase());

/** Unknown services look like coaching. */
const lookOf = (text: string) => looks[serviceTypeOf(text) ?? 'COACHING'];

export const serviceTypeAccentColor = (text: string): string => lookOf(text).color;

export const serviceTypeGradient = (text: string): string => lookOf(text).gradient;

/** "陪" or "练", or `fallback` for unknown services. */
export function serviceTypeShortLabel(text: string, fallback = text): string {
  const type = serviceTypeOf(text);
  return type ? looks[type].label : fallback;
}
