const MAX_SHARE_PERCENT = 98;

/** Reads a typed percentage. Undefined if it is not an integer within the limits. */
export function readPercent(text: string, most = MAX_SHARE_PERCENT): number | undefined {
  const value = Number(text);
  return Number.isInteger(value) && value >= 1 && value <= most ? value : undefined;
}

/** The owner's percentage, which must be at least one. Undefined if the others leave less. */
export function ownerRest(shares: readonly string[]): number | undefined {
  const percents = shares.map((text) => readPercent(text) ?? 100);
  const rest = percents.reduce((left, percent) => left - percent, 100);
  return rest >= 1 ? rest : undefined;
}
