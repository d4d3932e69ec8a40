import { buyersClient } from "../../core/backend/buyersClient";
import type { Fields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import type { CustomerFormRecord } from "./customerFormValues";

/** A buyer as the cloud keeps them. The id is that of their form. */
export interface SavedBuyer extends CustomerFormRecord {
  id: string;
}

/** Where the device keeps which form of a catalog is the buyer's, and the token that opens it. */
export const getPublicClientKey = (catalogId: string) => `quorvi-public-client-${catalogId}`;
export const getPublicClientAccessKey = (catalogId: string) => `${getPublicClientKey(catalogId)}:access`;

/** The cloud is asked once in a visit. */
const buyers = new Map<string, Promise<SavedBuyer | null>>();

/** Who ordered on this device before, or has just filled in the form. Null for nobody, or while the cloud doesn't answer. */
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
  const formId = readStored(getPublicClientKey(catalogId));
  const accessToken = readStored(getPublicClientAccessKey(catalogId));
  if (!formId || !accessToken) return null;
  const { form } = await buyersClient.getCustomerForm<SavedBuyer & Fields>({ formId, accessToken });
  const ownCatalogId = toText(form?.catalogId).trim();
  return form && (!ownCatalogId || ownCatalogId === catalogId) ? { ...form, id: formId } : null;
}

export function keepSavedBuyer(catalogId: string, buyer: SavedBuyer, accessToken: string): void {
  if (buyer.id) writeStored(getPublicClientKey(catalogId), buyer.id);
  if (accessToken) writeStored(getPublicClientAccessKey(catalogId), accessToken);
  buyers.set(catalogId, Promise.resolve(buyer));
}
