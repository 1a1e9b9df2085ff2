// The build imports this file too, and resolves imports only by full path and extension.
import { isJsonObject, isWebAddress, type JsonObject, readInt, textOf } from '../values/readers.ts';

let runtimeConfig: JsonObject | undefined;

const embeddedText = () => document.getElementById('runtime-config')?.textContent ?? '';

/** Reads the deployment's settings, which are embedded in the page. Throws if they are invalid. */
export function parseRuntimeConfig(text = embeddedText()): void {
  const config: unknown = JSON.parse(text);
  if (!isJsonObject(config)) throw new Error('Runtime configuration is not a JSON object');
  runtimeConfig = config;
  try {
    validate();
  } catch (error) {
    runtimeConfig = undefined;
    throw error;
  }
}

function validate() {
  const origins = configuredOrigins();
  if (!origins.length) throw new Error('No service origin configured');
  if (!origins.every(isWebAddress)) throw new Error('Invalid service origin');
  if (!configText('baseUrlProbePath').startsWith('/')) throw new Error('Health route must start with "/"');
  if (!configText('androidClientId') || !configText('iosClientId')) {
    throw new Error('Platform client identity is not configured');
  }
  if (!configText('rsaPublicKeyBase64')) throw new Error('RSA public key is not configured');
}

function settingOf(key: string): unknown {
  if (!runtimeConfig) throw new Error('Call parseRuntimeConfig() before use');
  return runtimeConfig[key];
}

/** The setting's text; "" if it is missing. */
export function configText(key: string): string {
  const value = settingOf(key) ?? '';
  if (typeof value !== 'string') throw new TypeError(`Runtime configuration: ${key} is not a text`);
  return value;
}

/** The setting as an integer; 0 if it is not one. */
export const configInt = (key: string): number => readInt(settingOf(key), 0);

/** Without trailing slashes: the paths appended to it start with one. */
const readAddress = (value: unknown) => textOf(value).replace(/\/+$/, '');

export const configAddress = (key: string): string => readAddress(configText(key));

/** The backend's addresses in order of preference. "baseUrls" replaces all the older keys. */
export function configuredOrigins(): string[] {
  const listOf = (key: string) => {
    const value = settingOf(key);
    return Array.isArray(value) ? value.map(readAddress).filter(Boolean) : undefined;
  };
  const older = () => [
    configAddress('baseUrl'),
    ...(listOf('ipBaseUrls') ?? []),
    configAddress('fallbackDomainBaseUrl'),
  ];
  return listOf('baseUrls') ?? [...new Set(older())].filter(Boolean);
}
