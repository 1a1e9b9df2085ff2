import { type JsonObject, textOf } from '@/core/values/readers';
import { digitsOnly } from '@/ui_kit/inputs/text_entry';

/** The phone number in a user's record, or "". */
export const boundPhoneOf = (user: JsonObject): string =>
  textOf(user.phonenumber ?? user.phoneNumber ?? user.phone ?? user.mobile);

/** Removes the prefix and spaces of numbers pasted from contacts, as in "+86 138 0000 0001". */
export const phoneDigits = (text: string) => digitsOnly(text).replace(/^(00)?86(?=1\d{10}$)/, '');

/** Like `phoneDigits`, for fields that also accept a name. */
export const accountText = (text: string) =>
  /^[+\d\s()-]+$/.test(text) && /^1\d{10}$/.test(phoneDigits(text)) ? phoneDigits(text) : text;

/** Returns "138****0001", or `short` for a number that is too short to mask. */
export const maskPhone = (phone: string, { short = '已绑定', stars = '****' } = {}): string =>
  phone.length < 7 ? short : phone.slice(0, 3) + stars + phone.slice(-4);
