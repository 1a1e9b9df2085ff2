import { when } from 'mobx';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { toggleMomentLike } from '@/community/feed/post_card/moment_actions';
import { readMomentComment } from '@/community/records';
import { connectSandbox, holdNextAnswer, signIn } from '@/core/testing';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { accountsIn, demoPhones } from '../../../../sandbox/accounts';
import { momentsIn } from '../../../../sandbox/community/moments';
import type { Sandbox } from '../../../../sandbox/server';
import { deleteComment, fetchMoment, momentChanges } from '../../community_api';
import { threadsOf } from './comment_threads';
import { MomentDetailScreen } from './moment_detail_screen';

let sandbox: Sandbox;
let screen: MomentDetailScreen;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn();
});
afterAll(() => sandbox.stop());
beforeEach(() => {
  toasts.hide();
  return () => screen?.scope.close();
});

/** The moment with the long talk. */
const talk = () => momentsIn(sandbox.world).find(({ content }) => content.startsWith('今晚开黑'))!;

async function open(id = talk().id) {
  screen = new MomentDetailScreen(new ScreenScope(), id);
  await screen.load();
}

/** Answers yes to the question that stands there. */
async function confirm() {
  await when(() => stack.top !== undefined);
  stack.top!.close(true);
}

const shownReplies = () => screen.repliesOf(screen.threads[0]!);

test('all comments and replies can be reached, page after page, each once', async () => {
  await open();
  expect([screen.threads.length, shownReplies().shown.length]).toEqual([10, 2]);
  while (shownReplies().hasMore) await screen.showMoreReplies(screen.threads[0]!);
  expect(shownReplies()).toMatchObject({ canFold: true, hasMore: false });
  screen.fold(screen.threads[0]!);
  expect(shownReplies().shown).toHaveLength(2);
  while (screen.hasMoreComments) await screen.loadMoreComments();
  expect(new Set(screen.comments.map(({ id }) => id)).size).toBe(screen.comments.length);
  expect(screen.comments.filter(({ replyCommentId }) => !replyCommentId)).toHaveLength(
    talk().comments.filter(({ target }) => !target).length,
  );
});

test('an answer stands under its talk and is counted; what fails stays in the field', async () => {
  await open();
  const before = screen.moment!.commentCount;
  const reply = screen.threads[0]!.replies[0]!;
  screen.answer(reply);
  screen.write('我也笑了');
  sandbox.control.refuse({ path: `/app/community/${screen.momentId}/comment`, msg: '服务繁忙' });
  expect(await screen.send()).toBe(false);
  expect([screen.text, screen.target?.id, toasts.current?.text]).toEqual(['我也笑了', reply.id, '服务繁忙']);
  const again = new MomentDetailScreen(new ScreenScope(), screen.momentId);
  expect([again.text, again.target]).toEqual(['我也笑了', screen.target]);
  const sent = await Promise.all([screen.send(), screen.send()]);
  expect([sent, screen.text, screen.moment!.commentCount]).toEqual([[true, false], '', before + 1]);
  expect(shownReplies().shown.at(-1)).toMatchObject({ content: '我也笑了', replyName: reply.name });
});

test('who leaves before his comment is refused hears of it, and finds his words again', async () => {
  await open();
  screen.write('说完就走');
  sandbox.control.refuse({ path: `/app/community/${screen.momentId}/comment`, msg: '评论含有敏感词' });
  const sent = screen.send();
  screen.scope.close();
  expect(await sent).toBe(false);
  const { text } = new MomentDetailScreen(new ScreenScope(), screen.momentId);
  expect([toasts.current?.text, text]).toEqual(['评论含有敏感词', '说完就走']);
});

test('a comment is posted once and shows up, also when the page is left and opened again meanwhile', async () => {
  await open();
  screen.write('只说一次');
  const answerNow = holdNextAnswer('/comment');
  const sent = screen.send();
  await answerNow.reached;
  screen.scope.close();
  await open();
  expect([screen.text, screen.isSending]).toEqual(['只说一次', true]);
  screen.write('只说一次，再说一句');
  answerNow();
  await sent;
  expect(screen.text).toBe('，再说一句');
  expect(screen.comments.filter(({ content }) => content === '只说一次')).toHaveLength(1);
  screen.write('');
});

test('an answer never becomes a comment to everybody', async () => {
  await open();
  const [first, other] = screen.threads.map(({ root }) => root);
  screen.write('大家好');
  const answerNow = holdNextAnswer('/comment');
  const sent = screen.send();
  await answerNow.reached;
  screen.answer(first);
  screen.write('只回给你一个人');
  answerNow();
  await sent;
  expect(screen.target?.id).toBe(first!.id);
  await screen.send();
  expect(talk().comments.find(({ content }) => content === '只回给你一个人')?.target).toBeTruthy();
  expect(screen.target).toBeUndefined();

  screen.answer(other);
  screen.write('你还欠我一局');
  talk().comments.splice(
    talk().comments.findIndex(({ id }) => id === other!.id),
    1,
  );
  for (const _ of [1, 2]) {
    expect(await screen.send()).toBe(false);
    expect([toasts.current?.text, screen.text, screen.target?.id]).toEqual([
      '该评论已被删除',
      '你还欠我一局',
      other!.id,
    ]);
  }
  screen.answer(undefined);
  expect(await screen.send()).toBe(true);
});

