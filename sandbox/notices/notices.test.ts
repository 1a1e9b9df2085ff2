import { expect, test } from 'vitest';
import { demoPhones } from '../accounts';
import { appUser } from '../chat/people/app_user';
import { startSandbox } from '../testing';
import { sendNotice } from './notices';

test('a notice arrives in the list and as a message, can be read, and can be deleted by its owner', async () => {
  const sandbox = await startSandbox();
  const buyer = appUser(sandbox, demoPhones.buyer);
  const other = appUser(sandbox, demoPhones.provider);
  const { id } = sendNotice(sandbox.world, buyer.account, {
    domain: 'ORDER',
    title: '大神已接单',
    content: '南枝接了你的单',
    targetType: 'STAFF_ORDER_DETAIL',
    targetExtra: { groupChatId: 'g1' },
    actionRequired: true,
  });
  const message = buyer.heard.flatMap(([name, content]) => (name === 'newMessage' ? [content] : []))[0]!;
  const { data } = message.elem as { data: string };
  expect(JSON.parse(data)).toMatchObject({
    schema: 'orvendi.biz.notice.v1',
    noticeId: id,
    targetExtra: { groupChatId: 'g1' },
  });
  expect(message.excludedFromUnread).toBe(true);

  const unread = async () => (await buyer.ask('GET /app/notice/unreadCounts')).data;
  const page = (fields: object) => buyer.ask('GET /app/notice/page', { pageNum: 1, pageSize: 20, ...fields });
  expect(await unread()).toEqual({ total: 2, actionRequired: 1 });
  const { rows, total } = await page({ domain: 'ORDER' });
  expect(rows[0]).toMatchObject({ id, read: false, targetExtraJson: '{"groupChatId":"g1"}' });
  expect((await buyer.ask('GET /app/notice/domainTotals')).data.ORDER).toBe(total);
  expect((await page({ pageNum: 2 })).rows.length).toBeGreaterThan(0);

  await other.ask(`POST /app/notice/${id}/read`);
  await other.ask('POST /app/notice/deleteBatch', { ids: [id] });
  expect((await page({ readFlag: '0' })).total).toBe(2);
  await buyer.ask(`POST /app/notice/${id}/read`);
  expect(await unread()).toEqual({ total: 1, actionRequired: 0 });
  await buyer.ask('POST /app/notice/readAll');
  expect((await unread()).total).toBe(0);
  await buyer.ask('POST /app/notice/deleteBatch', { ids: [id] });
  expect((await page({ domain: 'ORDER' })).total).toBe(total - 1);
  await sandbox.stop();
});
