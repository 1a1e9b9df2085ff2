export const isValidRealName = (name: string) => /^[\u3400-\u9FFFA-Za-z·•]{2,32}$/.test(name.trim());

const WEIGHTS = [7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2];
const CHECK_CHARACTERS = '10X98765432';

/** Checks the number of a Chinese ID card, including the date of birth and the check digit. */
export function isValidIdCardNumber(text: string): boolean {
  const number = text.trim().toUpperCase();
  const match = /^[1-9]\d{5}((?:18|19|20)\d{2})(\d{2})(\d{2})(\d{3})[\dX]$/.exec(number);
  if (!match) return false;
  const [year, month, day, sequence] = match.slice(1).map(Number) as [number, number, number, number];
  const birth = new Date(year, month - 1, day);
  const isRealDay = birth.getMonth() === month - 1 && birth.getDate() === day;
  const sum = WEIGHTS.reduce((total, weight, index) => total + weight * Number(number[index]), 0);
  return isRealDay && sequence > 0 && CHECK_CHARACTERS[sum % 11] === number[17];
}
