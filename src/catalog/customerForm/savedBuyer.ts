import { buyersClient } from "../../core/backend/buyersClient";
import type { Fields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { listStoredKeys, readStored, writeStored } from "../../core/runtime/deviceStorage";
import { getLastingCatalogId } from "../../core/settings/storeAddresses";
import type { CustomerFormRecord } from "./customerFormValues";

/** A buyer as the cloud has saved them. The id is that of their form. */
export interface SavedBuyer extends CustomerFormRecord {
  id: string;
}

/**
 * Returns the key under which the device stores the id of the buyer's form. The next one is for the token that opens
 * it.
 */
export const getPublicClientKey = (catalogId: string) => `quorvi-public-client-${catalogId}`;
export const getPublicClientAccessKey = (catalogId: string) => `${getPublicClientKey(catalogId)}:access`;

const ACCESS_KEY = /^quorvi-public-client-(.+):access$/;

/**
 * Returns the id and the token of the buyer's form, each empty if there is none. They may be stored under an earlier name
 * of the store.
 */
export function readFormAccess(catalogId: string): { formId: string; accessToken: string } {
  const isOfStore = (id: string) => getLastingCatalogId(id) === getLastingCatalogId(catalogId);
  const formerIds = listStoredKeys()
    .map((key) => ACCESS_KEY.exec(key)?.[1] ?? "")
    .filter(isOfStore);
  const id = [catalogId, ...formerIds].find((known) => readStored(getPublicClientAccessKey(known))) ?? catalogId;
  const [formId, accessToken] = [getPublicClientKey(id), getPublicClientAccessKey(id)].map((key) => readStored(key));
  return { formId: formId ?? "", accessToken: accessToken ?? "" };
}

/** The answers of this visit, so that the cloud is only asked once for each catalog. */
const buyers = new Map<string, Promise<SavedBuyer | null>>();

/**
 * Returns the buyer who ordered on this device before, or has just filled in the form. Null if there is none, or
 * without an answer from the cloud.
 */
export function readSavedBuyer(catalogId: string): Promise<SavedBuyer | null> {
  const known = buyers.get(catalogId);
  if (known) return known;
  const asked = askForBuyer(catalogId).catch(() => {
    buyers.delete(catalogId);
    return null;
  });
  buyers.set(catalogId, asked);
  return asked;
}

async function askForBuyer(catalogId: string): Promise<SavedBuyer | null> {
  const { formId, accessToken } = readFormAccess(catalogId);
  if (!formId || !accessToken) return null;
  const { form } = await buyersClient.getCustomerForm<SavedBuyer & Fields>({ formId, accessToken });
  const ownCatalogId = toText(form?.catalogId).trim();
  const isOfStore = !ownCatalogId || getLastingCatalogId(ownCatalogId) === getLastingCatalogId(catalogId);
  return form && isOfStore ? { ...form, id: formId } : null;
}

export function keepSavedBuyer(catalogId: string, buyer: SavedBuyer, accessToken: string): void {
  if (buyer.id) writeStored(getPublicClientKey(catalogId), buyer.id);
  if (accessToken) writeStored(getPublicClientAccessKey(catalogId), accessToken);
  buyers.set(catalogId, Promise.resolve(buyer));
}
