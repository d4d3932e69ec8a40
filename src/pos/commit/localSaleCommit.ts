import type { InventoryProduct } from "../../inventory/model/productRecord";
import { getLocalDbRecord } from "../../local-first/localDatabase";
import { writeLocalDb } from "../../local-first/localTransaction";
import type { LocalWork } from "../../local-first/localWork";
import { commitOutboxOperation } from "../../local-first/outbox";
import type { PosOutboxPayload } from "../records/saleRecords";
import type { PosShell } from "../sale/posShell";
import { describeCreation } from "../sale/saleIdentity";
import type { StockLine } from "../stock/lineMatching";
import { askDeviceStock, StockShortage, takeDeviceStock, toInventoryPlan } from "./deviceStock";
import {
  findStoredRecords,
  putRecords,
  showTransaction,
  TRANSACTION_STORES,
  type UnstoredPayload,
} from "./transactionRecords";

export const LIMIT_MS = 12_000;
export const LIMIT_MESSAGE =
  "El guardado local tardo demasiado. Revisa almacenamiento del dispositivo e intenta de nuevo.";

interface SaleToStore {
  clientMutationId: string;
  transactionType: PosOutboxPayload["transactionType"];
  /** Those that take stock. */
  lines: readonly StockLine[];
  /** Makes the records, while the device reads the stock. */
  build: () => UnstoredPayload;
}

/**
 * Stores a transaction on the device: its records, the stock that it takes and what the cloud has to learn, all in one
 * commit or nothing of it. Tried again under the same id it changes nothing, and what was stored first comes back.
 */
export async function commitSaleLocally(shell: PosShell, toStore: SaleToStore): Promise<PosOutboxPayload> {
  const { clientMutationId } = toStore;
  const { actions, settings } = shell;
  const { stored, leftRecords } = await storeTransaction(shell, toStore).catch((error) => {
    // The screen shows units that are gone.
    if (error instanceof StockShortage) actions.onLocalInventoryPlanApplied(toInventoryPlan(error.deviceStock));
    throw error;
  });
  const { transactionType } = stored;
  const { activeStoreId: storeId, cloudSyncEnabled: syncAllowed } = settings;
  showTransaction(actions, stored, toInventoryPlan(leftRecords), [
    {
      label: "local-transaction-committed",
      task: () => actions.onLocalTransactionCommitted({ clientMutationId, storeId, syncAllowed, transactionType }),
    },
  ]);
  return stored;
}

interface StoredSale {
  stored: PosOutboxPayload;
  /** The products as they are now on the device. */
  leftRecords: InventoryProduct[];
}

async function storeTransaction({ settings, data }: PosShell, toStore: SaleToStore): Promise<StoredSale> {
  const { activeStoreId: storeId, cloudSyncEnabled, selectedProfile } = settings;
  const { clientMutationId, transactionType, lines, build } = toStore;
  let leftRecords: InventoryProduct[] = [];
  const store: LocalWork<PosOutboxPayload> = async (transaction) => {
    const stock = askDeviceStock(transaction, lines, data.activeInventory);
    const payload = build();
    // The outbox knows what it was given before. Without it, the records tell.
    const known = cloudSyncEnabled ? undefined : await findStoredRecords(transaction, payload);
    if (known) return { ...known, inventoryPlan: [] };
    putRecords(transaction, storeId, payload, { isWaiting: cloudSyncEnabled });
    const taken = await takeDeviceStock(transaction, storeId, payload.itemsToSell, stock);
    leftRecords = taken.leftRecords;
    return { ...payload, inventoryPlan: taken.inventoryPlan };
  };
  if (!cloudSyncEnabled) {
    const stored = await writeWithinLimit((signal) => writeLocalDb(TRANSACTION_STORES, store, signal));
    return { stored, leftRecords };
  }
  const creation = describeCreation(storeId, transactionType, clientMutationId);
  const change = { ...creation, clientMutationId, profileId: selectedProfile?.id };
  const { operation, deduplicated } = await writeWithinLimit((signal) =>
    commitOutboxOperation(change, TRANSACTION_STORES, store, signal),
  );
  const stored = operation.payload as unknown as PosOutboxPayload;
  return { stored, leftRecords: deduplicated ? await readLeftRecords(stored) : leftRecords };
}

/**
 * Past the limit the commit is called off. What the device is finishing by then can't be, and is waited for: reported as
 * not saved, it would be sold again in another way.
 */
export async function writeWithinLimit<Result>(write: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
  const limit = new AbortController();
  const timer = setTimeout(() => limit.abort(new Error(LIMIT_MESSAGE)), LIMIT_MS);
  try {
    return await write(limit.signal);
  } finally {
    clearTimeout(timer);
  }
}

/** Since then its products may have been sold again. */
async function readLeftRecords({ inventoryPlan }: PosOutboxPayload): Promise<InventoryProduct[]> {
  const records = inventoryPlan.map(({ productId }) => getLocalDbRecord<InventoryProduct>("inventory", productId));
  return (await Promise.all(records)).filter((record) => record !== null);
}
