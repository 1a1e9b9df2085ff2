import type { ChatClient } from './client';
import type { Profile, UserStatus } from './records';

export const peopleCalls = (client: ChatClient) => ({
  followList: (kind: 'following' | 'followers' | 'mutual', cursor: string) =>
    client.ask<{ profiles: Profile[]; nextCursor: string }>('followList', { list: kind, cursor }),

  blacklist: () => client.ask<Profile[]>('blacklist'),

  /** Whether others see the user online. */
  showOwnStatus: (isShown: boolean) => client.ask('showOwnStatus', { isShown }),

  /** At most 100 people at once, as in all calls below. */
  subscribeStatus: (ids: string[]) => client.ask('subscribeStatus', { ids }),
  unsubscribeStatus: (ids: string[]) => client.ask('unsubscribeStatus', { ids }),
  statuses: (ids: string[]) => client.ask<UserStatus[]>('statuses', { ids }),
  subscribeProfiles: (ids: string[]) => client.ask('subscribeProfiles', { ids }),
  unsubscribeProfiles: (ids: string[]) => client.ask('unsubscribeProfiles', { ids }),
});
