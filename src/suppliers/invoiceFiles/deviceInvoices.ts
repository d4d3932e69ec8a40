import { type IDBPDatabase, type IDBPObjectStore, openDB } from "idb";
import { toSafePathSegment } from "../supplierRecord";
import type { SupplierInvoiceAsset } from "./invoiceAsset";
import { describeInvoiceFile, type PurchaseInvoiceFile } from "./invoiceFile";

/*
 * Stores invoices that the cloud doesn't have, or not yet. They have a database of their own, because files of several
 * megabytes would slow down every reading of the purchases.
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

/** Runs one step in a transaction of its own. When this resolves, everything that it wrote is on the disk. */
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

/** Stores the file of a purchase's invoice. Each purchase has one file, so a new one replaces the old one. */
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

/** Returns null when the file is on another device or no longer exists. */
export async function readDeviceInvoice(localKey: string): Promise<Blob | null> {
  const stored = await runInvoiceFileTransaction("readonly", (files) => files.get(localKey));
  return (stored as StoredInvoiceFile | undefined)?.blob ?? null;
}

export async function deleteDeviceInvoice(localKey: string): Promise<void> {
  await runInvoiceFileTransaction("readwrite", (files) => files.delete(localKey));
}

/** Deletes the invoices of a store that is being deleted or emptied. */
export async function forgetDeviceInvoices(storeId: string): Promise<void> {
  const start = `${toSafePathSegment(storeId, "store")}:`;
  const ofStore = IDBKeyRange.bound(start, `${start}\uffff`);
  await runInvoiceFileTransaction("readwrite", (files) => files.delete(ofStore));
}
