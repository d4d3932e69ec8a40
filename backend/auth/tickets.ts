import { createHash, randomBytes } from "node:crypto";
import type { Draft, RowReader } from "../database";

/**
 * Random texts that a client holds and hands back later: to renew its token, or to go on with something that takes
 * two requests. Each belongs to one account and goes with it. Only a hash is kept, so the data folder signs nobody in.
 */
const TICKET_TABLE = "auth-tickets";

export interface Ticket {
  uid: string;
  purpose: "renewal" | "second-factor" | "enrollment";
  /** In milliseconds; a ticket without it lasts as long as its account. */
  expiresAt?: number;
  /** The secret of a time code that is being enrolled. */
  secret?: string;
}

export function issueTicket(draft: Draft, ticket: Ticket): string {
  dropTickets(draft, hasExpired);
  const text = randomBytes(32).toString("base64url");
  draft.set(TICKET_TABLE, hashOf(text), ticket);
  return text;
}

export function findTicket(reader: RowReader, purpose: Ticket["purpose"], text: string): Ticket | undefined {
  const ticket = reader.get<Ticket>(TICKET_TABLE, hashOf(text));
  return ticket?.purpose === purpose && !hasExpired(ticket) ? ticket : undefined;
}

export function dropTicket(draft: Draft, text: string): void {
  draft.delete(TICKET_TABLE, hashOf(text));
}

export function dropTicketsOf(draft: Draft, uid: string): void {
  dropTickets(draft, (ticket) => ticket.uid === uid);
}

function dropTickets(draft: Draft, isUnwanted: (ticket: Ticket) => boolean): void {
  for (const [key, ticket] of [...draft.rows<Ticket>(TICKET_TABLE)]) {
    if (isUnwanted(ticket)) draft.delete(TICKET_TABLE, key);
  }
}

function hasExpired({ expiresAt = Number.POSITIVE_INFINITY }: Ticket): boolean {
  return expiresAt < Date.now();
}

function hashOf(text: string): string {
  return createHash("sha256").update(text).digest("base64url");
}
