import { type IDBPDatabase, type IDBPObjectStore, openDB } from "idb";
import { toSafePathSegment } from "../supplierRecord";
import type { SupplierInvoiceAsset } from "./invoiceAsset";
import { describeInvoiceFile, type PurchaseInvoiceFile } from "./invoiceFile";

/*
 * Invoices that the cloud doesn't have, or not yet. They lie in a database of their own: a file of several megabytes would
 * make every reading of the purchases slow.
 */

interface StoredInvoiceFile extends Omit<SupplierInvoiceAsset, "path" | "localKey" | "storageMode" | "uploadedAt"> {
  key: string;
  storeId: string;
  purchaseId: string;
  blob: Blob;
  storedAt: string;
}

const DATABASE = "quorvi-supplier-invoices";
const FILES = "invoiceFiles";

type Files<Mode extends IDBTransactionMode> = IDBPObjectStore<unknown, [typeof FILES], typeof FILES, Mode>;

/** One step in a transaction of its own: what it writes is on the disk when this resolves. */
async function runInvoiceFileTransaction<Mode extends "readonly" | "readwrite", Result>(
  mode: Mode,
  step: (files: Files<Mode>) => Promise<Result>,
): Promise<Result> {
  const database = await openDatabase();
  try {
    const transaction = database.transaction([FILES], mode, { durability: "strict" });
    const [result] = await Promise.all([step(transaction.objectStore(FILES)), transaction.done]);
    return result;
  } catch (cause) {
    throw new Error("supplier-invoice-local-db-transaction-failed", { cause });
  } finally {
    database.close();
  }
}

async function openDatabase(): Promise<IDBPDatabase> {
  if (!globalThis.indexedDB) throw new Error("supplier-invoice-local-db-unavailable");
  const opening = openDB(DATABASE, 1, {
    upgrade(database) {
      if (!database.objectStoreNames.contains(FILES)) database.createObjectStore(FILES, { keyPath: "key" });
    },
  });
  return opening.catch((cause: unknown) => {
    throw new Error("supplier-invoice-local-db-open-failed", { cause });
  });
}

/** One file for each purchase: another takes its place. */
export async function storeSupplierInvoiceFileLocally(given: PurchaseInvoiceFile): Promise<SupplierInvoiceAsset> {
  const { uploadedAt, ...description } = describeInvoiceFile(given);
  const [storeId, purchaseId] = [toSafePathSegment(given.storeId, "store"), toSafePathSegment(given.purchaseId)];
  const key = `${storeId}:${purchaseId}`;
  const stored: StoredInvoiceFile = {
    key,
    storeId,
    purchaseId,
    blob: given.file,
    ...description,
    storedAt: uploadedAt,
  };
  await runInvoiceFileTransaction("readwrite", (files) => files.put(stored));
  return { localKey: key, ...description, uploadedAt, storageMode: "local" };
}

/** Null for one that lies on another device, or is gone. */
export async function readDeviceInvoice(localKey: string): Promise<Blob | null> {
  const stored = await runInvoiceFileTransaction("readonly", (files) => files.get(localKey));
  return (stored as StoredInvoiceFile | undefined)?.blob ?? null;
}

export async function deleteDeviceInvoice(localKey: string): Promise<void> {
  await runInvoiceFileTransaction("readwrite", (files) => files.delete(localKey));
}

/** Of a store that is deleted, or emptied. */
export async function forgetDeviceInvoices(storeId: string): Promise<void> {
  const start = `${toSafePathSegment(storeId, "store")}:`;
  const ofStore = IDBKeyRange.bound(start, `${start}\uffff`);
  await runInvoiceFileTransaction("readwrite", (files) => files.delete(ofStore));
}
