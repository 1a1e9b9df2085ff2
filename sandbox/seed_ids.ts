const kinds = [
  'game',
  'zone',
  'packageTemplate',
  'packageGroup',
  'authorization',
  'badge',
  'userBadge',
  'badgeApplication',
  'moment',
  'notice',
  'order',
  'quote',
  'penalty',
  'gift',
  'stickerPack',
  'memberPlan',
  'premiumNumber',
  'application',
  'intent',
  'contract',
  'presetImage',
  'report',
  'comment',
  'interaction',
  'shortVideo',
  'savedMessage',
] as const;

/**
 * The id of a seeded record. It is the same at every start, because browsers cache lists and pictures by id. The ids
 * of one kind are consecutive, like those of `world.newId()`.
 */
export const seedId = (kind: (typeof kinds)[number], index: number): string =>
  String(1720458630000000001n + BigInt(kinds.indexOf(kind)) * 1_000_000n + BigInt(index));
