import { type UserProfile, userDisplayName } from './user_profile';

/** The name to show in lists: the remark if there is one. */
export const listedName = (user: UserProfile): string => user.remark || userDisplayName(user);

/** Filters people by name, remark, username or id. */
export function findPeople(people: readonly UserProfile[], typed: string): readonly UserProfile[] {
  const words = typed.trim().toLowerCase();
  if (!words) return people;
  return people.filter((user) =>
    [userDisplayName(user), user.remark ?? '', user.username, user.id].some((name) =>
      name.toLowerCase().includes(words),
    ),
  );
}
