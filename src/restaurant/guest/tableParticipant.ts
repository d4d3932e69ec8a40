import { drawRandomCharacters } from "../../core/rules/codes";
import { toRequestId } from "./tableOrderItems";

/** A guest's telephone at one table. It keeps its name there, so that whoever scans the code again is no other guest. */
interface TableOfGuest {
  catalogId: string;
  tableCode: string;
  storage?: Pick<Storage, "getItem" | "setItem">;
}

export function createGuestParticipantId(): string {
  // Older browsers have no random ids, nor has a page without https.
  const id = globalThis.crypto?.randomUUID?.() ?? `${Date.now().toString(36)}-${drawRandomCharacters(10)}`;
  return `guest-${id}`;
}

const toKey = ({ catalogId, tableCode }: TableOfGuest) =>
  `quorvi-restaurant-participant:${toRequestId(catalogId, 100)}:${toRequestId(tableCode, 80)}`;

/** The guest's id on this phone. Empty if it has none, or keeps nothing. */
export function readTableParticipantId(table: TableOfGuest): string {
  try {
    return toRequestId((table.storage ?? localStorage).getItem(toKey(table)));
  } catch {
    return "";
  }
}

/** Returns false if the phone keeps nothing. */
export function saveTableParticipantId({ participantId, ...table }: TableOfGuest & { participantId: string }): boolean {
  if (!participantId) return false;
  try {
    (table.storage ?? localStorage).setItem(toKey(table), participantId);
    return true;
  } catch {
    return false;
  }
}
