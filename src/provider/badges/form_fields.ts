import { readObjects } from '@/core/values/list_readers';
import {
  isJsonObject,
  type JsonObject,
  readFlag,
  readInt,
  textOf,
  textOr,
  valueIn,
} from '@/core/values/readers';

/** A field of a badge application form. The platform defines these forms. */
export interface BadgeFormField {
  key: string;
  label: string;
  type: 'text' | 'textarea' | 'select';
  required: boolean;
  placeholder: string;
  options: BadgeFormOption[];
  maxLength?: number;
  /** The key of the field that the options depend on. */
  dependsOn: string;
}

export interface BadgeFormOption {
  value: string;
  label: string;
  /** The value of the other field that enables this option; "" for any. */
  parentValue: string;
}

const remark: BadgeFormField = {
  key: 'remark',
  label: '申请备注',
  type: 'textarea',
  required: false,
  placeholder: '可以补充你的经历、能力或申请理由',
  options: [],
  maxLength: 1000,
  dependsOn: '',
};

/** Reads a form from JSON or its text: a list, or an object by key. An empty form gets a remark field. */
export function readBadgeFormFields(schema: unknown): BadgeFormField[] {
  const fields = readObjects(fieldListOf(decoded(schema)), readField).filter(({ key }) => key);
  return fields.length ? fields : [remark];
}

function decoded(schema: unknown): unknown {
  if (typeof schema !== 'string') return schema;
  try {
    return JSON.parse(schema);
  } catch {
    return undefined;
  }
}

function fieldListOf(schema: unknown): unknown {
  const fields = isJsonObject(schema) ? (schema.fields ?? schema.items ?? schema.properties) : schema;
  if (!isJsonObject(fields)) return fields;
  return Object.entries(fields).map(([key, field]) => isJsonObject(field) && { key, ...field });
}

const types: Record<string, BadgeFormField['type']> = {
  TEXTAREA: 'textarea',
  MULTILINE: 'textarea',
  SELECT: 'select',
  DROPDOWN: 'select',
  ENUM: 'select',
};

function readField(json: JsonObject): BadgeFormField {
  const options = json.options ?? json.enum;
  return {
    key: textOf(json.key ?? json.name ?? json.field),
    label: textOr(json.label ?? json.title, '补充信息'),
    type: types[textOf(json.type ?? json.widget).toUpperCase()] ?? 'text',
    required: readFlag(json.required),
    placeholder: textOf(json.placeholder ?? json.hint),
    options: Array.isArray(options) ? options.map(readOption).filter(({ value }) => value) : [],
    maxLength: readInt(valueIn(json, 'maxLength'), undefined),
    dependsOn: textOf(valueIn(json, 'dependsOn')),
  };
}

function readOption(option: unknown): BadgeFormOption {
  if (!isJsonObject(option)) return { value: textOf(option), label: textOf(option), parentValue: '' };
  const value = textOf(option.value ?? option.id);
  return {
    value,
    label: textOr(option.label ?? option.name, value),
    parentValue: textOf(valueIn(option, 'parentValue', 'gameId')),
  };
}

/** Returns the options that fit the values of the other fields. */
export function optionsFor(
  { options, dependsOn }: BadgeFormField,
  chosen: Readonly<Record<string, string>>,
): BadgeFormOption[] {
  if (!dependsOn) return options;
  const parent = chosen[dependsOn];
  return parent ? options.filter(({ parentValue }) => !parentValue || parentValue === parent) : [];
}

/** This field holds a game id, which is sent separately. */
export const isGameField = (key: string): boolean => key.toLowerCase() === 'gameid';
