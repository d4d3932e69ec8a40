import { getDocFromServer } from "firebase/firestore";
import type { DeveloperClientRecord } from "../rules/accountRecords";
import { toText } from "../rules/text";
import { developerClientDoc, ownerDoc } from "./accountPaths";

/** A store that was just made can still be on its way. */
const RETRY_DELAYS_MS = [0, 150, 350, 700, 1_200];

/** The cloud takes photos of a store only from the account that it knows as the owner: asked before they are sent. */
export async function isStoreMediaOwnershipReady(uid: string, storeId: string): Promise<boolean> {
  if (!uid.trim() || !storeId.trim()) return false;
  let lastError: unknown;
  for (const delayMs of RETRY_DELAYS_MS) {
    if (delayMs) await new Promise((resolve) => setTimeout(resolve, delayMs));
    try {
      if (await isStoreKnown(uid.trim(), storeId.trim())) return true;
    } catch (error) {
      lastError = error;
    }
  }
  if (lastError) console.warn("No se pudo confirmar ownership para media de tienda:", lastError);
  return false;
}

async function isStoreKnown(uid: string, storeId: string): Promise<boolean> {
  const [store, account] = await Promise.all([
    getDocFromServer(ownerDoc(uid, "stores", storeId)),
    getDocFromServer(developerClientDoc(uid)),
  ]);
  return store.exists() || developerClientListsStore(account.data() ?? {}, storeId);
}

/** Whether the account's entry in the directory names the store as one of its own. */
export function developerClientListsStore(record: DeveloperClientRecord, storeId: string): boolean {
  const { primaryStoreId, activeStoreId, catalogVerificationStoreId } = record;
  const storeIds = [record.storeId, primaryStoreId, activeStoreId, catalogVerificationStoreId];
  return storeId.trim() !== "" && storeIds.some((id) => toText(id).trim() === storeId.trim());
}
