import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { createAdaptorServer } from '@hono/node-server';
import { compress } from 'hono/compress';
import { type Backend, createBackend, type Exchange, probePath } from './backend';
import { openChat } from './chat/connections';
import { publicKeyBase64 } from './encryption';
import { faultsIn } from './faults';
import { type Controls, controlsOf } from './features';
import { writePast } from './past';
import { accountTokenPrefix } from './wallet/payments/app_store';
import { weatherKey } from './weather/routes';
import { World } from './world';

writePast();

export interface Sandbox {
  readonly port: number;
  readonly world: World;
  readonly control: Controls;
  readonly http: Server;
  /** The app's settings for this sandbox. */
  readonly runtimeConfig: Record<string, unknown>;
  stop(): Promise<void>;
}

/** Serves the pages of the app. */
export type Website = (exchange: Exchange) => Promise<Response>;

/** Starts a sandbox with a world of its own. Port 0 takes any that is free. */
export async function serveSandbox(
  port: number,
  openWebsite?: (sandbox: Sandbox) => Promise<Website>,
): Promise<Sandbox> {
  // The world needs the port, so it is created after the server listens. Earlier requests wait.
  let open: (backend: Backend) => void = () => {};
  const backend = new Promise<Backend>((resolve) => {
    open = resolve;
  });
  const http = createAdaptorServer({
    fetch: async (request, env) => (await backend).fetch(request, env),
    overrideGlobalObjects: false,
  }) as Server;
  // Closing an idle connection can hit a request that is just being sent on it.
  http.keepAliveTimeout = 0;
  await new Promise<void>((resolve, reject) => http.once('error', reject).listen(port, resolve));

  const sandbox = describe(http);
  rememberConnections(sandbox);
  openChat(sandbox);
  const app = createBackend(sandbox.world, sandbox.control);
  if (openWebsite) app.get('*', compress(), await openWebsite(sandbox));
  open(app);
  return sandbox;
}

function describe(http: Server): Sandbox {
  const { port } = http.address() as AddressInfo;
  const world = new World(`http://localhost:${port}`);
  return {
    port,
    world,
    control: controlsOf(world),
    http,
    runtimeConfig: {
      baseUrls: [`http://localhost:${port}`, `http://127.0.0.1:${port}`],
      baseUrlProbePath: probePath,
      androidClientId: 'tavrel-android',
      iosClientId: 'tavrel-ios',
      rsaPublicKeyBase64: publicKeyBase64,
      appleAccountTokenPrefix: accountTokenPrefix,
      weatherOrigin: `http://localhost:${port}`,
      weatherIconOrigin: `http://localhost:${port}`,
      weatherKey,
    },
    stop: () =>
      new Promise((resolve) => {
        http.close(() => resolve());
        http.closeAllConnections();
        for (const socket of faultsIn(world).connections) socket.destroy();
      }),
  };
}

function rememberConnections({ http, world }: Sandbox) {
  const { connections } = faultsIn(world);
  http.on('connection', (socket) => {
    connections.add(socket);
    // Node removes its own error listener when a connection asks for an upgrade.
    socket.on('error', () => {});
    socket.once('close', () => connections.delete(socket));
  });
}
