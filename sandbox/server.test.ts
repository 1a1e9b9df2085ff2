/*
 * Drives a running sandbox over HTTP and checks what its clients depend on: how ids are written,
 * how long sessions last, which input is refused and how files and pages are served. Requests go
 * through `send` and `post`, or through `appUser` where a test acts as a user of the app, while
 * `sandbox.control` changes the world from the side, for instance its clock. Refusals by app
 * routes are read from `code` or `msg` in the JSON body; the HTTP status is compared for health,
 * control and file requests.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { decryptText, encryptText, newSessionKey, wrapSessionKey } from '../src/core/network/body_encryption';
import { demoPhones } from './accounts';
import { appUser } from './chat/people/app_user';
import type { Sandbox } from './server';
import { startSandbox } from './testing';
import { parseWireJson, writeWireJson } from './wire_json';

let sandbox: Sandbox;
// A new sandbox for each test keeps a moved clock, a stopped origin or a changed profile from
// reaching the next one.
beforeEach(async () => {
  sandbox = await startSandbox();
});
afterEach(() => sandbox.stop());

const demoLogin = { grantType: 'frontendPassword', username: demoPhones.buyer, password: 'demo1234' };

const send = (path: string, init?: RequestInit) => fetch(`${sandbox.world.origin}${path}`, init);
const post = async (path: string, body: object) =>
  (await send(path, { method: 'POST', body: JSON.stringify(body) })).json();
const withToken = (token: string) => ({ headers: { Authorization: `Bearer ${token}` } });
/**
 * Probes whether an access token still works: the body's `code` is 200 if it does and 401 if not.
 */
const codeOfOwnInfo = async (token: string) =>
  (await (await send('/app/user/getInfo', withToken(token))).json()).code;

test('ids are numbers on the wire and strings in the code', () => {
  // `quote` and `path` hold an id between quotation marks inside a longer text. Such digits must
  // stay text, even after an escaped backslash, while the 19-digit values of `id` and `ids` lose
  // their quotes. The 11-digit phone number keeps them.
  const inside = {
    id: '1893745120986431001',
    ids: ['1893745120986431002'],
    phone: '13800000001',
    quote: '他说"1893745120986431003"',
    path: 'C:\\"1893745120986431004',
    price: 12.5,
  };
  const wire = writeWireJson(inside);
  expect(wire).toContain('"id":1893745120986431001,"ids":[1893745120986431002],"phone":"13800000001"');
  expect(parseWireJson(wire)).toEqual(inside);
});

test('an expired session can be renewed once, and a login elsewhere ends it', async () => {
  const { data: first } = await post('/auth/login', demoLogin);
  expect(await codeOfOwnInfo(first.access_token)).toBe(200);

  // Three hours exceed the two-hour life of the access token but not the 30 days of the refresh
  // token.
  sandbox.control.moveClock({ ms: 3 * 3600_000 });
  expect(await codeOfOwnInfo(first.access_token)).toBe(401);
  const { data: renewed } = await post('/auth/refresh', { refresh_token: first.refresh_token });
  // This use of the new access token also confirms the renewal. Without it, the old refresh token
  // would still be accepted in the next step, because `renew` allows a repeat until then.
  expect(await codeOfOwnInfo(renewed.access_token)).toBe(200);
  expect((await post('/auth/refresh', { refresh_token: first.refresh_token })).code).toBe(401);

  // The session leaves the list of open ones, so its refresh token fails as well, although its
  // time has not run out.
  sandbox.control.signInElsewhere({ phone: demoPhones.buyer });
  expect(await codeOfOwnInfo(renewed.access_token)).toBe(401);
  expect((await post('/auth/refresh', { refresh_token: renewed.refresh_token })).code).toBe(401);
});

test('encrypted requests are accepted, and the answer is encrypted on request', async () => {
  const key = newSessionKey();
  // The body is encrypted with a fresh session key, which travels in a header, wrapped with the
  // sandbox's public key. `response-encrypt` asks for an answer under the same key, so the client
  // can read it without another exchange.
  const answer = await send('/auth/login', {
    method: 'POST',
    headers: {
      'encrypt-key': wrapSessionKey(key, String(sandbox.runtimeConfig.rsaPublicKeyBase64)),
      isEncrypt: 'true',
      'response-encrypt': 'request-key',
    },
    body: encryptText(JSON.stringify(demoLogin), key),
  });
  expect(answer.headers.get('response-encrypt')).toBe('request-key');
  const { data } = JSON.parse(decryptText(await answer.text(), key));
  expect(await codeOfOwnInfo(data.access_token)).toBe(200);
});

test('one origin can be down while the other answers', async () => {
  const [byName, byAddress] = sandbox.runtimeConfig.baseUrls as [string, string];
  sandbox.control.stopOrigin({ host: 'localhost' });
  await expect(fetch(`${byName}/health`)).rejects.toThrow();
  expect((await fetch(`${byAddress}/health`)).status).toBe(200);
  sandbox.control.startOrigin();
  expect((await fetch(`${byName}/health`)).status).toBe(200);
});

test('a long string without a closing quote is rejected quickly', async () => {
  const start = performance.now();
  // The text holds 60,000 escaped quotes and no real closing one. The time limit catches a parser
  // whose work grows steeply with the number of quotes.
  expect(() => parseWireJson(`{"a":1234567890123456789,"b":"${'\\"'.repeat(60_000)}`)).toThrow(SyntaxError);
  expect(performance.now() - start).toBeLessThan(4000);
});

