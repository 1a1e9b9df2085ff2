import { createPublicKey } from 'node:crypto';
import { readFileSync } from 'node:fs';
import type { Plugin } from 'vite';
import { configText, parseRuntimeConfig } from '../src/core/config/runtime_config.ts';

/**
 * The settings of a deployment, from the JSON file in RUNTIME_CONFIG. Throws if the app could not start with
 * them.
 */
export function deployedConfig(): unknown {
  const file = process.env.RUNTIME_CONFIG;
  if (!file) return undefined;
  try {
    const text = readFileSync(file, 'utf8');
    parseRuntimeConfig(text);
    requirePublicKey(configText('rsaPublicKeyBase64'));
    return JSON.parse(text);
  } catch (error) {
    throw new Error(`${file}: ${(error as Error).message}. See settings.example.json`);
  }
}

function requirePublicKey(base64: string) {
  try {
    const key = createPublicKey({ key: Buffer.from(atob(base64), 'latin1'), format: 'der', type: 'spki' });
    if (key.asymmetricKeyType === 'rsa') return;
  } catch {}
  throw new Error('rsaPublicKeyBase64 is no RSA public key');
}

const element = /<script type="application\/json" id="runtime-config">.*?<\/script>/s;

/** Embeds the settings in the page and replaces existing ones. */
export function withRuntimeConfig(html: string, config: unknown): string {
  const json = JSON.stringify(config).replaceAll('<', '\\u003c');
  const script = `<script type="application/json" id="runtime-config">${json}</script>`;
  return element.test(html)
    ? html.replace(element, () => script)
    : html.replace('</head>', () => `${script}</head>`);
}

/** Embeds the deployment's settings during the build. Without any, the server has to embed them. */
export function runtimeConfig(): Plugin {
  let config: unknown;
  return {
    name: 'runtime-config',
    buildStart() {
      try {
        config = deployedConfig();
      } catch (error) {
        this.error({ message: (error as Error).message, stack: '' });
      }
    },
    transformIndexHtml: (html) => (config ? withRuntimeConfig(html, config) : html),
  };
}
