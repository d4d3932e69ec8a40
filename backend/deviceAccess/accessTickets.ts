import { createHash } from "node:crypto";
import { addTime } from "../chance";
import type { Draft, RowReader } from "../draft";
import { ServiceError } from "../errors";
import type { StoreInvite } from "./storeInvites";

/**
 * What an administrator shows to one person for a few minutes: a code to type, which only asks for access, or a QR code
 * to scan, which gives access at once. Each works for one device. Only hashes are kept.
 */
export interface AccessTicket extends Pick<StoreInvite, "inviteId" | "ownerUid" | "storeId"> {
  kind: "code" | "qr";
  /** The ISO time at which the ticket expires. */
  until: string;
  /** The id of the request for which the ticket was used. */
  requestId?: string;
}

export const TICKET_TABLE = "access-tickets";
const LIFETIME_MS = { code: 10 * 60_000, qr: 5 * 60_000 };

/** Leaves out the characters that people mix up when a code is read out. */
const CODE_CHARACTERS = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
const CODE_LENGTH = 6;

export function issueAccessTicket(
  draft: Draft,
  kind: AccessTicket["kind"],
  { inviteId, ownerUid, storeId }: StoreInvite,
): { text: string; expiresAt: string } {
  let text: string;
  do text = kind === "code" ? drawCode(draft) : draft.draw(24).toString("base64url");
  while (draft.get(TICKET_TABLE, ticketKey(kind, text)));
  const until = addTime(draft.now, LIFETIME_MS[kind]);
  draft.set(TICKET_TABLE, ticketKey(kind, text), { kind, inviteId, ownerUid, storeId }, { until });
  return { text, expiresAt: until };
}

export function findAccessTicket(reader: RowReader, kind: AccessTicket["kind"], text: string): AccessTicket {
  const ticket = reader.get<AccessTicket>(TICKET_TABLE, ticketKey(kind, text));
  if (ticket) return ticket;
  const name = kind === "code" ? "código" : "QR";
  throw new ServiceError("NOT_FOUND", `El ${name} no es válido o ya venció. Pide uno nuevo al administrador.`);
}

export function spendAccessTicket(draft: Draft, ticket: AccessTicket, text: string, requestId: string): void {
  draft.set(TICKET_TABLE, ticketKey(ticket.kind, text), { ...ticket, requestId }, { until: ticket.until });
}

/** Draws a code. Each character is as likely as the others, since there are 32. */
function drawCode(draft: Draft): string {
  return Array.from(draft.draw(CODE_LENGTH), (byte) => CODE_CHARACTERS[byte % CODE_CHARACTERS.length]).join("");
}

function ticketKey(kind: AccessTicket["kind"], text: string): string {
  return createHash("sha256").update(`${kind}:${text}`).digest("base64url");
}
