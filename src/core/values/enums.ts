type Members<Name extends string, Member extends string> = { readonly [M in Member]: `${Name}.${M}` };

/**
 * An enumeration whose members print as their full name:
 *
 *     export const ToastTone = defineEnum('ToastTone', ['error', 'info']);
 *     export type ToastTone = EnumMember<typeof ToastTone>;  // 'ToastTone.error' | 'ToastTone.info'
 *
 * `Object.values` gives the members in order.
 */
export function defineEnum<const Name extends string, const Member extends string>(
  name: Name,
  members: readonly Member[],
): Members<Name, Member> {
  return Object.fromEntries(members.map((member) => [member, `${name}.${member}`])) as Members<Name, Member>;
}

export type EnumMember<Enum> = Enum[keyof Enum];
