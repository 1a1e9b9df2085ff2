const MAX_SHARE_PERCENT = 98;

/** A whole percentage as somebody typed it, if it can be one. */
export function readPercent(text: string, most = MAX_SHARE_PERCENT): number | undefined {
  const value = Number(text);
  return Number.isInteger(value) && value >= 1 && value <= most ? value : undefined;
}

/** What is left for the owner, who keeps at least one percent. */
export function ownerRest(ratios: readonly string[]): number | undefined {
  const percents = ratios.map((text) => readPercent(text) ?? 100);
  const rest = percents.reduce((left, percent) => left - percent, 100);
  return rest >= 1 ? rest : undefined;
}
