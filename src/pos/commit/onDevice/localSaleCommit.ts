import { renameBusyIndicator } from "../../../core/runtime/busyIndicator";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { StockLine } from "../../../goods/stock/lineMatching";
import { listStockRecords } from "../../../goods/stock/stockRecords";
import { sendRestoredProducts } from "../../../inventory/sync/restoredProduct";
import { getLocalDbRecord } from "../../../local-first/localDatabase";
import { readLocalDb, writeLocalDb } from "../../../local-first/localTransaction";
import type { LocalTransaction, LocalWork } from "../../../local-first/localWork";
import { commitOutboxOperation } from "../../../local-first/outbox";
import type { PosOutboxPayload } from "../../../sales/records/saleRecords";
import { listTeamNoticeSteps } from "../../afterSale/teamNoticeSteps";
import type { PosShell } from "../../sale/posShell";
import { describeCreation } from "../../sale/saleIdentity";
import { putRecords, showTransaction, TRANSACTION_STORES, type UnstoredPayload } from "../transactionRecords";
import { askDeviceStock, listRestoredStock, StockShortage, takeDeviceStock, toInventoryPlan } from "./deviceStock";
import { findSaleOfSavedCart, getSoldRecord, type SoldCart } from "./findSoldCart";

export const LIMIT_MS = 12_000;
export const LIMIT_MESSAGE =
  "El guardado local tardo demasiado. Revisa almacenamiento del dispositivo e intenta de nuevo.";
/** The advice once the limit has passed: a browser that waits for another page goes on doing so until it is closed. */
export const RESTART_MESSAGE = "Cierra Quorvi y ábrelo de nuevo. Tu carrito sigue ahí.";

interface SaleToStore {
  clientMutationId: string;
  transactionType: PosOutboxPayload["transactionType"];
  /** The lines that take stock. */
  lines: readonly StockLine[];
  /** Makes the records, while the device reads the stock. */
  build: () => UnstoredPayload;
  /** Finds the sale if an earlier attempt, or another window with the same cart, has stored it. */
  findKnown: (transaction: LocalTransaction) => Promise<SoldCart | undefined>;
  /** The saved cart that is charged; empty for any other. */
  savedCartId?: string;
}

/** The sale of this cart. If the cart was sold already, that may be another one, and nothing was written. */
type StoredSale = { isKnown: false; stored: PosOutboxPayload } | { isKnown: true; stored: SoldCart };

/**
 * Stores a transaction on the device: its records, the stock that it takes and what the cloud has to learn, all in one
 * commit or nothing of it. Tried again it changes nothing, and what was stored first comes back.
 */
export async function commitSaleLocally(shell: PosShell, toStore: SaleToStore): Promise<StoredSale> {
  const { clientMutationId } = toStore;
  const { actions, settings } = shell;
  await sendRestoredStock(shell, toStore.lines);
  const { leftRecords, ...result } = await storeTransaction(shell, toStore).catch((error) => {
    // The screen shows units that are gone.
    if (error instanceof StockShortage) actions.onLocalInventoryPlanApplied(toInventoryPlan(error.deviceStock));
    throw error;
  });
  const { transactionType } = result.stored;
  const { activeStoreId: storeId, cloudSyncEnabled: syncAllowed } = settings;
  showTransaction(actions, result.stored, toInventoryPlan(leftRecords), [
    {
      label: "local-transaction-committed",
      task: () => actions.onLocalTransactionCommitted({ clientMutationId, storeId, syncAllowed, transactionType }),
    },
    // The team knows of a sale that was stored before.
    ...(result.isKnown ? [] : listTeamNoticeSteps(actions, result.stored, "created")),
  ]);
  return result;
}

/** Sends the products that a backup has brought back ahead of the sale, which doesn't wait until they are there. */
async function sendRestoredStock({ data, settings }: PosShell, lines: readonly StockLine[]): Promise<void> {
  const { activeStoreId, cloudSyncEnabled, selectedProfile } = settings;
  const ids = listRestoredStock(lines, data.activeInventory).map(({ id }) => id);
  if (ids.length === 0 || !cloudSyncEnabled) return;
  try {
    await sendRestoredProducts(ids, activeStoreId, { profileId: selectedProfile?.id });
  } catch (error) {
    console.warn("Restored products wait for their next change:", error);
  }
}

