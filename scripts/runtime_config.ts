import { readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

/** The settings a deployment gives: RUNTIME_CONFIG names a JSON file with them. */
export function deployedConfig(): unknown {
  const file = process.env.RUNTIME_CONFIG;
  return file ? JSON.parse(readFileSync(file, 'utf8')) : undefined;
}

const element = /<script type="application\/json" id="runtime-config">.*?<\/script>/s;

/** Writes the settings into the page, in place of those it has. */
export function withRuntimeConfig(html: string, config: unknown): string {
  const json = JSON.stringify(config).replaceAll('<', '\\u003c');
  const script = `<script type="application/json" id="runtime-config">${json}</script>`;
  return element.test(html)
    ? html.replace(element, () => script)
    : html.replace('</head>', () => `${script}</head>`);
}

/** Builds the deployment's settings into the page. Without any, whoever serves the page writes them in. */
export function runtimeConfig(): Plugin {
  return {
    name: 'runtime-config',
    transformIndexHtml: (html) => {
      const config = deployedConfig();
      return config ? withRuntimeConfig(html, config) : html;
    },
  };
}
