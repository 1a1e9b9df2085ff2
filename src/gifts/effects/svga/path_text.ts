/** The number of arguments of each path command. */
const NUMBERS: Record<string, number> = { M: 2, L: 2, H: 1, V: 1, C: 6, S: 4, Q: 4, T: 2, A: 7, Z: 0 };

const COMMAND = /[\s,]*([a-z])/iy;
const NUMBER = /[\s,]*([+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?)/iy;
const FLAG = /[\s,]*([01])/y;

/**
 * Converts path data to valid SVG. Effect files may have misplaced commas and lack the initial move.
 * Everything before the first real error is kept.
 */
export function cleanPath(text: string): string {
  let at = 0;
  const take = (token: RegExp): string | undefined => {
    token.lastIndex = at;
    const found = token.exec(text);
    if (found) at = token.lastIndex;
    return found?.[1];
  };
  let clean = '';
  let command = '';
  for (;;) {
    command = take(COMMAND) ?? command;
    const count = NUMBERS[command.toUpperCase()];
    if (count === undefined) return clean;
    const numbers: number[] = [];
    while (numbers.length < count) {
      const isFlag = /a/i.test(command) && (numbers.length === 3 || numbers.length === 4);
      const number = take(isFlag ? FLAG : NUMBER);
      if (number === undefined) return clean;
      numbers.push(Number(number));
    }
    if (!clean && !/m/i.test(command)) clean = 'M0 0';
    clean += command + numbers.join(' ');
    // Further numbers repeat the command. After a move they are lines, and after a close they are invalid.
    if (count === 0) command = '';
    else if (/m/i.test(command)) command = command === 'm' ? 'l' : 'L';
  }
}
