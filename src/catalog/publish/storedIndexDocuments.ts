import { getDoc, getDocs, query, where } from "firebase/firestore";
import { publicCatalogDoc, publicCatalogsCollection } from "../../core/backend/accountPaths";
import { backendDb } from "../../core/backend/backendDb";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { type Fields, sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";

/** Reads a document. Undefined if there is none. Rejects when the cloud can't be reached. */
export async function getIndexDoc(id: string): Promise<Fields | undefined> {
  return (await getDoc(publicCatalogDoc(id))).data();
}

/** Reads a document. Undefined if there is none, or if the cloud can't be reached. */
export async function readPublicCatalogIndexDoc(id: string): Promise<Fields | undefined> {
  return id.trim() ? getIndexDoc(id.trim()).catch(() => undefined) : undefined;
}

/** Lists all present and earlier names of a store's catalog, with the id of the catalog that each leads to. */
export async function listIndexDocsOfStore(
  ownerUid: string,
  storeId: string,
): Promise<{ name: string; catalogId: string }[]> {
  const ofStore = [where("ownerUid", "==", ownerUid), where("storeId", "==", storeId)];
  const { docs } = await getDocs(query(publicCatalogsCollection(), ...ofStore));
  return docs.map((indexDoc) => ({ name: indexDoc.id, catalogId: toText(indexDoc.get("canonicalCatalogId")) }));
}

interface IndexDocWriteOptions {
  /** True when fields that the new document doesn't contain are kept, also within its settings. */
  merge?: boolean;
  signal?: AbortSignal;
  /**
   * Reads other documents and rejects if this one may no longer be written. None of them can change until it is
   * written.
   */
  check?: (read: typeof getIndexDoc) => Promise<void>;
}

/**
 * Writes a document now or not at all. The SDK would keep a plain write for later, when another publication may already
 * have written its own.
 */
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

/** Deletes a document, also now or not at all. */
export function deleteIndexDoc(id: string, signal?: AbortSignal): Promise<void> {
  return runCloudTransaction(backendDb, async (transaction) => {
    signal?.throwIfAborted();
    transaction.delete(publicCatalogDoc(id));
  });
}
