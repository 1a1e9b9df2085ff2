import type { HttpBindings } from '@hono/node-server';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import { type Context, Hono } from 'hono';
import { cors } from 'hono/cors';
import { decryptBody, encryptBody, unwrapSessionKey } from './encryption';
import { faultsIn } from './faults';
import { type Controls, routes } from './features';
import { serveFile, serveUpload, uploadsIn } from './files';
import {
  anyone,
  type Call,
  type OpenCall,
  OpenRoute,
  Refusal,
  Reply,
  type Routes,
  refuse,
  textFrom,
} from './routes';
import { sessionsIn } from './sessions';
import { parseWireJson, writeWireJson } from './wire_json';
import type { World } from './world';

export type Backend = Hono<{ Bindings: HttpBindings }>;
export type Exchange = Context<{ Bindings: HttpBindings }>;

export const probePath = '/health';
const pictures = new URL('./world', import.meta.url).pathname;

export function createBackend(world: World, controls: Controls): Backend {
  const app: Backend = new Hono();
  app.use(cors({ origin: '*', exposeHeaders: ['response-encrypt', 'Date'], maxAge: 600 }));
  app.use(forbidFraming);
  app.post('/control/:name', (exchange) => runControl(exchange, world, controls));
  app.use((exchange, next) => applyPlannedRefusal(exchange, world, next));
  app.get('/world/*', async (exchange) => {
    const path = decodeURIComponent(exchange.req.path.slice('/world'.length));
    return (await serveFile(pictures, path, exchange.req.header('range'))) ?? exchange.notFound();
  });
  app.get('/files/:id/:name', (exchange) => {
    const upload = uploadsIn(world).get(exchange.req.param('id'));
    return upload ? serveUpload(upload, exchange.req.header('range')) : exchange.notFound();
  });
  for (const [key, route] of routes.flatMap((feature) => Object.entries(feature))) {
    const [method = '', path = ''] = key.split(' ');
    app.on(method, path, (exchange) => answer(exchange, world, route));
  }
  app.get(probePath, (exchange) =>
    answer(
      exchange,
      world,
      anyone(() => 'ok'),
    ),
  );
  app.notFound((exchange) => exchange.json({ code: 404, msg: '请求的内容不存在' }, 404));
  return app;
}

/** The hosts of the app. All others serve pages that the app may show in frames. */
const appHosts = ['localhost', '127.0.0.1'];

/** A framed web page could otherwise navigate its frame to the app or to another page of the app's origin. */
async function forbidFraming(exchange: Exchange, next: () => Promise<void>) {
  await next();
  const isPage = exchange.res.headers.get('Content-Type')?.startsWith('text/html');
  if (isPage && appHosts.includes(new URL(exchange.req.url).hostname)) {
    exchange.header('Content-Security-Policy', "frame-ancestors 'none'");
  }
}

async function applyPlannedRefusal(exchange: Exchange, world: World, next: () => Promise<void>) {
  const refusal = faultsIn(world).takeRefusal(exchange.req.path);
  if (!refusal) return next();
  const { code, msg, status } = refusal;
  return exchange.json({ code, msg }, status as 200);
}

async function answer(exchange: Exchange, world: World, route: Routes[string]): Promise<Response> {
  if (await isUnreachable(exchange, world)) {
    exchange.env.incoming.socket.destroy();
    return RESPONSE_ALREADY_SENT;
  }
  exchange.header('Date', new Date(world.now()).toUTCString());
  const envelope = await run(exchange, world, route).catch(refusalEnvelope);
  return envelope instanceof Response ? envelope : write(exchange, writeWireJson(envelope));
}

/** Each of the two host names can be stopped or slowed down. Scripts are always served. */
async function isUnreachable(exchange: Exchange, world: World): Promise<boolean> {
  if (exchange.req.path.endsWith('.js')) return false;
  const delay = faultsIn(world).delayOf(new URL(exchange.req.url).hostname);
  if (delay === Number.POSITIVE_INFINITY) return true;
  if (delay) await new Promise((resolve) => setTimeout(resolve, delay));
  return false;
}

