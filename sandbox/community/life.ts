import { type Account, accountsIn } from '../accounts';
import { gatewayIn } from '../chat/gateway';
import { relationsIn } from '../follows/relations';
import { every, guarded } from '../guard';
import { sessionsIn } from '../sessions';
import type { World } from '../world';
import { addComment, type Comment } from './comments';
import { likeMoment } from './interactions';
import { addMoment, communityIn, type Moment, momentsIn } from './moments';
import { commentTextsFor } from './seeds/comments';
import { ordinaryMoment } from './seeds/moments';
import { replyTexts } from './seeds/texts';

const PAUSE_BETWEEN_POSTS = 100_000;

/** Simulates users who like, reply and post when a signed-in user writes something. */
export function letPeopleGather(world: World) {
  communityIn(world).onNew = (moment, comment) => {
    const writer = comment?.author ?? moment.author;
    if (!gatewayIn(world).isOnline(writer)) return;
    void guarded(() => (comment ? answer(world, moment, comment) : react(world, moment)));
  };
  let count = 0;
  every(PAUSE_BETWEEN_POSTS, () => {
    const moment = ordinaryMoment(world, 1000 + ++count * 3);
    if (!sessionsIn(world).isSignedIn(moment.author)) addMoment(world, moment);
  });
}

const exists = (world: World, moment: Moment) => momentsIn(world).includes(moment);

async function react(world: World, moment: Moment) {
  for (const [index, friend] of friendsOf(world, moment.author).entries()) {
    await pause(1500, 5000);
    if (!exists(world, moment)) return;
    if (sessionsIn(world).isSignedIn(friend)) continue;
    likeMoment(world, moment, friend);
    if (index % 3 === 0)
      addComment(world, moment, { author: friend, content: pick(commentTextsFor(moment)) });
  }
}

/** The reply comes from the post's author, or from the author of the comment replied to. */
async function answer(world: World, moment: Moment, comment: Comment) {
  const replier = comment.target?.author ?? moment.author;
  await pause(2500, 6000);
  if (sessionsIn(world).isSignedIn(replier) || !exists(world, moment) || !moment.comments.includes(comment))
    return;
  comment.likes.set(replier, true);
  await pause(1000, 4000);
  if (sessionsIn(world).isSignedIn(replier) || !moment.comments.includes(comment)) return;
  addComment(world, moment, { author: replier, content: pick(replyTexts), targetId: comment.id });
}

const friendsOf = (world: World, account: Account): Account[] =>
  relationsIn(world)
    .list(account, 'followers')
    .map((tie) => tie.account)
    .concat(accountsIn(world).crowd.slice(0, 3))
    .filter((friend) => !sessionsIn(world).isSignedIn(friend))
    .slice(0, 7);

const pick = <T>(choices: readonly T[]): T => choices[Math.floor(Math.random() * choices.length)]!;

const pause = (least: number, most: number) =>
  new Promise((resolve) => setTimeout(resolve, least + Math.random() * (most - least)).unref());
