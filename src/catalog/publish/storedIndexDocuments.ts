import { getDoc, getDocs, query, where } from "firebase/firestore";
import { publicCatalogDoc, publicCatalogsCollection } from "../../core/backend/accountPaths";
import { backendDb } from "../../core/backend/backendDb";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { type Fields, sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";

/** Undefined when there is none. Rejects when the cloud can't be asked. */
export async function getIndexDoc(id: string): Promise<Fields | undefined> {
  return (await getDoc(publicCatalogDoc(id))).data();
}

/** Also undefined when the cloud can't be asked. */
export async function readPublicCatalogIndexDoc(id: string): Promise<Fields | undefined> {
  return id.trim() ? getIndexDoc(id.trim()).catch(() => undefined) : undefined;
}

/** All names that a store's catalog has or had, and the catalog that each leads to. */
export async function listIndexDocsOfStore(
  ownerUid: string,
  storeId: string,
): Promise<{ name: string; catalogId: string }[]> {
  const ofStore = [where("ownerUid", "==", ownerUid), where("storeId", "==", storeId)];
  const { docs } = await getDocs(query(publicCatalogsCollection(), ...ofStore));
  return docs.map((indexDoc) => ({ name: indexDoc.id, catalogId: toText(indexDoc.get("canonicalCatalogId")) }));
}

interface IndexDocWriteOptions {
  /** Leaves what the new document doesn't name, also inside its settings. */
  merge?: boolean;
  signal?: AbortSignal;
  /** Rejects when the document may no longer be written, by others that it reads: none of them changes until it is. */
  check?: (read: typeof getIndexDoc) => Promise<void>;
}

/** Never kept for later, as the SDK does with plain writes: by then another publication may have written its own. */
export function writeIndexDoc(
  id: string,
  indexDoc: object,
  { merge, signal, check }: IndexDocWriteOptions = {},
): Promise<void> {
  return runCloudTransaction(backendDb, async (transaction) => {
    await check?.(async (name) => (await transaction.get(publicCatalogDoc(name))).data());
    signal?.throwIfAborted();
    transaction.set(publicCatalogDoc(id), sanitizeForCloudWrite(indexDoc), { merge: merge === true });
  });
}

/** Never kept for later either. */
export function deleteIndexDoc(id: string, signal?: AbortSignal): Promise<void> {
  return runCloudTransaction(backendDb, async (transaction) => {
    signal?.throwIfAborted();
    transaction.delete(publicCatalogDoc(id));
  });
}
