import { type StorePlace, toStoreKey } from "../accessRules";
import type { Draft } from "../draft";
import { readWholeTable } from "../wholeTables";
import { CONNECTION_TABLE } from "./carrierAccounts";
import { REQUEST_TABLE } from "./guideRequests";

/** What Quorvi keeps for a store's parcels beside its documents. The guides themselves are the carriers'. */
export function forgetStoreShipping(draft: Draft, place: StorePlace): void {
  const storeKey = toStoreKey(place);
  draft.delete(CONNECTION_TABLE, storeKey);
  for (const [key] of [...readWholeTable(draft, REQUEST_TABLE, "forgetStoreShipping")]) {
    if (key.startsWith(`${storeKey}/`)) draft.delete(REQUEST_TABLE, key);
  }
}
