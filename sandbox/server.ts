import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { createAdaptorServer, type HttpBindings } from '@hono/node-server';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import { type Context, Hono } from 'hono';
import { cors } from 'hono/cors';
import { decryptBody, encryptBody, publicKeyBase64, unwrapSessionKey } from './encryption';
import { faultsIn } from './faults';
import { type Controls, controlsOf, routes } from './features';
import { serveFile, serveUpload, uploadsIn } from './files';
import { type Call, type OpenCall, OpenRoute, Refusal, Reply, type Routes, refuse } from './routes';
import { sessionsIn } from './sessions';
import { parseWireJson, writeWireJson } from './wire_json';
import { World } from './world';

type Exchange = Context<{ Bindings: HttpBindings }>;
type Handler = Routes[string];

/** Answers what is no call to the backend: the pages of the app. */
export type Website = (exchange: Exchange) => Promise<Response>;

export interface Sandbox {
  readonly port: number;
  readonly world: World;
  readonly control: Controls;
  readonly http: Server;
  /** What the app has to know to find this sandbox. */
  readonly runtimeConfig: Record<string, unknown>;
  stop(): Promise<void>;
}

const probePath = '/health';
const pictures = new URL('./world', import.meta.url).pathname;

/** Starts a sandbox with a world of its own. Port 0 takes any that is free. */
export async function serveSandbox(
  port: number,
  website?: (sandbox: Sandbox) => Promise<Website>,
): Promise<Sandbox> {
  const app = new Hono<{ Bindings: HttpBindings }>();
  const http = createAdaptorServer({ fetch: app.fetch, overrideGlobalObjects: false }) as Server;
  await new Promise<void>((resolve, reject) => http.once('error', reject).listen(port, resolve));

  const origins = ['localhost', '127.0.0.1'].map(
    (host) => `http://${host}:${(http.address() as AddressInfo).port}`,
  );
  const world = new World(origins[0]!);
  const sandbox: Sandbox = {
    port: (http.address() as AddressInfo).port,
    world,
    control: controlsOf(world),
    http,
    runtimeConfig: {
      baseUrls: origins,
      baseUrlProbePath: probePath,
      androidClientId: 'tavrel-android',
      iosClientId: 'tavrel-ios',
      rsaPublicKeyBase64: publicKeyBase64,
    },
    stop: () => stop(http),
  };
  const { connections } = faultsIn(world);
  http.on('connection', (socket) => {
    connections.add(socket);
    socket.once('close', () => connections.delete(socket));
  });

  app.use(cors({ origin: '*', exposeHeaders: ['response-encrypt'], maxAge: 600 }));
  app.post('/control/:name', (exchange) => runControl(exchange, sandbox.control));
  app.use((exchange, next) => refuseAsPlanned(exchange, world, next));
  app.get('/world/*', async (exchange) => {
    const path = decodeURIComponent(exchange.req.path.slice('/world'.length));
    return (await serveFile(pictures, path, exchange.req.header('range'))) ?? exchange.notFound();
  });
  app.get('/files/:id/:name', (exchange) => {
    const upload = uploadsIn(world).get(exchange.req.param('id'));
    return upload ? serveUpload(upload, exchange.req.header('range')) : exchange.notFound();
  });
  for (const [key, handler] of routes.flatMap((feature) => Object.entries(feature))) {
    const [method = '', path = ''] = key.split(' ');
    app.on(method, path, (exchange) => answer(exchange, world, handler));
  }
  app.get(probePath, (exchange) => answer(exchange, world, new OpenRoute(() => 'ok')));
  if (website) app.get('*', await website(sandbox));
  app.notFound((exchange) => exchange.json({ code: 404, msg: '请求的内容不存在' }, 404));
  return sandbox;
}

function stop(http: Server): Promise<void> {
  http.closeAllConnections();
  return new Promise((resolve) => http.close(() => resolve()));
}

async function refuseAsPlanned(exchange: Exchange, world: World, next: () => Promise<void>) {
  const refusal = faultsIn(world).takeRefusal(exchange.req.path);
  if (!refusal) return next();
  const { code, msg, status } = refusal;
  return exchange.json({ code, msg }, status as 200);
}

