import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { connectSandbox, holdNextAnswer, loseLineAt, signIn } from '@/core/testing';
import { LocalFile } from '@/platform/files';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones, demoUsernames } from '../../sandbox/accounts';
import type { Sandbox } from '../../sandbox/server';
import { readReportReason } from './report_form_records';
import { ReportFormScreen } from './report_form_screen';
import { loadMyReport, loadMyReports } from './reports_api';
import { reportChanges, reportResultText } from './user_report';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn();
});
afterAll(() => sandbox.stop());

test('a report names what is missing, keeps its draft after a refusal, and shows its result', async () => {
  const form = new ReportFormScreen(new ScreenScope(), { scene: 'HOME' });
  await form.load();
  const told: (string | undefined)[] = [];
  const tries = async () => {
    await form.submit();
    told.push(toasts.current?.text);
  };
  await tries();
  form.setAccount(demoUsernames.newcomer);
  await form.confirmTarget();
  expect(form.target).toBeDefined();
  form.setAccount(` ${demoUsernames.provider} `);
  expect(form.target).toBeUndefined();
  await form.confirmTarget();
  expect(form.target).toMatchObject({ nickname: '南枝', isProvider: true });
  await tries();
  const { reasonCode } = form.reasons.find(({ contentRequired }) => contentRequired)!;
  form.draft.change({ reasonCode });
  await tries();
  const file = LocalFile.from(new Blob(['x']), 'a.png');
  sandbox.control.refuse({ path: '/app/resource/oss/upload', times: 2 });
  await form.pictures.take([{ file }]);
  await tries();
  await tries();
  form.setContent('骗人');
  sandbox.control.refuse({ path: '/app/report/user', msg: '请稍后再试' });
  await tries();
  expect(told).toEqual([
    '请先确认被举报用户',
    '请选择举报类型',
    '请按要求上传举报截图',
    '有截图上传失败，请点击重试或删除后再提交',
    '请填写举报描述',
    '请稍后再试',
  ]);
  expect([form.isSubmitted, form.content]).toEqual([false, '骗人']);
  const again = new ReportFormScreen(new ScreenScope(), { scene: 'HOME' });
  expect([again.content, again.pictures.stored.length, again.draft.isRestored]).toEqual(['骗人', 1, true]);
  expect(new ReportFormScreen(new ScreenScope(), { scene: 'CHAT', account: 'other' }).content).toBe('');
  const { total } = await loadMyReports();
  const left = new ReportFormScreen(new ScreenScope(), { scene: 'HOME' });
  await left.load();
  sandbox.control.refuse({ path: '/app/report/user', msg: '忙' });
  const leaving = left.submit();
  left.scope.close();
  await leaving;
  expect(toasts.current?.text).toBe('忙');
  const followed = vi.fn();
  reportChanges.listen(followed);
  const restoreLine = loseLineAt('/app/report/user');
  await form.submit();
  restoreLine();
  expect(form.isSubmitted).toBe(false);
  const sending = form.submit();
  form.scope.close();
  await sending;
  expect([toasts.current?.text, (await loadMyReports()).total]).toEqual(['举报已提交', total + 1]);
  expect(followed).toHaveBeenCalled();

  sandbox.control.decideReport({ phone: demoPhones.buyer, resultAction: 'BAN', banDurationCode: 'forever' });
  const { rows } = await loadMyReports();
  const report = await loadMyReport(rows[0]!.id);
  expect([report.targetNickname, report.evidenceUrls.length, reportResultText(report)]).toEqual([
    '南枝',
    1,
    '处理结果：封禁永久',
  ]);
});

test('text added while a failed picture is retried is included in the report', async () => {
  const form = new ReportFormScreen(new ScreenScope(), { scene: 'CHAT', account: demoUsernames.provider });
  await form.load();
  form.draft.change({ reasonCode: form.reasons[0]!.reasonCode, content: '骗人' });
  sandbox.control.refuse({ path: '/app/resource/oss/upload' });
  await form.pictures.take([{ file: LocalFile.from(new Blob(['x']), 'a.png') }]);
  const answerNow = holdNextAnswer('/oss/upload');
  const submitting = form.submit();
  await answerNow.reached;
  form.setContent('骗人，有聊天记录');
  answerNow();
  await submitting;
  const { rows } = await loadMyReports();
  expect((await loadMyReport(rows[0]!.id)).content).toBe('骗人，有聊天记录');
});

test('the reported account has to be entered only if it is unknown or cannot be found', async () => {
  const known = new ReportFormScreen(new ScreenScope(), { scene: 'CHAT', account: demoUsernames.provider });
  await known.load();
  expect([known.typesAccount, known.target?.nickname]).toEqual([false, '南枝']);
  const lost = new ReportFormScreen(new ScreenScope(), { scene: 'CHAT', account: 'nobody' });
  await lost.load();
  expect([lost.typesAccount, toasts.current?.text]).toEqual([true, '未找到该用户']);
});

test('a report is about its own person and post, whatever was typed in another one', async () => {
  const post = { scene: 'POST', account: demoUsernames.provider, sourceType: 'MOMENT' } as const;
  const open = async (sourceId: string) => {
    const form = new ReportFormScreen(new ScreenScope(), { ...post, sourceId, momentId: sourceId });
    await form.load();
    return form;
  };
  sandbox.control.refuse({ path: '/app/report/target', msg: '服务繁忙', times: 1 });
  const first = await open('1');
  first.setAccount(demoUsernames.newcomer);
  await first.confirmTarget();
  first.setContent('这条骗人');
  expect(first.target?.nickname).not.toBe('南枝');
  const [again, other] = [await open('1'), await open('2')];
  expect([again.target?.nickname, again.content]).toEqual(['南枝', '这条骗人']);
  expect([other.target?.nickname, other.content]).toEqual(['南枝', '']);
});

test.each([
  [{ evidenceMaxCount: 0, contentMaxLength: 0 }, [1, 1, false]],
  [{ evidenceMaxCount: '20', contentMaxLength: 9999, contentRequired: 'TRUE' }, [9, 5000, true]],
])('the limits of a reason are kept within bounds', (json, [images, length, required]) => {
  expect(readReportReason(json)).toMatchObject({
    evidenceMaxCount: images,
    contentMaxLength: length,
    contentRequired: required,
  });
});
