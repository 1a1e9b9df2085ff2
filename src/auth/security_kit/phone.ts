import { type JsonObject, textOf } from '@/core/values/readers';
import { digitsOnly } from '@/ui_kit/inputs/text_entry';

/** The phone number in a user's record, "" when none is bound. */
export const boundPhoneOf = (user: JsonObject): string =>
  textOf(user.phonenumber ?? user.phoneNumber ?? user.phone ?? user.mobile);

/** For fields: without what the phone's contacts put around a number, as in "+86 138 0000 0001". */
export const phoneDigits = (text: string) => digitsOnly(text).replace(/^(00)?86(?=1\d{10}$)/, '');

/** The same where a name may stand as well. */
export const accountText = (text: string) =>
  /^[+\d\s()-]+$/.test(text) && /^1\d{10}$/.test(phoneDigits(text)) ? phoneDigits(text) : text;

/** "138****0001"; `short` stands for a number that is too short to hide anything in it. */
export const maskPhone = (phone: string, { short = '已绑定', stars = '****' } = {}): string =>
  phone.length < 7 ? short : phone.slice(0, 3) + stars + phone.slice(-4);
