import { readFile } from 'node:fs/promises';
import { html } from 'hono/html';
import type { Account } from '../accounts';
import { anyone, type Routes } from '../routes';
import { type World, worldPart } from '../world';
import { launchTicketsIn } from './launch_tickets';

/** Each program has its own host, because the app stores permissions by host. */
export const hostOf = (world: World, program: string) =>
  world.origin.replace('localhost', `${program}.localhost`);

export const addressOf = (world: World, program: string) => `${hostOf(world, program)}/programs/${program}`;

const read = (path: string) => readFile(new URL(path, import.meta.url), 'utf8');

async function page(world: World, name: string, { status = 200, headers = {}, texts = {} } = {}) {
  const known = new Map(Object.entries<string>({ partner: hostOf(world, 'partner'), ...texts }));
  const text = (await read(`pages/${name}.html`)).replace(/\{\{(\w+)\}\}/g, (_, key: string) =>
    String(html`${known.get(key) ?? ''}`),
  );
  return new Response(text, { status, headers: { 'Content-Type': 'text/html;charset=utf-8', ...headers } });
}

/** Visitors who came with a ticket, by the id in the URL of their visit. */
const visitsIn = worldPart(() => new Map<string, Account>());

/** The platform's web pages, and external ones that misbehave. */
export const webPageRoutes: Routes = {
  'GET /kelvaro_page.js': anyone(
    async () =>
      new Response(await read('../../src/platform/web_frame/page_script.js'), {
        headers: { 'Content-Type': 'text/javascript' },
      }),
  ),
  'GET /programs/style.css': anyone(
    async () => new Response(await read('pages/style.css'), { headers: { 'Content-Type': 'text/css' } }),
  ),
  'GET /programs/shop': anyone(({ world }) =>
    page(world, 'shop', { texts: { banner: world.picture('banners/recruit.webp') } }),
  ),
  'GET /programs/goods': anyone(({ world }) => page(world, 'goods')),
  'GET /programs/sold_out': anyone(({ world }) => page(world, 'sold_out', { status: 404 })),
  'GET /programs/camera': anyone(({ world }) => page(world, 'camera')),
  'GET /programs/price_list': anyone(
    () =>
      new Response('星海立牌,880\n限量键帽,1280\n', {
        headers: { 'Content-Type': 'text/csv', 'Content-Disposition': 'attachment; filename="prices.csv"' },
      }),
  ),
  'GET /programs/academy': anyone(({ world, text }) => {
    const visits = visitsIn(world);
    const student = visits.get(text('visit'));
    if (student) return page(world, 'academy', { texts: { student: student.nickname } });
    const tickets = launchTicketsIn(world);
    const ticket = tickets.get(text('ticket'));
    tickets.delete(text('ticket'));
    if (!ticket || ticket.expiresAt < world.now()) return page(world, 'expired', { status: 403 });
    const visit = world.newId();
    visits.set(visit, ticket.account);
    return new Response(null, { status: 302, headers: { Location: `/programs/academy?visit=${visit}` } });
  }),
  'GET /programs/foreign': anyone(({ world }) => page(world, 'foreign')),
  'GET /programs/partner': anyone(({ world }) =>
    page(world, 'foreign', { headers: { 'X-Frame-Options': 'DENY' } }),
  ),
  'GET /programs/silent': anyone(() => new Promise(() => {})),
};
