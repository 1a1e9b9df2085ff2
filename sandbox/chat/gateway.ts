import { randomUUID } from 'node:crypto';
import type { ChatAnswer, ChatEvent } from '../../src/platform/chat_sdk/records';
import type { Account } from '../accounts';
import type { Session } from '../sessions';
import { worldPart } from '../world';

/** What goes down a line: an answer, an entry of the log, an event for whoever is there, or the end. */
export type Frame =
  | ({ re: string } & ChatAnswer<unknown>)
  | { n: number; events: ChatEvent[] }
  | { now: ChatEvent }
  | { bye: number };

/** One open page of somebody. */
export interface Line {
  readonly session: Session;
  /** Such as "iPhone" or "Android". */
  readonly device: string;
  send(frame: Frame): void;
  end(): void;
}

interface Mailbox {
  /** The number of the newest event. */
  last: number;
  /** Kept from the first login on: nobody else can come back and ask what was missed. */
  log?: { n: number; events: ChatEvent[] }[];
  readonly lines: Set<Line>;
}

const memory = 1000;

/**
 * Carries events to the people of one world. Each account has one numbered log, so a client that lost its
 * connection misses nothing and hears nothing twice.
 */
class ChatGateway {
  private readonly archive = randomUUID();
  private readonly mailboxes = new Map<Account, Mailbox>();

  /** Hears when somebody comes or goes. */
  onPresence: (account: Account) => void = () => {};

  /** Tells all clients of somebody, also those that are away for a moment. The events arrive together. */
  tell(account: Account, ...events: ChatEvent[]) {
    const mailbox = this.mailboxOf(account);
    mailbox.last += 1;
    if (!mailbox.log) return;
    const entry = { n: mailbox.last, events };
    mailbox.log.push(entry);
    if (mailbox.log.length > 2 * memory) mailbox.log.splice(0, memory);
    for (const line of mailbox.lines) line.send(entry);
  }

  /** Tells whoever is there this very moment, such as that somebody types. */
  whisper(account: Account, event: ChatEvent) {
    for (const line of this.mailboxOf(account).lines) line.send({ now: event });
  }

  /** Whether somebody has been there since the start. Most of a large group has not, and costs nothing. */
  isKnown(account: Account): boolean {
    return this.mailboxOf(account).log !== undefined;
  }

  isOnline(account: Account): boolean {
    return this.mailboxOf(account).lines.size > 0;
  }

  devicesOf(account: Account): string[] {
    return [...new Set([...this.mailboxOf(account).lines].map(({ device }) => device))];
  }

  /** The number of the newest event of somebody. */
  lastOf(account: Account): number {
    return this.mailboxOf(account).last;
  }

  /** Ends the logins of somebody: 6208 when another device took over, 70001 when the signature ran out. */
  dismiss(account: Account, code: number, isMeant: (line: Line) => boolean = () => true) {
    for (const line of [...this.mailboxOf(account).lines].filter(isMeant)) {
      line.send({ bye: code });
      line.end();
    }
  }

  /** Opens a line. Whoever saw the event `after` gets all that came since, if it is still known. */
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