test('a comment of somebody who has left by then counts in the lists', async () => {
  await open();
  const counts: (number | undefined)[] = [];
  onTestFinished(momentChanges.listen(({ news }) => counts.push(news?.commentCount)));
  screen.write('走了也算');
  const sent = screen.send();
  screen.scope.close();
  await sent;
  expect(counts).toEqual([talk().comments.length]);
});

test('a comment whose answer got lost is not sent twice', async () => {
  await open();
  const posted = () => talk().comments.filter(({ content }) => content === '信号不好').length;
  const { fetch } = globalThis;
  for (const target of [undefined, screen.threads[0]!.root]) {
    const before = posted();
    screen.answer(target);
    screen.write('信号不好');
    vi.stubGlobal('fetch', async (...call: Parameters<typeof fetch>) => {
      await fetch(...call);
      vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')));
      throw new TypeError('offline');
    });
    expect(await screen.send()).toBe(false);
    vi.unstubAllGlobals();
    expect([posted(), screen.text]).toEqual([before + 1, '信号不好']);
    expect(await screen.send()).toBe(true);
    expect([posted(), screen.text]).toEqual([before + 1, '']);
  }
});

test('a comment that is sent while the moment still loads stays, although it belongs on a later page', async () => {
  const known = await fetchMoment(talk().id);
  screen = new MomentDetailScreen(new ScreenScope(), known.id, known);
  sandbox.control.slowOrigin({ ms: 40 });
  const loaded = screen.load();
  screen.write('抢在前面');
  await Promise.all([screen.send(), loaded]);
  sandbox.control.startOrigin();
  expect(screen.threads.at(-1)?.root.content).toBe('抢在前面');
});

test('a comment that was deleted elsewhere counts as deleted, and nobody answers it any more', async () => {
  const moment = talk();
  await open();
  screen.write('删两次');
  await screen.send();
  const comment = screen.comments.at(-1)!;
  screen.answer(comment);
  await deleteComment(comment.id);
  const deleted = screen.deleteComment(comment);
  await confirm();
  await deleted;
  expect([toasts.current?.text, screen.target]).toEqual(['已删除', undefined]);
  expect(screen.moment!.commentCount).toBe(moment.comments.length);
});

test('a deleted comment takes all its answers along, and however many go, all others can be reached', async () => {
  const moment = talk();
  moment.author = accountsIn(sandbox.world).withPhone(demoPhones.buyer)!;
  await open();
  for (const { root } of screen.threads.slice(0, 3)) {
    const deleted = screen.deleteComment(root);
    await confirm();
    await deleted;
    expect(screen.moment!.commentCount).toBe(moment.comments.length);
  }
  while (screen.hasMoreComments) await screen.loadMoreComments();
  expect(screen.threads).toHaveLength(moment.comments.filter(({ target }) => !target).length);
});

test('a moment that is deleted while somebody comments leaves the lists and keeps the words', async () => {
  const id = sandbox.control.postMoment({ phone: demoPhones.provider, content: '马上就删' });
  const gone: (string | undefined)[] = [];
  const stop = momentChanges.listen((change) => change.isGone && gone.push(change.id));
  await open(id);
  sandbox.control.removeMoment({ id });
  screen.write('等等');
  expect(await screen.send()).toBe(false);
  await when(() => screen.isGone);
  expect([screen.text, gone]).toEqual(['等等', [id]]);
  stop();
});

test('a like during the load is not undone by the answer', async () => {
  const known = await fetchMoment(talk().id);
  screen = new MomentDetailScreen(new ScreenScope(), known.id, known);
  sandbox.control.slowOrigin({ ms: 40 });
  const loaded = screen.load();
  await Promise.all([toggleMomentLike(known), loaded]);
  sandbox.control.startOrigin();
  expect(screen.moment).toMatchObject({ isLiked: !known.isLiked });
});

test('replies whose comment is not loaded stand together', () => {
  const reply = (id: string, rootId: string, replyCommentId: string) =>
    readMomentComment({ id, rootId, replyCommentId });
  const threads = threadsOf([reply('2', '1', '1'), reply('3', '1', '2'), readMomentComment({ id: '4' })]);
  expect(threads.map(({ root, replies }) => [root.id, ...replies.map(({ id }) => id)])).toEqual([
    ['4'],
    ['2', '3'],
  ]);
});
