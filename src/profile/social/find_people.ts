import { type UserProfile, userDisplayName } from './user_profile';

/** The name for rows of a list: the user's own name for somebody comes first. */
export const listedName = (user: UserProfile): string => user.remark || userDisplayName(user);

/** Those whom a typed text fits, by any name that the user knows them by. */
export function findPeople(people: readonly UserProfile[], typed: string): readonly UserProfile[] {
  const words = typed.trim().toLowerCase();
  if (!words) return people;
  return people.filter(({ remark = '', nickname, username }) =>
    [remark, nickname, username].some((name) => name.toLowerCase().includes(words)),
  );
}
