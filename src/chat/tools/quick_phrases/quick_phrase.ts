import { requireJsonObject } from '@/core/network';
import { readObjects, readTexts } from '@/core/values/list_readers';
import {
  exactTextOf,
  type JsonObject,
  objectOf,
  readInt,
  readStoredFiles,
  type StoredFile,
  textOf,
  textOr,
} from '@/core/values/readers';

/** A text with optional pictures that is sent with one tap. */
export interface QuickPhrase {
  id: string;
  /** May contain placeholders such as "{对方昵称}". */
  content: string;
  /** Only set for the platform's phrases. */
  category: string | undefined;
  /** The backend refuses a change that is based on an older version. */
  version: number;
  images: readonly StoredFile[];
}

/** A role in which the user speaks in a chat, such as provider or buyer. */
export interface QuickPhraseRole {
  roleType: string;
  label: string;
  categories: readonly string[];
  platform: readonly QuickPhrase[];
  /** The user's own phrases, in their order. */
  personal: readonly QuickPhrase[];
}

/** The quick phrases available in one chat. */
export interface QuickPhraseConfig {
  roles: readonly QuickPhraseRole[];
  defaultRole: string | undefined;
  /** The values of the placeholders in this chat. */
  variables: Readonly<Record<string, string>>;
  variableNames: readonly string[];
  /** The maximum number of personal phrases per role. */
  personalLimit: number;
  maxLength: number;
  maxImages: number;
}

/** The supported placeholders. */
const KNOWN_NAMES = ['对方昵称', '我的昵称', '订单号', '游戏'];

export const readQuickPhrase = (json: JsonObject): QuickPhrase => ({
  id: textOf(json.id),
  content: exactTextOf(json.content),
  category: textOr(json.category, undefined),
  version: readInt(json.version, 0),
  images: readStoredFiles(json.imageOssIds, json.imageUrls),
});

const readRole = (json: JsonObject): QuickPhraseRole => ({
  roleType: textOf(json.roleType),
  label: textOf(json.label),
  categories: readTexts(json.categories),
  platform: readObjects(json.platform, readQuickPhrase),
  personal: readObjects(json.personal, readQuickPhrase),
});

export function readQuickPhraseConfig(data: unknown): QuickPhraseConfig {
  const json = requireJsonObject(data, '快捷语格式异常');
  const variables = Object.entries(objectOf(json.variables));
  const names = readTexts(json.variableNames);
  return {
    roles: readObjects(json.roles, readRole),
    defaultRole: textOr(json.defaultRole, undefined),
    variables: Object.fromEntries(
      variables.filter(([, value]) => textOf(value)).map(([name, value]) => [name, exactTextOf(value)]),
    ),
    variableNames: names.length ? names : KNOWN_NAMES,
    personalLimit: readInt(json.personalLimit, 50),
    maxLength: readInt(json.maxLength, 500),
    maxImages: readInt(json.maxImages, 3),
  };
}

export const findRole = (config: QuickPhraseConfig | undefined, roleType: string | undefined) =>
  config?.roles.find((role) => role.roleType === roleType);

/** Whether the phrase has placeholders for the current order. The others hardly change. */
export const namesOrder = ({ content }: QuickPhrase) => /\{(订单号|游戏)\}/.test(content);

/** Replaces the placeholders. `unresolved` lists those without a value in this chat. */
export function fillPlaceholders(text: string, variables: QuickPhraseConfig['variables']) {
  const unresolved = new Set<string>();
  const filled = text.replace(/\{([\u4e00-\u9fa5]{1,8})\}/g, (written, name: string) => {
    if (!KNOWN_NAMES.includes(name)) return written;
    if (!variables[name]) unresolved.add(name);
    return variables[name] || written;
  });
  return { text: filled, unresolved: [...unresolved] };
}
