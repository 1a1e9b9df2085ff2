/*
 * Answers the app's settings pages: features, documents, contact details, updates, account
 * deletion and feedback. The routes act for the user who calls, while `settingsControls` plays the
 * platform's side, such as releasing an update, reviewing a deletion or replying to feedback. Both
 * sides meet in the state of the world, so what a control changes is what the next request reads.
 */
import { codesIn } from '../auth/codes';
import { leaveAllGroups } from '../chat/groups/changes/succession';
import { accountWith } from '../control';
import { hostOf } from '../mini_programs/web_pages';
import { anyone, pageOf, type Routes, refuse, say } from '../routes';
import { proofOfBoundPhone, sendToBoundPhone } from '../security/routes';
import { sessionsIn } from '../sessions';
import { timeText, type World } from '../world';
import { type Cancellation, cancellationsIn } from './cancellations';
import { asWebPage, findDocument } from './documents';
import { type FeatureFlags, featureFlagsIn, featuresFor } from './feature_flags';
import { type Feedback, feedbackIn } from './feedback';
import { type Update, updateIn } from './update';

export const settingsRoutes: Routes = {
  'GET /app/setting/features': ({ world }) => featuresFor(world),

  'GET /app/setting/page': anyone(
    ({ world, text }) => findDocument(world, text('key').trim()) ?? refuse('协议不存在'),
  ),

  'GET /h5/page/:key': anyone(({ world, param }) => {
    const document = findDocument(world, param('key'));
    if (!document) return new Response('页面不存在', { status: 404 });
    return new Response(asWebPage(document), { headers: { 'Content-Type': 'text/html;charset=utf-8' } });
  }),

  'GET /app/setting/contact': anyone(({ world }) => ({
    servicePhone: '400-000-2026',
    serviceEmail: 'service@tavrel.example',
    serviceWeChat: 'tavrel_service',
    serviceQQ: '800002026',
    serviceWorkTime: '全天 24 小时',
    serviceUrl: `${hostOf(world, 'documents')}/h5/page/help_centre`,
    feedbackDisabled: false,
    feedbackTips: '描述得越具体，我们处理得越快',
    footerIcpText: '备案号：浙B2-20260000号-1A',
    footerIcpUrl: `${hostOf(world, 'documents')}/h5/page/disclaimer`,
    footerCopyrightText: '© 2026 Tavrel',
  })),

  'GET /app/setting/checkUpdate': anyone(({ world, int, text }) => {
    const { latest } = updateIn(world);
    // An equal build counts as current: with a latest build of 1,000,000, build 999,999 is offered
    // the update and 1,000,000 is not.
    if (!latest || latest.latestBuild <= int('build')) {
      return { hasUpdate: false, forceUpdate: false, latestVersion: text('version') };
    }
    return { hasUpdate: true, ...latest, updateUrl: `${world.origin}/`, fallbackUrls: [] };
  }),

  'GET /app/setting/cancel': ({ world, me }) => cancellationsIn(world).get(me.id),
  'GET /app/setting/cancel/smsCode': (call) => {
    // The purpose must match the one in the POST route below, which asks for the proof under the
    // same name.
    sendToBoundPhone(call, 'cancellation');
    return '验证码已发送到绑定手机';
  },

  'POST /app/setting/cancel': (call) => {
    const { world, me, text } = call;
    // Only a pending request blocks a new one. After a rejection or withdrawal the user can apply
    // again, and the new entry replaces the old.
    if (cancellationsIn(world).get(me.id)?.status === 'applied') refuse('注销申请正在审核中');
    // Comes before the entry is stored, so an error here leaves no request behind.
    codesIn(world).takeSms(proofOfBoundPhone(call, 'cancellation'));
    cancellationsIn(world).set(me.id, {
      status: 'applied',
      reason: text('reason'),
      auditNote: '',
      createTime: timeText(world.now()),
    });
  },

  'PUT /app/setting/cancel/revoke': ({ world, me }) => {
    const request = cancellationsIn(world).get(me.id);
    // Covers both no request and one that is already decided or withdrawn. `refuse` does not
    // return, so `request` is defined below.
    if (request?.status !== 'applied') refuse('没有可以撤销的注销申请');
    request.status = 'withdrawn';
  },

  'POST /app/setting/feedback': ({ world, me, text }) => {
    // Trimmed for the check only; the text is stored with its spaces.
    if (!text('content').trim()) refuse('请填写反馈内容');
    // Added at the front, because `replyToFeedback` takes the first row of an account as its
    // latest.
    feedbackIn(world).rows.unshift({
      id: world.newId(),
      accountId: me.id,
      content: text('content'),
      contact: text('contact'),
      images: text('imagesJson'),
      status: 'submitted',
      reply: '',
      createTime: timeText(world.now()),
    });
    return say('反馈已提交');
  },

  'GET /app/setting/feedback/list': (call) => {
    const own = feedbackIn(call.world).rows.filter(({ accountId }) => accountId === call.me.id);
    return pageOf(own, call);
  },
};

export const settingsControls = {
  features(world: World, flags: Partial<FeatureFlags>) {
    // Changes the shared object in place. Flags that are not passed keep their values.
    Object.assign(featureFlagsIn(world), flags);
  },

  releaseUpdate(world: World, update: Partial<Update>) {
    // Replaces the earlier release as a whole, so fields left out return to these defaults, not to
    // the previous values.
    updateIn(world).latest = {
      latestVersion: '1.1.0',
      latestBuild: 1_000_000,
      forceUpdate: false,
      changelogHtml: '<p>本次更新：</p><ul><li>找大神更快了</li><li>修复了一些小问题</li></ul>',
      ...update,
    };
  },

  reviewCancellation(
    world: World,
    { phone, ...review }: { phone: string } & Pick<Cancellation, 'status'> & Partial<Cancellation>,
  ) {
    const account = accountWith(world, phone);
    const request = cancellationsIn(world).get(account.id);
    if (request?.status !== 'applied') throw new Error(`${phone} has not applied`);
    // `phone` was split off above, so it is not written into the request. A decided request is no
    // longer `applied`, so a second review throws.
    Object.assign(request, review);
    // Only approval has effects beyond the request: the account leaves its groups and is signed
    // out everywhere.
    if (review.status !== 'approved') return;
    leaveAllGroups(world, account);
    sessionsIn(world).endAll(account);
  },

  replyToFeedback(world: World, { phone, reply }: { phone: string; reply: string }) {
    const account = accountWith(world, phone);
    const latest = feedbackIn(world).rows.find(({ accountId }) => accountId === account.id);
    if (!latest) throw new Error(`${phone} has sent no feedback`);
    // A second reply overwrites the first, since closed feedback is still found. Older feedback of
    // the account stays as it is.
    Object.assign(latest, { reply, status: 'closed' } satisfies Partial<Feedback>);
  },
};
