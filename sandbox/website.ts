import { readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import { deployedConfig, withRuntimeConfig } from '../scripts/runtime_config';
import { numberServiceIn } from './auth/number_service';
import type { Exchange } from './backend';
import { serveFile } from './files';
import type { Sandbox, Website } from './server';

const root = resolve(import.meta.dirname, '..');

/** The app as `vite build` left it. */
export async function builtWebsite(sandbox: Sandbox, dist = resolve(root, 'dist')): Promise<Website> {
  // Read each time: another copy may have built the app anew, and an old page would look for files that are gone.
  const readPage = () => readFile(resolve(dist, 'index.html'), 'utf8');
  return async (exchange) => {
    if (asksForPage(exchange)) {
      // Only the page itself names the newest files, so it is asked for each time.
      return exchange.html(complete(await readPage(), sandbox), 200, {
        'Cache-Control': 'no-cache',
      });
    }
    return (await serveFile(dist, exchange.req.path)) ?? exchange.notFound();
  };
}

/** The app straight from its sources, with hot reload. */
export async function livingWebsite(sandbox: Sandbox): Promise<Website> {
  const { createServer } = await import('vite');
  const vite = await createServer({
    root,
    appType: 'custom',
    // Servers that run side by side would throw away each other's prepared libraries.
    cacheDir: `node_modules/.vite/${sandbox.port}`,
    server: { middlewareMode: true, hmr: { server: sandbox.http } },
  });
  return async (exchange) => {
    if (asksForPage(exchange)) {
      const page = await readFile(resolve(root, 'index.html'), 'utf8');
      const html = await vite.transformIndexHtml(exchange.req.path, page);
      return exchange.html(complete(html, sandbox));
    }
    const { incoming, outgoing } = exchange.env;
    const isSent = await new Promise<boolean>((answer) => {
      outgoing.once('close', () => answer(true));
      vite.middlewares(incoming, outgoing, () => answer(false));
    });
    return isSent ? RESPONSE_ALREADY_SENT : exchange.notFound();
  };
}

/** Tools that ask whether the app is up name no type. */
const asksForPage = ({ req }: Exchange) => req.path === '/' || req.header('accept')?.includes('text/html');

/** Points the page at this sandbox, unless a deployment's settings are given. */
function complete(page: string, { runtimeConfig, world }: Sandbox): string {
  const html = withRuntimeConfig(page, deployedConfig() ?? runtimeConfig);
  const hasSimCard = numberServiceIn(world).state.enabled;
  const phone = [hasSimCard && '/phone.js', '/pay_phone.js'].filter(Boolean);
  return html.replace('<head>', `<head>${phone.map((path) => `<script src="${path}"></script>`).join('')}`);
}
