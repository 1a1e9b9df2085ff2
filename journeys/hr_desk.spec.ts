import type { Browser, Page } from '@playwright/test';
import { demoPhones } from '../sandbox/accounts';
import type { Sandbox } from '../sandbox/server';
import { expect, signIn, test } from './app';

async function openFromMe(browser: Browser, sandbox: Sandbox, phone: string, entry: string): Promise<Page> {
  const page = await (await browser.newContext()).newPage();
  await signIn(page, sandbox, phone);
  await page.getByRole('navigation').getByText('我的').tap();
  await page.getByRole('button', { name: entry }).tap();
  return page;
}

test("changes by HR show on the applicant's phone, and the contract copies on both", async ({
  browser,
  sandbox,
}) => {
  test.slow();
  const applicant = await openFromMe(browser, sandbox, '13600001111', '大神入驻');
  const hr = await openFromMe(browser, sandbox, demoPhones.hr, '人事工作台');
  const tap = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last().tap();
  await expect(applicant.getByText('已匹配专属入驻顾问')).toBeVisible();

  await tap(hr, /待开始/);
  await tap(hr, /1 个方向/);
  await tap(hr, '开始沟通');
  await tap(hr, '确认');
  await expect(applicant.getByText('入驻沟通中').first()).toBeVisible();

  await tap(hr, '新建合同');
  for (const day of [/^开始日期/, /^结束日期/]) {
    await tap(hr, day);
    await tap(hr, /^确定/);
    await expect(hr.getByRole('dialog')).toBeHidden();
  }
  await tap(hr, '保存合同');
  await expect(hr.getByText('合同已发起，请通知申请人上传合同副本')).toBeVisible();

  const send = async (page: Page) => {
    const chooser = page.waitForEvent('filechooser');
    await tap(page, '添加');
    await tap(page, /从相册选择/);
    await (await chooser).setFiles('journeys/fixtures/turned_photo.jpg');
    await expect(page.getByText('1/9')).toBeVisible();
  };
  await send(applicant);
  await tap(applicant, '确认提交合同副本');
  await tap(applicant, '确认提交');
  await expect(hr.getByText('申请人暂未上传')).toBeHidden();

  await send(hr);
  await tap(hr, '保存合同');
  await expect(hr.getByText('已锁定')).toBeVisible();
  await expect(applicant.getByText('双方合同副本已提交，正在等待后台核验。')).toBeVisible();
});
