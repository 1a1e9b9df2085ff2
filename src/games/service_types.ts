/** What providers offer: to play along with somebody, or to teach them. In the order in which they stand. */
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

/** Reads the backend's word for a service; none for one that the app does not know. */
export const serviceTypeOf = (text: string): ServiceType | undefined =>
  serviceTypes.find((type) => type === text.trim().toUpperCase());

/** Services that the app does not know look like coaching. */
const lookOf = (text: string) => looks[serviceTypeOf(text) ?? 'COACHING'];

export const serviceTypeAccentColor = (text: string): string => lookOf(text).color;

export const serviceTypeGradient = (text: string): string => lookOf(text).gradient;

/** "陪" or "练"; `fallback` is for services that the app does not know. */
export function serviceTypeShortLabel(text: string, fallback = text): string {
  const type = serviceTypeOf(text);
  return type ? looks[type].label : fallback;
}
