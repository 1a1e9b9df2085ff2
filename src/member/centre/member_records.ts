import type { Money } from '@/core/money';
import { readObjects } from '@/core/values/list_readers';
import {
  exactTextOf,
  isJsonObject,
  isWebAddress,
  type JsonObject,
  readInt,
  textOf,
  textOr,
  valueIn,
} from '@/core/values/readers';
import { type GrowthRule, readGrowthRule } from '../growth/growth_progress';

interface BenefitItem {
  code: string;
  title: string;
}

/** A level of the paid membership. */
export interface VipLevelEntry {
  vipLevel: number;
  levelName: string;
  benefits: BenefitItem[];
  iconUrl: string | undefined;
}

const readVipLevelEntry = (json: JsonObject): VipLevelEntry => {
  const iconUrl = textOf(valueIn(json, 'iconUrl'));
  return {
    vipLevel: readInt(valueIn(json, 'vipLevel'), 0),
    levelName: textOf(valueIn(json, 'levelName')),
    benefits: readBenefitItems(valueIn(json, 'benefitsJson')),
    iconUrl: isWebAddress(iconUrl) ? iconUrl : undefined,
  };
};

export const vipLevelName = ({ levelName, vipLevel }: Pick<VipLevelEntry, 'levelName' | 'vipLevel'>) =>
  levelName || `VIP ${vipLevel}`;

/** Benefits may be an array, its JSON text, or the title of a single one. */
export function readBenefitItems(value: unknown): BenefitItem[] {
  if (typeof value === 'string') return readBenefitText(value.trim());
  if (!Array.isArray(value)) return [];
  return value.map(readBenefitItem).filter(({ title }) => title);
}

function readBenefitText(text: string): BenefitItem[] {
  try {
    const decoded: unknown = JSON.parse(text);
    return typeof decoded === 'string' ? [] : readBenefitItems(decoded);
  } catch {
    return text ? [{ code: text, title: text }] : [];
  }
}

function readBenefitItem(value: unknown): BenefitItem {
  const title = textOf(isJsonObject(value) ? (value.title ?? value.label ?? value.name) : value);
  return { title, code: (isJsonObject(value) && textOf(value.code)) || title };
}

/** A membership for a certain period. */
export interface MemberPlan {
  id: string;
  title: string;
  vipLevel: number;
  durationDays: number;
  /** The unit of `durationDays`: "day", "month" or "year". */
  durationUnit: string;
  priceCents: number;
  /** The introductory price for users who never had a membership. */
  firstPriceCents: number | undefined;
  appleProductId: string;
  /** The introductory price applies to this user. */
  firstPriceApplies?: boolean;
  /** The localised price from the App Store. */
  storePriceText?: string;
}

export const readMemberPlan = (json: JsonObject): MemberPlan => ({
  id: exactTextOf(json.id),
  title: textOr(valueIn(json, 'title'), '权益套餐'),
  vipLevel: readInt(valueIn(json, 'vipLevel'), 1),
  durationDays: readInt(valueIn(json, 'durationDays'), 1),
  durationUnit: textOr(valueIn(json, 'durationUnit'), 'day'),
  priceCents: readInt(valueIn(json, 'priceCents'), 0),
  firstPriceCents: readInt(valueIn(json, 'firstPriceCents'), undefined),
  appleProductId: textOf(valueIn(json, 'appleProductId')),
});

/** "30" or "29.90". */
const shortYuan = (cents: number) => (cents / 100).toFixed(cents % 100 ? 2 : 0);

/** Formats a plan's price without empty decimals: ¥30, ¥29.90. */
export const formatCentsAsYuan = (cents: number) => `¥${shortYuan(cents)}`;

/** Returns the introductory price, if it applies. */
export const firstPriceOf = ({ firstPriceApplies, firstPriceCents = 0 }: MemberPlan): number | undefined =>
  firstPriceApplies && firstPriceCents > 0 ? firstPriceCents : undefined;

/** The price for this user outside the App Store. */
export const priceOf = (plan: MemberPlan): Money => firstPriceOf(plan) ?? plan.priceCents;

export const planPriceText = (plan: MemberPlan): string =>
  plan.storePriceText || formatCentsAsYuan(priceOf(plan));

/** In gold beans, without a currency symbol. */
export const firstPriceNumberText = ({ firstPriceCents = 0 }: MemberPlan): string | undefined =>
  firstPriceCents > 0 ? shortYuan(firstPriceCents) : undefined;

const unitNames: Record<string, string> = { year: '年', month: '个月' };

/** For example "3 个月". */
export const formatPlanDuration = ({ durationDays, durationUnit }: MemberPlan) =>
  `${durationDays} ${unitNames[durationUnit] ?? '天'}`;

/** A range of growth levels that share a title. */
interface LevelRange {
  minLevel: number;
  maxLevel: number;
  levelTitle: string;
}

const readLevelRange = (json: JsonObject): LevelRange => ({
  minLevel: readInt(valueIn(json, 'minLevel'), 1),
  maxLevel: readInt(valueIn(json, 'maxLevel'), 1),
  levelTitle: textOf(valueIn(json, 'levelTitle')),
});

/** The configuration shared by all members. */
export interface MemberConfiguration {
  vipLevels: VipLevelEntry[];
  plans: MemberPlan[];
  growthRules: GrowthRule[];
  levelRanges: LevelRange[];
}

export const readMemberConfiguration = (json: JsonObject): MemberConfiguration => ({
  vipLevels: readObjects(valueIn(json, 'vipLevels'), readVipLevelEntry)
    .filter(({ vipLevel }) => vipLevel >= 1)
    .sort((a, b) => a.vipLevel - b.vipLevel),
  plans: readObjects(json.plans, readMemberPlan)
    .filter(({ id }) => id)
    .sort((a, b) => a.vipLevel - b.vipLevel || a.priceCents - b.priceCents),
  growthRules: readObjects(valueIn(json, 'growthRules'), readGrowthRule).filter(({ ruleCode }) => ruleCode),
  levelRanges: readObjects(valueIn(json, 'levelRanges'), readLevelRange)
    .filter(({ levelTitle, minLevel, maxLevel }) => levelTitle && maxLevel >= minLevel)
    .sort((a, b) => a.minLevel - b.minLevel),
});

/** Returns the plans of a level, or all plans if it has none. */
export function plansForLevel(
  plans: readonly MemberPlan[],
  level: VipLevelEntry | undefined,
): readonly MemberPlan[] {
  const own = plans.filter(({ vipLevel }) => vipLevel === level?.vipLevel);
  return own.length ? own : plans;
}
