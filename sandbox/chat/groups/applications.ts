import type { Application } from '../../../src/platform/chat_sdk/records';
import type { Account } from '../../accounts';
import { type World, worldPart } from '../../world';
import { tellOfGroup } from './changes/news';
import type { ChatGroup } from './group';

export const applicationTypes = { join: 0, invited: 1, invitation: 2 } as const;
export const handleStates = { open: 0, accepted: 1, refused: 2 } as const;

/** A request to join a group, or an invitation. */
export interface GroupApplication {
  readonly group: ChatGroup;
  readonly subject: Account;
  type: Application['type'];
  /** The member who invited or proposed the subject. */
  inviter?: Account;
  requestMsg: string;
  handledMsg: string;
  /** In seconds. Part of the key of an application. */
  readonly addTime: number;
  handleStatus: number;
  handleTime: number;
  readonly readBy: Set<Account>;
}

export type ApplicationRequest = Pick<
  GroupApplication,
  'group' | 'subject' | 'type' | 'inviter' | 'requestMsg'
>;

/** Newest last. */
export const applicationsIn = worldPart((): { rows: GroupApplication[] } => ({ rows: [] }));

export const newApplication = (request: ApplicationRequest, addTime: number): GroupApplication => ({
  ...request,
  handledMsg: '',
  addTime,
  handleStatus: handleStates.open,
  handleTime: 0,
  readBy: new Set(),
});

/** Handled applications are listed for a week, in seconds. */
const memory = 7 * 86_400;

const secondsIn = (world: World) => Math.floor(world.now() / 1000);

export const openApplication = (world: World, group: ChatGroup, subject: Account) =>
  applicationsIn(world).rows.find(
    (row) => row.group === group && row.subject === subject && row.handleStatus === handleStates.open,
  );

/**
 * Each person has at most one open application per group, and a new one replaces it. A proposal by a member does not
 * replace the person's own request or an invitation.
 */
export function apply(world: World, request: ApplicationRequest) {
  const open = openApplication(world, request.group, request.subject);
  if (open && open.type !== request.type && request.type === applicationTypes.invitation) return;
  if (open) Object.assign(open, { inviter: undefined }, request);
  else applicationsIn(world).rows.push(newApplication(request, secondsIn(world)));
  tellOfGroup(world, request.group, [...decidersOf(request), request.inviter ?? request.subject]);
}

export const decidersOf = ({ type, subject, group }: Pick<GroupApplication, 'type' | 'subject' | 'group'>) =>
  type === applicationTypes.invited ? [subject] : group.leaders;

/** The open and recently handled applications that an account decides on. */
export const applicationsFor = (world: World, me: Account): GroupApplication[] =>
  applicationsIn(world).rows.filter(
    (row) =>
      decidersOf(row).includes(me) &&
      (row.handleStatus === handleStates.open || row.handleTime > secondsIn(world) - memory),
  );

export const isUnread = (row: GroupApplication, me: Account) =>
  row.handleStatus === handleStates.open && !row.readBy.has(me);

export function close(world: World, row: GroupApplication, state: number) {
  row.handleStatus = state;
  row.handleTime = secondsIn(world);
}
