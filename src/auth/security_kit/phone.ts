import { type JsonObject, textOf } from '@/core/values/readers';

/** The phone number in a user's record, "" when none is bound. */
export const boundPhoneOf = (user: JsonObject): string =>
  textOf(user.phonenumber ?? user.phoneNumber ?? user.phone ?? user.mobile);

/** "138****0001"; `short` stands for a number that is too short to hide anything in it. */
export const maskPhone = (phone: string, { short = '已绑定', stars = '****' } = {}): string =>
  phone.length < 7 ? short : phone.slice(0, 3) + stars + phone.slice(-4);
