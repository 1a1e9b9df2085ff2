import { type UserProfile, userDisplayName } from './user_profile';

/** The name for rows of a list: the user's own name for somebody comes first. */
export const listedName = (user: UserProfile): string => user.remark || userDisplayName(user);

/** Those whom a typed text fits, by any name or number. */
export function findPeople(people: readonly UserProfile[], typed: string): readonly UserProfile[] {
  const words = typed.trim().toLowerCase();
  if (!words) return people;
  return people.filter((user) =>
    [userDisplayName(user), user.remark ?? '', user.username, user.id].some((name) =>
      name.toLowerCase().includes(words),
    ),
  );
}
