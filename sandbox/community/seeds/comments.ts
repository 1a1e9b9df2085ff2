import { type Account, accountsIn } from '../../accounts';
import { seedId } from '../../seed_ids';
import type { World } from '../../world';
import { type Comment, rootOf } from '../comments';
import { Likes, type Moment } from '../moments';
import { commentTexts, pictureCommentTexts, replyTexts } from './texts';

const minute = 60_000;

/** Writes comments under a post, at regular intervals. */
function writer(world: World, moment: Moment, momentNo: number) {
  const people = accountsIn(world);
  const comments: Comment[] = [];
  const pause = Math.min(7 * minute, (world.now() - moment.createdAt) / 80);
  const personBy = (who: Account | string | number): Account => {
    if (typeof who === 'number') return people.crowd[who % people.crowd.length]!;
    return typeof who === 'string' ? people.named(who) : who;
  };
  const write = (who: Account | string | number, content: string, target?: Comment): Comment => {
    const no = comments.length;
    const comment = {
      id: seedId('comment', momentNo * 100 + no),
      author: personBy(who),
      content,
      target,
      root: target && rootOf(target),
      createdAt: moment.createdAt + (no + 1) * pause,
      likes: new Likes((momentNo + no * 3) % 9),
    };
    comments.push(comment);
    return comment;
  };
  return { comments, write };
}

export const commentTextsFor = ({ media }: Moment) =>
  media.length ? [...commentTexts, ...pictureCommentTexts] : commentTexts;

export function seedComments(world: World, moment: Moment, momentNo: number): Comment[] {
  const { comments, write } = writer(world, moment, momentNo);
  const texts = commentTextsFor(moment);
  for (let no = 0; no < (momentNo * 7) % 6; no++) {
    const text = texts[(momentNo * 3 + no * 5) % texts.length]!;
    const root = write(momentNo * 11 + no * 29, text);
    if ((momentNo + no) % 3 === 0) {
      const reply = write(moment.author, replyTexts[(momentNo + no) % replyTexts.length]!, root);
      if (no % 2) write(momentNo * 11 + no * 29, '好', reply);
    }
  }
  return comments;
}

/** Writes a long thread: more top-level comments than fit on a page, and many replies under the first. */
export function talkUnder(world: World, moment: Moment) {
  const { comments, write } = writer(world, moment, 99);
  const question = write('阿野', '中路我来？我会三个法师，其中两个是真的会。');
  let last = write('橙子', '第三个呢', question);
  const turns = [
    '第三个靠队友',
    '那你把第三个忘了吧',
    '忘不掉，皮肤都买了',
    '什么皮肤',
    '星海限定',
    '好，第三个也可以',
    '你变得太快了',
  ];
  for (const [turn, text] of turns.entries()) last = write(turn % 2 ? '橙子' : '阿野', text, last);
  for (const name of ['小满', '南枝', '可乐', '墨白'])
    write(name, name === '墨白' ? '我记下来了' : '笑死', question);
  for (const [no, text] of commentTextsFor(moment).entries()) write(no * 53 + 7, text);
  const offer = write('阿豪', '奶茶是哪家的？');
  write('橙子', '楼下那家，明天给你带', offer);
  for (let no = 0; no < 4; no++) write(no * 91 + 3, replyTexts[no]!);
  moment.comments = comments;
}
