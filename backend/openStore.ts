import { noteStoreNetwork } from "./deviceAccess/storeNetworks";
import { ServiceError } from "./errors";
import type { PlainRecord } from "./firestore/values";
import type { FunctionCall } from "./functionCall";
import { readText } from "./plainData";
import { changeRefused, type PlainDocuments, storeAccessRefused } from "./plainDocuments";
import type { Right } from "./rights/profileRights";
import { countInMoneyOf } from "./storeMoney";
import type { StorePlace } from "./storePlace";

export interface OpenedStore {
  place: StorePlace;
  /** The account's documents, without further checks: the caller's rights have been checked already. */
  account: PlainDocuments;
  store: PlainRecord;
}

/** Opens the store that a call is about. Refuses callers who may not work there or who lack one of the rights. */
export function openStore(request: PlainRecord, call: FunctionCall, rights: Right[] = []): OpenedStore {
  const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
  if (!place.storeId || !call.actsForStore(place)) throw storeAccessRefused();
  if (!call.actsForStore(place, rights)) throw changeRefused();
  noteStoreNetwork(call, place);
  const account = call.accountDocuments(place.ownerUid);
  const store = account.get("stores", place.storeId);
  if (!store) throw new ServiceError("NOT_FOUND", "Esta tienda ya no existe.");
  countInMoneyOf(store);
  return { place, account, store };
}
