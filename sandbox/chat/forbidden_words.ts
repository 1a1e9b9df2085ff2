/** Words that lead users away from the platform. Apps compare the version to their cached list. */
const list = {
  version: '3',
  tip: '请保持平台内沟通，谨防受骗，如有违规请',
  words: ['加我vx', '加微信', '微信转账', '私下转账', '私下交易', '加我qq', '线下付款'],
};

export const forbiddenWordsSince = (version: string) =>
  version === list.version ? { version, tip: list.tip, changed: false } : { ...list, changed: true };