async function run(exchange: Exchange, world: World, route: Routes[string]) {
  const call = openCall(exchange, world, await readSent(exchange));
  world.doChores();
  const result = await (route instanceof OpenRoute ? route.handle(call) : route(signedIn(exchange, call)));
  if (result instanceof Response) return result;
  const fields = result instanceof Reply ? result.fields : { data: result ?? null };
  return { code: 200, msg: '操作成功', ...fields };
}

function refusalEnvelope(error: unknown) {
  if (error instanceof Refusal) return { code: error.code, msg: error.message, data: null };
  console.error(error);
  return { code: 500, msg: '系统繁忙，请稍后再试', data: null };
}

const malformed = '请求参数格式错误';

/** Twice the longest text that the app allows, a group notice. */
const LONGEST_TEXT = 20_000;

const isWellFormed = (value: unknown) =>
  value === null || (typeof value !== 'object' && !/[^\P{Cc}\t\n\r]/u.test(String(value)));

function readText(value: unknown): string {
  if (!isWellFormed(value)) refuse(malformed, 400);
  const text = textFrom(value);
  return text.length > LONGEST_TEXT ? refuse('内容过长') : text;
}

function readInteger(text: string, fallback: number): number {
  if (!text) return fallback;
  return /^-?\d+$/.test(text) && Number.isSafeInteger(Number(text)) ? Number(text) : refuse(malformed, 400);
}

/** Refuses fields with values that no form of the app sends. */
function openCall(exchange: Exchange, world: World, sent: Record<string, unknown>): OpenCall {
  const text = (name: string) => readText(sent[name]);
  return {
    world,
    sent,
    text,
    texts(name) {
      const list = sent[name] ?? [];
      return Array.isArray(list) ? list.map(readText) : refuse(malformed, 400);
    },
    int: (name, fallback = 0) => readInteger(text(name), fallback),
    flag: (name) => ['true', '1'].includes(textFrom(sent[name])),
    param: (name) => exchange.req.param(name) ?? '',
  };
}

function signedIn(exchange: Exchange, call: OpenCall): Call {
  const token = exchange.req.header('authorization')?.replace(/^Bearer /, '') ?? '';
  const session = sessionsIn(call.world).withAccessToken(token);
  if (!session) refuse('登录状态已失效，请重新登录', 401);
  return { ...call, session, me: session.account };
}

async function readSent(exchange: Exchange): Promise<Record<string, unknown>> {
  const query = exchange.req.query();
  try {
    if (exchange.req.header('content-type')?.startsWith('multipart/')) {
      return { ...query, ...Object.fromEntries(await exchange.req.formData()) };
    }
    const text = await exchange.req.text();
    if (!text) return query;
    const body = exchange.req.header('isencrypt') === 'true' ? decryptBody(text, sessionKey(exchange)) : text;
    return { ...query, ...(parseWireJson(body) as object) };
  } catch {
    return refuse(malformed, 400);
  }
}

function write(exchange: Exchange, json: string): Response {
  if (exchange.req.header('response-encrypt') !== 'request-key') {
    return exchange.body(json, 200, { 'Content-Type': 'application/json;charset=utf-8' });
  }
  exchange.header('response-encrypt', 'request-key');
  return exchange.text(encryptBody(json, sessionKey(exchange)));
}

const sessionKey = (exchange: Exchange) => unwrapSessionKey(exchange.req.header('encrypt-key') ?? '');

async function runControl(exchange: Exchange, world: World, controls: Controls): Promise<Response> {
  const caller = exchange.env.incoming.socket;
  if (!/^(::1$|(::ffff:)?127\.)/.test(caller.remoteAddress ?? '')) return exchange.notFound();
  // Refuses other websites that are open in the same browser.
  const page = exchange.req.header('origin') ?? world.origin;
  if (!appHosts.some((host) => page === world.origin.replace('localhost', host))) return exchange.notFound();
  // The call that drops all connections must still be answered.
  faultsIn(world).connections.delete(caller);
  const known = new Map(Object.entries<(options: never) => unknown>(controls));
  const control = known.get(exchange.req.param('name') ?? '');
  if (!control) return exchange.notFound();
  const text = await exchange.req.text();
  try {
    const result = await control((text ? parseWireJson(text) : {}) as never);
    return exchange.body(writeWireJson(result ?? null), 200, { 'Content-Type': 'application/json' });
  } catch (error) {
    return exchange.json({ error: String(error) }, 400);
  }
}
