import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { parseRuntimeConfig } from '../config/runtime_config';
import { globalCache } from '../storage/cache_store';
import { chooseServiceOrigin, currentOrigin, reprobeOrigins } from './origins';
import { apiRequest } from './request';

/** Backends under separate origins, each of which can be slow or down. */
const state = [
  { delay: 0, status: 200 },
  { delay: 0, status: 200 },
  { delay: 0, status: 200 },
];
let servers: Server[];
let origins: string[];

beforeEach(async () => {
  for (const one of state) Object.assign(one, { delay: 0, status: 200 });
  servers = state.map((one) =>
    createServer((_, answer) => setTimeout(() => answer.writeHead(one.status).end(), one.delay)).listen(0),
  );
  origins = servers.map((server) => `http://localhost:${(server.address() as AddressInfo).port}`);
  parseRuntimeConfig(
    JSON.stringify({
      baseUrls: origins,
      baseUrlProbePath: '/health',
      androidClientId: 'a',
      iosClientId: 'i',
      rsaPublicKeyBase64: 'k',
    }),
  );
  globalCache.remove('network.selected_origin');
});
afterEach(() => {
  for (const server of servers) {
    server.closeAllConnections();
    server.close();
  }
});

const stored = () => globalCache.read('network.selected_origin');

test('the app starts with the origin of the last run if it is still configured', () => {
  globalCache.write('network.selected_origin', origins[1]);
  chooseServiceOrigin();
  expect(currentOrigin()).toBe(origins[1]);
  globalCache.write('network.selected_origin', 'http://gone.example');
  chooseServiceOrigin();
  expect(currentOrigin()).toBe(origins[1]);
});

test.each([
  ['a little faster', { delay: 100, status: 200 }, 0],
  ['much faster', { delay: 450, status: 200 }, 2],
  ['the only healthy one', { delay: 0, status: 404 }, 2],
])('the app moves to an origin that is %s, or stays: %o', async (_, first, winner) => {
  Object.assign(state[0]!, first);
  Object.assign(state[1]!, { status: 503 });
  globalCache.write('network.selected_origin', origins[0]);
  chooseServiceOrigin();
  globalCache.remove('network.selected_origin');
  await vi.waitUntil(stored);
  expect(stored()).toBe(origins[winner]);
  expect(currentOrigin()).toBe(origins[winner]);
});

test('the first healthy answer wins; without one the origin stays', async () => {
  Object.assign(state[0]!, { status: 503 });
  Object.assign(state[1]!, { delay: 2000 });
  await reprobeOrigins();
  expect([currentOrigin(), stored()]).toEqual([origins[2], origins[2]]);
  for (const one of state) Object.assign(one, { status: 500, delay: 0 });
  await reprobeOrigins();
  expect(currentOrigin()).toBe(origins[2]);
});

test('a read moves to another origin if the gateway cannot reach the backend', async () => {
  globalCache.write('network.selected_origin', origins[0]);
  chooseServiceOrigin();
  await vi.waitUntil(stored);
  Object.assign(state[0]!, { status: 502 });
  await apiRequest('GET', '/anything', '查询', { withAuth: false });
  expect(currentOrigin()).not.toBe(origins[0]);
});