/** The name a caller used decides which of the two origins it meets. */
async function isUnreachable(exchange: Exchange, world: World): Promise<boolean> {
  const delay = faultsIn(world).delayOf(new URL(exchange.req.url).hostname);
  if (delay === Number.POSITIVE_INFINITY) return true;
  if (delay) await new Promise((resolve) => setTimeout(resolve, delay));
  return false;
}

async function answer(exchange: Exchange, world: World, handler: Handler): Promise<Response> {
  if (await isUnreachable(exchange, world)) {
    exchange.env.incoming.socket.destroy();
    return RESPONSE_ALREADY_SENT;
  }
  const envelope = await run(exchange, world, handler).catch(refusalEnvelope);
  return write(exchange, writeWireJson(envelope));
}

async function run(exchange: Exchange, world: World, handler: Handler) {
  const call = openCall(exchange, world, await readSent(exchange));
  const result = handler instanceof OpenRoute ? handler.handle(call) : handler(signedIn(exchange, call));
  const data = await result;
  const fields = data instanceof Reply ? data.fields : { data: data ?? null };
  return { code: 200, msg: '操作成功', ...fields };
}

function refusalEnvelope(error: unknown) {
  if (error instanceof Refusal) return { code: error.code, msg: error.message, data: null };
  console.error(error);
  return { code: 500, msg: '系统繁忙，请稍后再试', data: null };
}

function signedIn(exchange: Exchange, call: OpenCall): Call {
  const token = exchange.req.header('authorization')?.replace(/^Bearer /, '') ?? '';
  const session = sessionsIn(call.world).withAccessToken(token);
  if (!session) refuse('登录状态已失效，请重新登录', 401);
  return { ...call, session, me: session.account };
}

function openCall(exchange: Exchange, world: World, sent: Record<string, unknown>): OpenCall {
  return {
    world,
    sent,
    text: (name) => String(sent[name] ?? ''),
    int: (name, fallback = 0) => (/^-?\d+$/.test(String(sent[name])) ? Number(sent[name]) : fallback),
    flag: (name) => ['true', '1'].includes(String(sent[name])),
    param: (name) => exchange.req.param(name) ?? '',
  };
}

async function readSent(exchange: Exchange): Promise<Record<string, unknown>> {
  const query = exchange.req.query();
  if (exchange.req.header('content-type')?.startsWith('multipart/')) {
    return { ...query, ...Object.fromEntries(await exchange.req.formData()) };
  }
  const text = await exchange.req.text();
  if (!text) return query;
  try {
    return { ...query, ...(parseWireJson(decrypted(exchange, text)) as object) };
  } catch {
    return refuse('请求参数格式错误', 400);
  }
}

const sessionKey = (exchange: Exchange) => unwrapSessionKey(exchange.req.header('encrypt-key') ?? '');

function decrypted(exchange: Exchange, text: string): string {
  return exchange.req.header('isencrypt') === 'true' ? decryptBody(text, sessionKey(exchange)) : text;
}

function write(exchange: Exchange, json: string): Response {
  if (exchange.req.header('response-encrypt') !== 'request-key') {
    return exchange.body(json, 200, { 'Content-Type': 'application/json;charset=utf-8' });
  }
  exchange.header('response-encrypt', 'request-key');
  return exchange.text(encryptBody(json, sessionKey(exchange)));
}

async function runControl(exchange: Exchange, control: Controls): Promise<Response> {
  const caller = exchange.env.incoming.socket.remoteAddress ?? '';
  if (!/^(::1|(::ffff:)?127\.)/.test(caller)) return exchange.notFound();
  const run = (control as Record<string, (options: unknown) => unknown>)[exchange.req.param('name') ?? ''];
  if (!run) return exchange.notFound();
  const text = await exchange.req.text();
  try {
    const result = run(text ? parseWireJson(text) : {});
    return exchange.body(writeWireJson({ result: (await result) ?? null }), 200, {
      'Content-Type': 'application/json',
    });
  } catch (error) {
    return exchange.json({ error: String(error) }, 400);
  }
}
