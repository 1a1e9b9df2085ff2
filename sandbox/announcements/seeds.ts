/*
 * Turns a fixed list of texts into announcements for a world. A text has an age instead of a date,
 * and the world's clock minus that age gives its time of publication. The dates in its title and
 * content are then counted from that time, so the texts stay plausible whenever they are built.
 */
import type { World } from '../world';
import type { Announcement } from './announcements';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

interface Text extends Pick<Announcement, 'title' | 'contentHtml' | 'cover'> {
  /** Time since publication in milliseconds. `{date}` in a text is the day of publication, `{nextWeek}` a week later. */
  age: number;
}

/**
 * Sorted by rising age, from 2 hours to 380 days. The mapping keeps this order and so returns the
 * newest first; a new text must go where its age belongs.
 */
const texts: readonly Text[] = [
  {
    title: '节假日客服与提现安排',
    age: 2 * HOUR,
    contentHtml: `
      <p>各位老板、大神，节假日平台照常接单，只有以下两处不同：</p>
      <ul>
        <li><b>在线客服</b>：照常 24 小时值班，回复可能稍慢；</li>
        <li><b>提现</b>：申请照常受理，节后第一个工作日起依次到账。</li>
      </ul>
      <p>急事请进订单群 @订单客服，会优先处理。</p>`,
  },
  {
    title: '灯会开始：组队点灯，领限定头像装扮',
    cover: 'lantern',
    age: 8 * HOUR,
    contentHtml: `
      <h2>怎么参加</h2>
      <ol><li>{date}起，与好友一起完成任意一单；</li><li>双方各得一盏灯，满三盏点亮灯塔；</li><li>灯塔点亮后，头像装扮自动发到「我的 › 装扮」。</li></ol>
      <blockquote>装扮有效期 60 天，从领取当天算起。</blockquote>
      <p>活动规则最终以<a href="https://example.com/lantern">活动页面</a>为准。</p>`,
  },
  {
    title: '私下交易风险提醒',
    cover: 'safety',
    age: 30 * HOUR,
    contentHtml: `
      <p>近期有人冒充平台客服，引导用户加微信付款。请记住：</p>
      <ul><li>客服不会索要验证码、资金密码；</li><li>离开平台付款，平台无法退款，也无法先行赔付；</li><li>遇到引导请直接举报，核实后有奖励。</li></ul>`,
  },
  {
    title: '评价规则调整：差评可以申诉一次',
    age: 3 * DAY,
    contentHtml: `
      <h3>调整内容</h3>
      <table><tr><th>项目</th><th>以前</th><th>现在</th></tr><tr><td>申诉次数</td><td>无</td><td>每条评价一次</td></tr><tr><td>处理时间</td><td>—</td><td>3 个工作日</td></tr></table>
      <p>申诉请联系客服，期间评价照常显示，不影响接单。</p>`,
  },
  {
    title: '大神招募季开始，前 100 名免保证金',
    cover: 'recruit',
    age: 5 * DAY,
    contentHtml:
      '<p>段位达标、声音好听、脾气也好？在「我的」里点「大神入驻」，两天内给你答复。</p><p>名额按审核通过的时间计算，额满即止。</p>',
  },
  {
    title: '{nextWeek}凌晨系统维护 2 小时',
    age: 6 * DAY,
    contentHtml:
      '<p>维护时间：<b>{nextWeek} 3:00 至 5:00</b>。期间可以浏览，不能下单、充值和提现。</p><p>进行中的订单会自动延长相应时间。</p>',
  },
  {
    title: '星陨纪元新赛季套餐已更新',
    age: 12 * DAY,
    contentHtml: '<p>新赛季段位重置，陪玩与上分套餐的价格和段位范围已同步更新，旧套餐的订单不受影响。</p>',
  },
  {
    title: '青少年模式说明',
    age: 380 * DAY,
    contentHtml: '<p>开启后不能下单、充值和打赏，每天使用时间有限。监护人可以在「设置」里设定密码。</p>',
  },
];

export const seedAnnouncements = (world: World): Announcement[] =>
  texts.map(({ age, title, contentHtml, ...text }) => {
    const publishedAt = world.now() - age;
    // For a text that is 6 days old, `{nextWeek}` is 7 days after publication and therefore
    // tomorrow, which keeps the maintenance notice in the future.
    const dated = (words: string) =>
      words
        .replaceAll('{date}', dayText(publishedAt))
        .replaceAll('{nextWeek}', dayText(publishedAt + 7 * DAY));
    // What is left in `text` is the optional cover. `age` was taken out above, so it does not end
    // up in the announcement.
    return { id: world.newId(), publishedAt, title: dated(title), contentHtml: dated(contentHtml), ...text };
  });

/**
 * The fixed time zone makes the day independent of the machine: 17:00 UTC on 1 May is already 5月2日
 * in Shanghai.
 */
const dayText = (time: number) =>
  new Date(time).toLocaleDateString('zh-CN', { month: 'long', day: 'numeric', timeZone: 'Asia/Shanghai' });
