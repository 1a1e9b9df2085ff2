import { readObjects, readTexts } from '@/core/values/list_readers';
import { type JsonObject, readFlag, readInt, textOf, textOr, valueIn } from '@/core/values/readers';
import { readServerTime } from '@/core/values/times';

/** A task that earns growth points. */
export interface GrowthRule {
  ruleCode: string;
  ruleName: string;
  /** The points for completing it once. */
  growthValue: number;
  /** "member" for tasks that only paying members can do. */
  expType: string;
  dailyLimit: number;
  onceOnly: boolean;
}

export const SIGN_IN_RULE = 'daily_login';
export const COMPLETE_PROFILE_RULE = 'complete_profile';

export const readGrowthRule = (json: JsonObject): GrowthRule => ({
  ruleCode: textOf(valueIn(json, 'ruleCode')),
  ruleName: textOr(valueIn(json, 'ruleName'), '成长任务'),
  growthValue: readInt(valueIn(json, 'growthValue'), 0),
  expType: textOr(valueIn(json, 'expType'), 'normal'),
  dailyLimit: readInt(valueIn(json, 'dailyLimit'), 0),
  onceOnly: readFlag(valueIn(json, 'onceOnly')),
});

/** The progress of a task. */
export interface TaskProgress {
  ruleCode: string;
  todayCount: number;
  dailyLimit: number;
  completed: boolean;
  /** The number of consecutive days signed in. */
  streakDays: number;
  /** Formatted as "2026-03-09". */
  weekCheckedDates: string[];
}

export const readTaskProgress = (json: JsonObject): TaskProgress => ({
  ruleCode: textOf(valueIn(json, 'ruleCode')),
  todayCount: readInt(valueIn(json, 'todayCount'), 0),
  dailyLimit: readInt(valueIn(json, 'dailyLimit'), 0),
  completed: readFlag(valueIn(json, 'completed')),
  streakDays: readInt(valueIn(json, 'streakDays'), 0),
  weekCheckedDates: readTexts(valueIn(json, 'weekCheckedDates')),
});

type TaskProgressByRule = ReadonlyMap<string, TaskProgress>;

/** The user's growth level, which is earned, and VIP level, which is paid for. */
export interface GrowthProgress {
  userLevel: number;
  maxLevel: number;
  maxLevelReached: boolean;
  /** All points earned so far. */
  growthValue: number;
  /** The points required for the current level and for the next. */
  currentLevelGrowth: number;
  nextLevelGrowth: number;
  levelTitle: string;
  nextLevelTitle: string;
  levelPerk: string;
  activityEligible: boolean;
  taskProgress: TaskProgressByRule;
  /** 0 without a membership. Kept after the membership has expired. */
  vipLevel: number;
  vipActive: boolean;
  /** The last day of the membership, such as "2026.03.09". */
  vipExpireDay: string | undefined;
  firstPurchaseEligible: boolean;
  /** The end of a first month that was paid for with beans on an iPhone. */
  iosTrialExpireTime: Date | undefined;
}

export function readGrowthProgress(json: JsonObject): GrowthProgress {
  const intIn = (key: string, fallback: number) => readInt(valueIn(json, key), fallback);
  const flagIn = (key: string) => readFlag(valueIn(json, key));
  const userLevel = intIn('userLevel', 1);
  const maxLevel = intIn('maxLevel', 100);
  const expPerLevel = intIn('expPerLevel', 100);
  const maxGrowth = intIn('maxGrowthValue', expPerLevel * (maxLevel - 1));
  const isMax = valueIn(json, 'maxLevelReached', 'isMaxLevel');
  const maxLevelReached = isMax === undefined ? userLevel >= maxLevel : readFlag(isMax);
  const tasks = readObjects(valueIn(json, 'growthProgress'), readTaskProgress);
  return {
    userLevel,
    maxLevel,
    maxLevelReached,
    growthValue: readInt(valueIn(json, 'normalExp', 'growthValue'), 0),
    currentLevelGrowth: intIn(
      'currentLevelGrowth',
      maxLevelReached ? maxGrowth : expPerLevel * (userLevel - 1),
    ),
    nextLevelGrowth: intIn('nextLevelGrowth', maxLevelReached ? maxGrowth : expPerLevel * userLevel),
    levelTitle: textOr(valueIn(json, 'levelTitle'), `Lv.${userLevel}`),
    nextLevelTitle: textOr(
      valueIn(json, 'nextLevelTitle'),
      `Lv.${userLevel < maxLevel ? userLevel + 1 : maxLevel}`,
    ),
    levelPerk: textOr(valueIn(json, 'levelPerk'), '每日签到和完成任务可积累成长值'),
    activityEligible: flagIn('activityEligible'),
    taskProgress: new Map(tasks.filter(({ ruleCode }) => ruleCode).map((task) => [task.ruleCode, task])),
    vipLevel: intIn('vipLevel', 0),
    vipActive: flagIn('vipActive'),
    vipExpireDay: readWrittenDay(valueIn(json, 'vipExpireTime')),
    firstPurchaseEligible: flagIn('firstPurchaseEligible'),
    iosTrialExpireTime: readServerTime(valueIn(json, 'iosTrialExpireTime')),
  };
}

/** Uses the date as written, so that the time zone of the phone cannot change it. */
const readWrittenDay = (value: unknown) =>
  readServerTime(value) && textOf(value).slice(0, 10).replaceAll('-', '.');
