import { createHash } from "node:crypto";
import type { Draft, RowReader } from "../draft";

/**
 * Holds random texts that a client keeps and sends back later: to renew its token, or to continue something that takes
 * two requests. Each belongs to one account and is deleted with it. Only hashes are kept, so nobody can sign in with
 * what is in the data folder.
 */
const TICKET_TABLE = "auth-tickets";

export interface Ticket {
  uid: string;
  purpose: "renewal" | "second-factor" | "enrollment";
  /** The secret of a time code that is being enrolled. */
  secret?: string;
}

/** Creates a ticket. Without `life` it lasts as long as its account. */
export function issueTicket(draft: Draft, ticket: Ticket, life?: { until: string }): string {
  const text = draft.draw(32).toString("base64url");
  draft.set(TICKET_TABLE, hashOf(text), ticket, life);
  return text;
}

export function findTicket(reader: RowReader, purpose: Ticket["purpose"], text: string): Ticket | undefined {
  const ticket = reader.get<Ticket>(TICKET_TABLE, hashOf(text));
  return ticket?.purpose === purpose ? ticket : undefined;
}

export function dropTicket(draft: Draft, text: string): void {
  draft.delete(TICKET_TABLE, hashOf(text));
}

export function dropTicketsOf(draft: Draft, uid: string): void {
  for (const [key] of draft.find<Ticket>(TICKET_TABLE, { uid })) draft.delete(TICKET_TABLE, key);
}

function hashOf(text: string): string {
  return createHash("sha256").update(text).digest("base64url");
}
