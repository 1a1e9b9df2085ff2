import { once } from 'node:events';
import { connect } from 'node:net';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { demoPhones } from '../accounts';
import { accountWith } from '../control';
import type { Sandbox } from '../server';
import { sessionsIn } from '../sessions';
import { startSandbox } from '../testing';
import { groupsIn } from './groups/groups';
import { appUser } from './people/app_user';

let sandbox: Sandbox;
beforeEach(async () => {
  sandbox = await startSandbox();
});
afterEach(() => sandbox.stop());

/** Opens a connection that can send invalid frames. */
async function openSocket() {
  const socket = new WebSocket(`${sandbox.world.origin.replace('http', 'ws')}/chat`);
  socket.setMaxListeners(0);
  await new Promise((resolve) => socket.once('open', resolve));
  /** Returns the answer, or the close code of the socket. */
  const say = (frame: string | Buffer) =>
    // biome-ignore lint/suspicious/noExplicitAny: The tests say what they expect.
    new Promise<any>((resolve) => {
      socket.on('message', (data) => {
        const answer = JSON.parse(String(data));
        if ('re' in answer) resolve(answer);
      });
      socket.once('close', resolve);
      socket.send(frame);
    });
  const logIn = (phone: string) => {
    const { userSig, account } = sessionsIn(sandbox.world).start(accountWith(sandbox.world, phone));
    const args = { userId: account.imUserId, userSig, device: { toString: 1 } };
    return say(JSON.stringify({ id: 'login', call: 'login', args }));
  };
  return { say, logIn };
}

test('an invalid frame closes only the connection that sent it', async () => {
  const buyer = await openSocket();
  expect(await buyer.logIn(demoPhones.buyer)).toMatchObject({ code: 0 });
  const broken = [
    '',
    '{',
    'null',
    '"login"',
    '[]',
    '{"id":"1","call":"login"}',
    '{"id":"1","call":"login","args":null}',
    '{"id":{"toString":1},"call":"send","args":{}}',
    '{"id":"","call":"send","args":{}}',
    Buffer.from([0xff, 0, 0xff]),
    '['.repeat(100_000),
  ];
  for (const frame of broken) {
    expect(await (await openSocket()).say(frame), String(frame).slice(0, 50)).toBe(1007);
  }
  expect(await (await openSocket()).say(' '.repeat(2_000_000))).toBe(1009);
  const unnamed = '{"id":"1","call":"login","args":{"userSig":{"toString":1}}}';
  expect(await (await openSocket()).say(unnamed)).toMatchObject({ code: 70003 });
  expect(await buyer.say('{"id":"2","call":"ping","args":{}}')).toMatchObject({ re: '2', code: 0 });
});

test('errors outside of a call are logged and do not end the server', async () => {
  const upgrade = connect(sandbox.port, 'localhost');
  upgrade.write('GET / HTTP/1.1\r\nHost: localhost\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n');
  await once(sandbox.http, 'upgrade');
  upgrade.resetAndDestroy();

  const buyer = await openSocket();
  await buyer.logIn(demoPhones.buyer);
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const group = groupsIn(sandbox.world).withNumber('10086')!;
  Object.assign(group, { name: 1n }); // Not possible in JSON, so the answer fails.
  void buyer.say('{"id":"1","call":"joinedGroups","args":{}}');
  await vi.waitFor(() => expect(log).toHaveBeenCalled());
  log.mockRestore();
  expect(await buyer.say('{"id":"2","call":"ping","args":{}}')).toMatchObject({ re: '2' });
});

test('messages and groups cannot show pictures from other servers', async () => {
  const { world } = sandbox;
  const buyer = appUser(sandbox, demoPhones.buyer);
  const { id: userId } = appUser(sandbox, demoPhones.provider);
  const [own, foreign] = [world.picture('stickers/duck/ok.webp'), 'https://example.com/seen.png'];
  const sticker = (url: string) =>
    buyer.chat('send', {
      userId,
      elemType: 2,
      elem: { data: `{"type":"px_sticker","data":{"url":"${url}"}}` },
    });
  expect([sticker(own).code, sticker(foreign).code]).toEqual([0, 6017]);
  const recommend = (data: unknown) =>
    buyer.chat('send', { userId, elemType: 2, elem: { data: JSON.stringify({ type: 'px_card', data }) } });
  const elsewhere = `${world.origin}/files/../programs/silent`;
  const cards = [
    { avatar: own },
    { avatar: foreign },
    JSON.stringify({ avatar: foreign }),
    { avatar: elsewhere },
  ];
  expect(cards.map((card) => recommend(card).code)).toEqual([0, 6017, 6017, 6017]);
  const images = [{ url: own }, { url: foreign }];
  const { data: picture } = buyer.chat('send', { userId, elemType: 3, elem: { images } });
  expect(picture.elem.images).toEqual([{ url: own }, { url: '' }]);
  const fromTheFuture = { elemType: 1, elem: { text: '在' }, onlineOnly: true, clientTime: 9e15 };
  const { data: passing } = buyer.chat('send', { userId, ...fromTheFuture });
  expect(passing.serverTime).toBeLessThanOrEqual(world.now() / 1000);
  const { groupId } = groupsIn(world).withNumber('10086')!;
  for (const changes of [{ faceUrl: foreign }, { faceUrl: null }, { allMuted: [[true]] }]) {
    expect(buyer.chat('setGroupInfo', { groupId, changes }).code).toBe(10004);
  }
});

test('unknown calls are refused, and calls with invalid arguments are answered', async () => {
  const { logIn, say } = await openSocket();
  await logIn(demoPhones.buyer);
  for (const call of ['constructor', '__proto__', 'toString']) {
    expect(await say(JSON.stringify({ id: call, call, args: {} }))).toMatchObject({ re: call, code: 7013 });
  }
  const odd = { toString: 1 };
  const args = { id: odd, ids: [odd], texts: 'no list', userId: null, elem: 'no elem', changes: odd };
  for (const call of ['history', 'findMessages', 'statuses', 'send', 'setDraft', 'setGroupInfo', 'accept']) {
    const answer = await say(JSON.stringify({ id: `odd ${call}`, call, args }));
    expect(answer, call).toMatchObject({ re: `odd ${call}` });
  }
});
