import { pages } from '@/app/navigation/pages';
import { withTimeout } from '@/core/values/tasks';
import type { ReportContext } from '@/reports/report_form_records';
import { pushWhenReady } from '@/ui_kit/navigation';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { fetchRelations } from './relation_lists';
import { socialRelations } from './social_relations';
import { queryUser } from './user_api';
import type { UserProfile } from './user_profile';

/* The chat only knows chat user ids, but the pages about users need other ids. */

export const openUserCard = (imUserId: string) =>
  pushWhenReady(pages.userCard, async () => {
    const known = socialRelations.findRelation(imUserId);
    const person = known?.username ? known : await findPerson(imUserId);
    if (!person) showWarningToast('暂时无法查看资料');
    return person && { userId: person.id, known: person };
  });

/** For pages that only know the username. */
export const openUserCardByUsername = (username: string) =>
  pushWhenReady(pages.userCard, async () => ({ userId: (await queryUser({ username })).id }));

/** `known` is the last known username. */
export const openProviderPage = (imUserId: string, known = '') =>
  pushWhenReady(pages.providerPage, async () => {
    const publicUserId = (await findPerson(imUserId))?.username || known;
    if (!publicUserId) showWarningToast('暂时打不开 TA 的大神主页');
    return publicUserId ? { publicUserId } : undefined;
  });

export const reportPerson = (imUserId: string, conversationId: string) =>
  pushWhenReady(pages.reportForm, async (): Promise<ReportContext> => {
    const person = await findPerson(imUserId);
    return { scene: 'CHAT', account: person?.username || imUserId, conversationId };
  });

/** The time limit for refreshing a known user before their page opens anyway. */
const REFRESH_TIMEOUT_MS = 3000;

/**
 * Reloads the user, because a premium ID may have replaced the username, and the old one may belong to
 * someone else.
 */
async function findPerson(imUserId: string): Promise<UserProfile | undefined> {
  const known = socialRelations.findRelation(imUserId);
  const asked = fetchRelations([imUserId]);
  const [person = known] = await (known ? withTimeout(asked, REFRESH_TIMEOUT_MS) : asked).catch(() => []);
  return person;
}
