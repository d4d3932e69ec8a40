import type { StorePlace } from "../accessRules";
import type { Draft } from "../draft";
import { readWholeTable } from "../wholeTables";
import { TICKET_TABLE } from "./accessTickets";
import { endAccess, REQUEST_TABLE, type StoredRequest } from "./deviceRequests";
import { INVITE_TABLE } from "./storeInvites";

/** A store that is gone lets nobody in: its devices are out at once, and its link and codes lead nowhere. */
export function closeStoreToDevices(draft: Draft, place: StorePlace): void {
  for (const table of [REQUEST_TABLE, INVITE_TABLE, TICKET_TABLE]) {
    for (const [key, row] of [...readWholeTable<StorePlace>(draft, table, "closeStoreToDevices")]) {
      if (row.ownerUid !== place.ownerUid || row.storeId !== place.storeId) continue;
      if (table === REQUEST_TABLE) endAccess(draft, row as StoredRequest);
      draft.delete(table, key);
    }
  }
}
