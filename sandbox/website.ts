import { readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import { deployedConfig, withRuntimeConfig } from '../scripts/runtime_config';
import { serveFile } from './files';
import type { Sandbox, Website } from './server';

const root = resolve(import.meta.dirname, '..');

/** The app as `vite build` left it, pointed at this sandbox unless a deployment's settings are given. */
export async function builtWebsite({ runtimeConfig }: Sandbox): Promise<Website> {
  const dist = resolve(root, 'dist');
  const page = withRuntimeConfig(
    await readFile(resolve(dist, 'index.html'), 'utf8'),
    deployedConfig() ?? runtimeConfig,
  );
  return async (exchange) => {
    if (asksForPage(exchange.req.header('accept'))) return exchange.html(page);
    return (await serveFile(dist, exchange.req.path)) ?? exchange.notFound();
  };
}

/** The app straight from its sources, with hot reload. */
export async function livingWebsite({ http, runtimeConfig }: Sandbox): Promise<Website> {
  const { createServer } = await import('vite');
  const vite = await createServer({
    root,
    appType: 'custom',
    server: { middlewareMode: true, hmr: { server: http } },
  });
  return async (exchange) => {
    if (asksForPage(exchange.req.header('accept'))) {
      const page = await readFile(resolve(root, 'index.html'), 'utf8');
      const html = await vite.transformIndexHtml(exchange.req.path, page);
      return exchange.html(withRuntimeConfig(html, deployedConfig() ?? runtimeConfig));
    }
    const { incoming, outgoing } = exchange.env;
    const isSent = await new Promise<boolean>((answer) => {
      outgoing.once('close', () => answer(true));
      vite.middlewares(incoming, outgoing, () => answer(false));
    });
    return isSent ? RESPONSE_ALREADY_SENT : exchange.notFound();
  };
}

const asksForPage = (accept = '') => accept.includes('text/html');