type StoredTransaction = StoredSale & {
  /** The products as they are now on the device. */
  leftRecords: InventoryProduct[];
};

async function storeTransaction(shell: PosShell, toStore: SaleToStore): Promise<StoredTransaction> {
  const { activeStoreId: storeId, cloudSyncEnabled } = shell.settings;
  const { activeInventory } = shell.data;
  let leftRecords: InventoryProduct[] = [];
  const store: LocalWork<PosOutboxPayload> = async (transaction) => {
    // This comes before the stock: for something that was already sold, nothing is missing.
    const known = toStore.findKnown(transaction);
    const stock = askDeviceStock(transaction, toStore.lines, activeInventory);
    const payload = toStore.build();
    putRecords(transaction, storeId, payload, { isWaiting: cloudSyncEnabled });
    const taking = takeDeviceStock(transaction, storeId, payload.itemsToSell, stock);
    const [taken] = await Promise.all([taking, known.then(refuseKnownSale)]);
    leftRecords = taken.leftRecords;
    return { ...payload, inventoryPlan: taken.inventoryPlan };
  };
  try {
    const stored = await writeWithinLimit((signal) => {
      signal.addEventListener("abort", () => renameBusyIndicator(RESTART_MESSAGE));
      if (cloudSyncEnabled) return storeForCloud(shell, toStore, store, signal);
      return writeLocalDb(TRANSACTION_STORES, store, signal);
    });
    return { stored, isKnown: false, leftRecords };
  } catch (error) {
    if (!(error instanceof KnownSale)) throw error;
    const { sold } = error;
    return { stored: sold, isKnown: true, leftRecords: await readLeftRecords(sold, activeInventory) };
  }
}

async function storeForCloud(
  { settings }: PosShell,
  { clientMutationId, transactionType, findKnown, savedCartId = "" }: SaleToStore,
  store: LocalWork<PosOutboxPayload>,
  signal: AbortSignal,
): Promise<PosOutboxPayload> {
  const creation = describeCreation(settings.activeStoreId, transactionType, clientMutationId);
  const change = { ...creation, clientMutationId, profileId: settings.selectedProfile?.id };
  const storeOnce: typeof store = async (transaction) => {
    const known = findSaleOfSavedCart(savedCartId, transaction).then(refuseKnownSale);
    const [payload] = await Promise.all([store(transaction), known]);
    return payload;
  };
  const { operation, deduplicated } = await commitOutboxOperation(change, TRANSACTION_STORES, storeOnce, signal);
  const payload = operation.payload as unknown as PosOutboxPayload;
  // After it was sent, the outbox holds only a summary, and the sale's own records hold all of it.
  if (deduplicated) throw new KnownSale((await readLocalDb(["sales", "orders", "layaways"], findKnown)) ?? payload);
  return payload;
}

/** Ends the commit that would sell the same twice. */
class KnownSale extends Error {
  constructor(readonly sold: SoldCart) {
    super("pos-sale-known");
  }
}

function refuseKnownSale(sold: SoldCart | undefined): void {
  if (sold) throw new KnownSale(sold);
}

/**
 * Calls the commit off once the limit has passed. What the device is finishing by then can't be called off, and is
 * waited for: reported as not saved, it would be sold again in another way.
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

/** Reads the records that the sale has left. Its products may have been sold again since. */
async function readLeftRecords(
  sold: SoldCart,
  activeInventory: readonly InventoryProduct[],
): Promise<InventoryProduct[]> {
  const records = listStockRecords(getSoldRecord(sold).items, activeInventory).map(({ id }) =>
    getLocalDbRecord<InventoryProduct>("inventory", id),
  );
  return (await Promise.all(records)).filter((record) => record !== null);
}
