import { randomUUID } from 'node:crypto';
import type { ChatAnswer, ChatEvent } from '../../src/platform/chat_sdk/records';
import type { Account } from '../accounts';
import type { Session } from '../sessions';
import { worldPart } from '../world';

/** A message to a client: an answer, a logged event, an event without log, or the end of the login. */
export type Frame =
  | ({ re: string } & ChatAnswer<unknown>)
  | { n: number; events: ChatEvent[] }
  | { now: ChatEvent }
  | { bye: number };

/** The connection of one open page. */
export interface Line {
  readonly session: Session;
  /** Such as "iPhone" or "Android". */
  readonly device: string;
  send(frame: Frame): void;
  end(): void;
}

interface Mailbox {
  /** The number of the last event. */
  last: number;
  /** Undefined until the first login, because nobody can request missed events before. */
  log?: { n: number; events: ChatEvent[] }[];
  readonly lines: Set<Line>;
}

const memory = 1000;

/**
 * Delivers events. Each account has a numbered log, so a client that reconnects receives every event exactly once.
 */
class ChatGateway {
  private readonly archive = randomUUID();
  private readonly mailboxes = new Map<Account, Mailbox>();

  /** Called when an account goes online or offline. */
  onPresence: (account: Account) => void = () => {};

  /** Sends events to all clients of an account, including disconnected ones later. They arrive together. */
  tell(account: Account, ...events: ChatEvent[]) {
    const mailbox = this.mailboxOf(account);
    mailbox.last += 1;
    if (!mailbox.log) return;
    const entry = { n: mailbox.last, events };
    mailbox.log.push(entry);
    if (mailbox.log.length > 2 * memory) mailbox.log.splice(0, memory);
    for (const line of mailbox.lines) line.send(entry);
  }

  /** Sends an event to connected clients only, such as a typing signal. */
  whisper(account: Account, event: ChatEvent) {
    for (const line of this.mailboxOf(account).lines) line.send({ now: event });
  }

  /** Whether the account has ever logged in. If not, no events are created for it. */
  isKnown(account: Account): boolean {
    return this.mailboxOf(account).log !== undefined;
  }

  isOnline(account: Account): boolean {
    return this.mailboxOf(account).lines.size > 0;
  }

  devicesOf(account: Account): string[] {
    return [...new Set([...this.mailboxOf(account).lines].map(({ device }) => device))];
  }

  /** The number of the last event of an account. */
  lastOf(account: Account): number {
    return this.mailboxOf(account).last;
  }

  /** Ends the logins of an account: 6208 after a login elsewhere, 70001 when the signature has expired. */
  dismiss(account: Account, code: number, matches: (line: Line) => boolean = () => true) {
    for (const line of [...this.mailboxOf(account).lines].filter(matches)) {
      line.send({ bye: code });
      line.end();
    }
  }

  /** Connects a client and sends the events since `after`, if they are still in the log. */
  open(line: Line, id: string, after: number | undefined) {
    const { account } = line.session;
    const mailbox = this.mailboxOf(account);
    mailbox.log ??= [];
    const missed = mailbox.log.filter(({ n }) => n > (after ?? mailbox.last));
    const isComplete = after !== undefined && missed.length === mailbox.last - after;
    const data = { n: isComplete ? after : mailbox.last, isComplete, archive: this.archive };
    line.send({ re: id, code: 0, desc: '', data });
    if (isComplete) for (const entry of missed) line.send(entry);
    const wasAway = mailbox.lines.size === 0;
    mailbox.lines.add(line);
    if (wasAway) this.onPresence(account);
  }

  close(line: Line) {
    const { account } = line.session;
    const { lines } = this.mailboxOf(account);
    if (lines.delete(line) && lines.size === 0) this.onPresence(account);
  }

  private mailboxOf(account: Account): Mailbox {
    let mailbox = this.mailboxes.get(account);
    if (!mailbox) {
      mailbox = { last: 0, lines: new Set() };
      this.mailboxes.set(account, mailbox);
    }
    return mailbox;
  }
}

export const gatewayIn = worldPart(() => new ChatGateway());
