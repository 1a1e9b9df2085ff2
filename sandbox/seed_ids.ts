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
 * The id of something that is there from the start. It is the same at every start, because browsers keep
 * lists and pictures under it. The ids of one kind follow one another, like those of `world.newId()`.
 */
export const seedId = (kind: (typeof kinds)[number], index: number): string =>
  String(1720458630000000001n + BigInt(kinds.indexOf(kind)) * 1_000_000n + BigInt(index));
