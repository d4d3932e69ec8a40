import { getBackendErrorDetails } from "../../core/backend/cloudErrors";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import { assertProductsSent } from "../../inventory/sync/syncedProduct";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { buildInventoryDeltas, type InventoryDelta } from "../stock/inventoryDeltas";
import { applyInventoryPlan, buildInventoryPlan, validateInventoryPlan } from "../stock/inventoryPlan";
import type { StockLine } from "../stock/lineMatching";
import type { MissingInventoryProduct } from "../stock/remoteInventoryProduct";
import { fetchRemoteInventoryProducts } from "../stock/remoteInventoryReads";
import { findStockConflicts } from "../stock/stockConflicts";
import { getCloudCopies } from "./cloudCopies";
import { TransactionRefusal } from "./transactionRefusal";

interface SoldStock {
  lines: readonly StockLine[];
  storeId: string;
  /** Worked out already, by the device that sold. */
  deltas?: InventoryDelta[];
}

interface StockToTake {
  deltas: InventoryDelta[];
  /** The cloud's products as they are then. */
  leftProducts: InventoryProduct[];
}

/**
 * Sends a sale together with the stock that it takes in the cloud. Other tills sell meanwhile, so what is refused is worked
 * out once more, from what the cloud has by then.
 */
export async function takeCloudStock<Answer>(
  session: SyncSession,
  { lines, storeId, deltas }: SoldStock,
  send: (deltas: readonly InventoryDelta[]) => Promise<Answer>,
): Promise<Answer> {
  const copies = getCloudCopies(session);
  const take = async ({ deltas, leftProducts }: StockToTake) => {
    const answer = await send(deltas).catch(explainRefusal);
    copies.keep("inventory", leftProducts);
    return answer;
  };
  try {
    return await take(deltas ? { deltas, leftProducts: [] } : await planCloudStock(session, lines, storeId));
  } catch (error) {
    if (!(error instanceof TransactionRefusal)) throw error;
    copies.forget("inventory");
    return take(await planCloudStock(session, lines, storeId));
  }
}

async function planCloudStock(
  session: SyncSession,
  lines: readonly StockLine[],
  activeStoreId: string,
): Promise<StockToTake> {
  const activeInventory = session.listRecords<InventoryProduct>("inventory");
  const copies = getCloudCopies(session);
  const { remoteProducts, missingProducts } = await fetchRemoteInventoryProducts({
    lines,
    activeInventory,
    activeStoreId,
    fallbackName: "Producto",
    ownerUid: session.ownerUid,
    readDocument: ({ id }) => copies.get("inventory", id),
  });
  if (missingProducts.length > 0) await refuseMissing(missingProducts);
  const { conflicts } = findStockConflicts({ itemsToSell: lines, activeInventory: remoteProducts });
  if (conflicts.length > 0) throw new TransactionRefusal("stock-insufficient", conflicts);
  const inventoryPlan = buildInventoryPlan({ itemsToSell: lines, activeInventory: remoteProducts });
  const { issues } = validateInventoryPlan({ inventoryPlan, activeStoreId, activeInventory: remoteProducts });
  if (issues.length > 0) throw new TransactionRefusal("invalid-inventory-plan", issues);
  return {
    deltas: buildInventoryDeltas(inventoryPlan),
    leftProducts: applyInventoryPlan(remoteProducts, inventoryPlan),
  };
}

async function refuseMissing(missing: readonly MissingInventoryProduct[]): Promise<never> {
  await assertProductsSent(missing.map(({ productId }) => productId));
  throw new TransactionRefusal(
    "missing-product",
    missing.map(({ productId, name }) => ({ productId, name, requested: 0, available: 0 })),
  );
}

/** Stock can go between the question and the sending: then the cloud refuses, with the product that it lacks. */
function explainRefusal(error: unknown): never {
  const { reason, ...conflict } = getBackendErrorDetails(error);
  if (reason === "stock-insufficient") throw new TransactionRefusal(reason, [conflict]);
  if (reason === "missing-product" || reason === "product-changed")
    throw new TransactionRefusal("missing-product", [conflict]);
  throw error;
}
