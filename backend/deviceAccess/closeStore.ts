import type { Draft } from "../draft";
import type { StorePlace } from "../storePlace";
import { TICKET_TABLE } from "./accessTickets";
import { endAccess, REQUEST_TABLE, type StoredRequest } from "./deviceRequests";
import { INVITE_TABLE } from "./storeInvites";

/**
 * Closes a deleted store to all devices. Those that were let in lose their access at once, and the store's link and
 * codes lead nowhere.
 */
export function closeStoreToDevices(draft: Draft, { ownerUid, storeId }: StorePlace): void {
  for (const table of [REQUEST_TABLE, INVITE_TABLE, TICKET_TABLE]) {
    for (const [key, row] of draft.find(table, { ownerUid, storeId })) {
      if (table === REQUEST_TABLE) endAccess(draft, row as StoredRequest);
      draft.delete(table, key);
    }
  }
}
