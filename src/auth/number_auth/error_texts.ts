/**
 * Translates the carrier's error codes into advice shown to the user. A code missing from the
 * table gives undefined, and NumberLogin then uses a general sentence of its own, which differs
 * between checking and logging in.
 */
const UNKNOWN_CARRIER = '暂时无法识别运营商';
const NUMBER_FAILED = '获取本机号码失败，请稍后重试';
const MAINTENANCE = '运营商服务维护中，请稍后重试或使用验证码登录';

/** Advice for the carrier's error codes. */
const TEXTS: Record<string, string> = {
  600004: `${UNKNOWN_CARRIER}，请关闭 Wi-Fi、使用移动数据后重试`,
  600005: '当前设备环境存在安全风险，请使用验证码登录',
  600007: '未检测到 SIM 卡，请插入手机卡后重试',
  600008: '移动数据未开启，请打开移动数据后重试',
  600009: `${UNKNOWN_CARRIER}，请使用验证码登录`,
  600011: NUMBER_FAILED,
  600012: NUMBER_FAILED,
  600013: MAINTENANCE,
  600014: MAINTENANCE,
  600015: '获取本机号码超时，请检查移动网络后重试',
  600017: '一键登录暂不可用，请使用验证码登录',
  600021: '检测到手机卡发生变化，请重试',
  600025: '当前设备暂不支持一键登录，请使用验证码登录',
};

/** Undefined for codes without advice. */
export const numberAuthErrorText = (code: string): string | undefined => TEXTS[code];
