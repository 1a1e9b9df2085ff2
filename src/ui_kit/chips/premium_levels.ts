export type PremiumLevel = 'S' | 'A' | 'B';

/** The level of an account number from the backend's name for it; "A" if unknown. */
export function normalizePremiumLevel(level = ''): PremiumLevel {
  const initial = level.trim().toUpperCase()[0];
  return initial === 'S' || initial === 'B' ? initial : 'A';
}

interface PremiumPalette {
  accent: string;
  glows: readonly [Glow, Glow];
  /** The background at the top of the shop. */
  heroTop: string;
  heroBottom: string;
}

interface Glow {
  color: string;
  opacity: number;
}

const palettes: Record<PremiumLevel, PremiumPalette> = {
  S: {
    accent: '#b98a32',
    glows: [
      { color: '#f5c453', opacity: 0.34 },
      { color: '#fb923c', opacity: 0.22 },
    ],
    heroTop: '#1a140c',
    heroBottom: '#24180f',
  },
  A: {
    accent: '#c53a58',
    glows: [
      { color: '#fb7185', opacity: 0.34 },
      { color: '#ef4444', opacity: 0.2 },
    ],
    heroTop: '#1c0a10',
    heroBottom: '#2a1018',
  },
  B: {
    accent: '#8b6ad8',
    glows: [
      { color: '#a78bfa', opacity: 0.42 },
      { color: '#ec4899', opacity: 0.22 },
    ],
    heroTop: '#16102c',
    heroBottom: '#241848',
  },
};

/** The colours of the shop for account numbers, and of the frame around one. */
export const premiumLevelPalette = (level?: string) => palettes[normalizePremiumLevel(level)];
