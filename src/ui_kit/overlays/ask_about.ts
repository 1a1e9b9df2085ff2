import { markPlace } from '../navigation';
import { showWarningToast } from './toasts';

export const CHANGED_MEANWHILE = '内容有变化，尚未提交，请重新确认';

interface Decision<Row, Question, Answer> {
  /** The record as the user sees it. */
  shown: Row;
  /** The facts that the decision depends on, such as the order, the share and the price. */
  question: (row: Row) => Question;
  ask: (question: Question) => Promise<Answer>;
  /** Reloads the record right before the action. */
  read: () => Promise<Row>;
}

/**
 * Asks for confirmation and returns the current record with the answer. If the question has changed
 * meanwhile, asks again instead. Undefined if the user declines.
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