test('a repeated upload is stored once, and no upload can run as a web page', async () => {
  const { data: session } = await post('/auth/login', demoLogin);
  // Uploads the same eight bytes each time, so differences in the answers come from the name and
  // the type alone. The content type of the form is left to `fetch`, which has to add the
  // boundary.
  const keep = async (name: string, type: string) => {
    const body = new FormData();
    body.set('file', new File(['<script>'], name, { type }));
    const path = '/app/resource/oss/upload';
    return (await send(path, { method: 'POST', body, ...withToken(session.access_token) })).json();
  };
  const headersOf = async (name: string, type: string) => {
    const { headers } = await fetch((await keep(name, type)).data.url);
    return [headers.get('content-type'), headers.get('content-disposition')];
  };
  // These types are served as they were sent and without a `content-disposition`, so a browser can
  // show them in place.
  for (const type of ['image/png', 'audio/wav', 'video/mp4', 'application/pdf', 'text/plain']) {
    expect(await headersOf('a', type)).toEqual([type, null]);
  }
  // Types that a browser may treat as markup or styles, including a list that merely starts with
  // an image type. They come back as a plain download, and the `.png` in the name does not change
  // that.
  const pages = ['text/html', 'text/xsl', 'image/svg+xml', 'video/x+xml', 'image/png, text/html', 'text/css'];
  for (const type of pages) {
    expect(await headersOf('a.png', type), type).toEqual(['application/octet-stream', 'attachment']);
  }
  expect(await headersOf('游戏 截图.svg', '')).toEqual(['application/octet-stream', 'attachment']);

  const { data } = await keep('a.png', 'image/png');
  expect((await keep('a.png', 'image/png')).data).toEqual(data);
  // Both ends of a range count, so bytes 1 to 6 of `<script>` are `script`, without the brackets.
  const part = await fetch(data.url, { headers: { Range: 'bytes=1-6' } });
  expect([part.status, await part.text()]).toEqual([206, 'script']);
});

test('unknown login types are refused, and other websites cannot use the controls', async () => {
  // Plain objects inherit these names, so a bare property lookup would find a value for them.
  for (const grantType of ['constructor', '__proto__']) {
    expect(await post('/auth/login', { ...demoLogin, grantType })).toMatchObject({ code: 500, data: null });
  }
  // Moving the clock by 0 ms changes nothing, so just the status tells whether the origin was
  // accepted.
  const control = async (origin: string) =>
    (await send('/control/moveClock', { method: 'POST', headers: { origin }, body: '{"ms":0}' })).status;
  const { origin } = sandbox.world;
  expect(await control(origin)).toBe(200);
  // A subdomain on the same port counts as another site. Browsers send the text `null` for pages
  // with an opaque origin.
  for (const other of ['https://example.com', origin.replace('localhost', 'shop.localhost'), 'null']) {
    expect(await control(other)).toBe(404);
  }
});

test('fields with invalid values are refused', async () => {
  const user = appUser(sandbox, demoPhones.buyer);
  // The cases are an object that cannot be turned into a string, a NUL character, a list with a
  // non-text item, a text in place of a list, and 400 digits, which become `Infinity` as a number.
  const odd: [string, object][] = [
    ['POST /app/setting/feedback', { content: { toString: 1 } }],
    ['POST /app/setting/feedback', { content: 'a\u0000b' }],
    ['POST /app/report/user', { evidenceOssIds: [{}] }],
    ['POST /app/report/user', { evidenceOssIds: '1' }],
    ['GET /app/report/my', { pageNum: '9'.repeat(400) }],
  ];
  for (const [route, fields] of odd) {
    expect(await user.ask(route, { ...fields }), route).toMatchObject({ code: 400, msg: '请求参数格式错误' });
  }
  // A date in the future, one with an impossible month and day, and a text that is no date.
  for (const birthday of ['2999-01-01', '2001-99-99', '昨天']) {
    expect(await user.ask('PUT /app/user/profile', { birthday })).toMatchObject({ msg: '生日不正确' });
  }
});

test('misleading names and pictures from other servers are refused', async () => {
  const user = appUser(sandbox, demoPhones.buyer);
  const save = async (changes: object) => (await user.ask('PUT /app/user/profile', { ...changes })).code;
  // The first three pose as the platform or its support, one of them with a full-width letter. The
  // others contain a zero-width space, a change of writing direction or characters that look
  // blank.
  for (const nickname of [
    '平台 通知',
    'Ｔavrel',
    '腾讯客服',
    '阿\u200b豪',
    '\u202e阿豪',
    '\u3164',
    '阿豪\u2800',
  ]) {
    expect(await save({ nickname }), nickname).toBe(500);
  }
  expect(await save({ avatar: 'https://example.com/seen.png' })).toBe(500);
  expect(await save({ profileTags: ['一', '二', '三', '四', '五'] })).toBe(500);
  const endless = { content: '长'.repeat(1_000_000) };
  expect((await user.ask('POST /app/setting/feedback', endless)).msg).toBe('内容过长');
  // The emoji contain zero-width joiners and variation selectors, so a filter that drops every
  // invisible character would break valid names.
  expect(await save({ nickname: '阿豪👨‍👩‍👧❤️1️⃣', avatar: sandbox.world.picture('avatars/ahao.webp') })).toBe(
    200,
  );

  // Markup is allowed in a nickname, so the page that shows it has to escape it. The scan must be
  // confirmed first, because that ties the user to the code on the desktop page.
  await save({ nickname: '<img src=x>' });
  const { sid } = sandbox.control.showDesktopCode();
  await user.ask('POST /app/scanLogin/confirm', { sid });
  const desktop = await send(`/desktop?sid=${sid}`);
  expect(desktop.headers.get('content-security-policy')).toBe("frame-ancestors 'none'");
  expect(await desktop.text()).toContain('&lt;img src=x&gt;');
});
