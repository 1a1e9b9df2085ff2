import { markPlace } from '../navigation';
import { showWarningToast } from './toasts';

export const CHANGED_MEANWHILE = '内容有变化，尚未提交，请重新确认';

interface Decision<Row, Question, Answer> {
  /** The record as the user sees it. */
  shown: Row;
  /** Names everything that the user decides by, such as the order, the share and the price. */
  question: (row: Row) => Question;
  ask: (question: Question) => Promise<Answer>;
  /** Reads the record again, right before the action goes out. */
  read: () => Promise<Row>;
}

/**
 * Asks before an action and returns what to act on: the record as it is now, and the answer. If the question would be
 * another one by then, nothing is done and the user is asked again. Undefined after a no.
 */
export async function askAbout<Row, Question, Answer>({
  shown,
  question,
  ask,
  read,
}: Decision<Row, Question, Answer>): Promise<{ row: Row; answer: NonNullable<Answer> } | undefined> {
  const isStillHere = markPlace();
  let asked = question(shown);
  for (;;) {
    const answer = await ask(asked);
    if (!answer) return undefined;
    const row = await read();
    const current = question(row);
    if (JSON.stringify(current) === JSON.stringify(asked)) return { row, answer };
    showWarningToast(CHANGED_MEANWHILE);
    if (!isStillHere()) return undefined;
    asked = current;
  }
}
