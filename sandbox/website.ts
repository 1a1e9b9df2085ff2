import { readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import { deployedConfig, withRuntimeConfig } from '../scripts/runtime_config';
import { numberServiceIn } from './auth/number_service';
import type { Exchange } from './backend';
import { serveFile } from './files';
import type { Sandbox, Website } from './server';

const root = resolve(import.meta.dirname, '..');

/** Serves the built app. */
export async function builtWebsite(sandbox: Sandbox, dist = resolve(root, 'dist')): Promise<Website> {
  // Read for each request, because a new build deletes the files that the old page refers to.
  const readPage = () => readFile(resolve(dist, 'index.html'), 'utf8');
  return async (exchange) => {
    if (asksForPage(exchange)) {
      // Always revalidated, because the page refers to the files of the latest build.
      return exchange.html(complete(await readPage(), sandbox), 200, {
        'Cache-Control': 'no-cache',
      });
    }
    return (await serveFile(dist, exchange.req.path)) ?? exchange.notFound();
  };
}

/** Serves the app from its sources, with hot reload. */
export async function livingWebsite(sandbox: Sandbox): Promise<Website> {
  const { createServer } = await import('vite');
  const vite = await createServer({
    root,
    appType: 'custom',
    // Parallel servers would delete each other's prebundled dependencies.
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

/** "/" always counts, because health checks send no `Accept` header. */
const asksForPage = ({ req }: Exchange) => req.path === '/' || req.header('accept')?.includes('text/html');

/** Adds the settings for this sandbox, or those of a deployment if given, and the simulated phone. */
function complete(page: string, { runtimeConfig, world }: Sandbox): string {
  const html = withRuntimeConfig(page, deployedConfig() ?? runtimeConfig);
  const hasSimCard = numberServiceIn(world).state.enabled;
  const scripts = [hasSimCard && '/phone.js', '/pay_phone.js'].filter(Boolean);
  return html.replace('<head>', `<head>${scripts.map((path) => `<script src="${path}"></script>`).join('')}`);
}
