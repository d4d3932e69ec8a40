import { getBackendErrorDetails, passOverForeign } from "../../core/backend/cloudErrors";
import { firstText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { buildInventoryDeltas, type InventoryDelta } from "../../goods/stock/inventoryDeltas";
import { applyInventoryPlan, type Backorder, planStock, validateInventoryPlan } from "../../goods/stock/inventoryPlan";
import type { StockLine } from "../../goods/stock/lineMatching";
import type { MissingUnits } from "../../goods/stock/missingUnits";
import { fetchRemoteInventoryProducts } from "../../goods/stock/remoteInventoryReads";
import { findStockConflicts } from "../../goods/stock/stockConflicts";
import { refillCountedShelves } from "../../inventory/counts/stockChanges";
import { assertProductsSent, isCountedHere } from "../../inventory/sync/syncedProduct";
import { readOutboxOperations } from "../../local-first/outboxQueue";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { type CloudCopies, getCloudCopies } from "../../local-first/sync/cloudCopies";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { TransactionRefusal } from "./transactionRefusal";

interface SoldStock {
  lines: readonly StockLine[];
  /** Brings the sale. It may take less than there is where a person has said so. */
  operation: OutboxOperation;
  /** The time of the sale by the cloud's clock. */
  soldAt: string;
  /** Worked out already, by the device that sold. */
  deltas?: InventoryDelta[];
}

interface StockToTake {
  deltas: readonly InventoryDelta[];
  /** Units that the lines can't take from anywhere. */
  missingUnits: ReadonlyMap<StockLine, MissingUnits[]>;
  /**
   * For lines that are made to order, the units that weren't in stock. If a count has changed that since, the device
   * knows better.
   */
  backorders: ReadonlyMap<StockLine, Backorder>;
}

interface PlannedStock extends StockToTake {
  /** Whether a code has too few units left, and others are taken for them. */
  takesOtherUnits: boolean;
  /** The cloud's products as they are then. */
  leftProducts: InventoryProduct[];
}

/**
 * Sends a sale together with the stock that it takes in the cloud. Other tills sell meanwhile, and products are deleted: so
 * what is refused is worked out once more, from what the cloud has by then.
 */
export async function takeCloudStock<Answer>(
  session: SyncSession,
  sold: SoldStock,
  send: (stock: StockToTake) => Promise<Answer>,
): Promise<Answer> {
  const copies = getCloudCopies(session);
  const take = async (stock: PlannedStock) => {
    const answer = await send(stock);
    copies.keep("inventory", stock.leftProducts);
    return answer;
  };
  const planAfresh = () => {
    copies.forget("inventory");
    return planCloudStock(session, sold);
  };
  const { deltas } = sold;
  try {
    const known = deltas
      ? { deltas, missingUnits: new Map(), backorders: new Map(), takesOtherUnits: false, leftProducts: [] }
      : await planCloudStock(session, sold);
    // What this pass has sold may have come back since.
    const isDoubtful = known.missingUnits.size > 0 || known.takesOtherUnits;
    return await take(isDoubtful ? await planAfresh() : known);
  } catch (error) {
    if (!isStockRefusal(error)) throw error;
    return take(await planAfresh()).catch(explainShortage);
  }
}

/**
 * Money was taken for it: only a shortage stops a sale, until a person has looked, and nothing that is gone. Where another till
 * has sold what was counted under a code, the unit that left the shop was one of the others.
 */
async function planCloudStock(session: SyncSession, { lines, operation, soldAt }: SoldStock): Promise<PlannedStock> {
  const { storeId: activeStoreId } = operation;
  const products = await readCloudProducts(session, lines, operation, getCloudCopies(session));
  const activeInventory = products.map((product) => refillCountedShelves(product, soldAt));
  const { conflicts } = findStockConflicts({ itemsToSell: lines, activeInventory });
  const isShort = conflicts.some(({ isGone, code }) => !isGone && !code);
  const { inventoryPlan, missingUnits, backorders } = planStock({ itemsToSell: lines, activeInventory });
  if (isShort && !(await mayTakeLess(operation))) {
    throw new TransactionRefusal("stock-insufficient", conflicts, { untakenStock: [...missingUnits.values()].flat() });
  }
  const { issues } = validateInventoryPlan({ inventoryPlan, activeStoreId, activeInventory });
  if (issues.length > 0) throw new TransactionRefusal("invalid-inventory-plan", issues);
  return {
    deltas: buildInventoryDeltas(inventoryPlan),
    missingUnits: await leaveOutCountedHere(missingUnits, products, operation),
    backorders: products.every((product) => activeInventory.includes(product)) ? backorders : new Map(),
    takesOtherUnits: conflicts.some(({ code }) => code),
    // Goods that a count already found missing aren't taken again.
    leftProducts: applyInventoryPlan(
      products.filter((product) => activeInventory.includes(product)),
      inventoryPlan,
    ),
  };
}

/** Asks the device again: somebody may have voided the sale while others went up before it. */
async function mayTakeLess({ acceptsShortage, clientMutationId }: OutboxOperation): Promise<boolean> {
  return acceptsShortage || (await readOutboxOperations([clientMutationId])).some((stored) => stored.acceptsShortage);
}

/** Leaves out returned units that the device's own count already contains. */
async function leaveOutCountedHere(
  missingUnits: StockToTake["missingUnits"],
  cloudProducts: readonly InventoryProduct[],
  operation: OutboxOperation,
): Promise<StockToTake["missingUnits"]> {
  const known = cloudProducts.map(({ id }) => id);
  const ids = [...new Set([...missingUnits.values()].flat().map(({ productId }) => productId))];
  const areCountedHere = await Promise.all(ids.map((id) => !known.includes(id) && isCountedHere(id, operation)));
  const left = [...missingUnits].map(([line, units]) => {
    return [line, units.filter(({ productId }) => !areCountedHere[ids.indexOf(productId)])] as const;
  });
  return new Map(left.filter(([, units]) => units.length > 0));
}

/** Reads the products of the lines that the store still has. One that is on its way from this device is waited for. */
export async function readCloudProducts(
  session: Pick<SyncSession, "ownerUid" | "listRecords">,
  lines: readonly StockLine[],
  operation: OutboxOperation,
  copies: CloudCopies,
): Promise<InventoryProduct[]> {
  const { storeId: activeStoreId } = operation;
  const { remoteProducts, missingProducts } = await fetchRemoteInventoryProducts({
    lines,
    activeInventory: session.listRecords<InventoryProduct>("inventory"),
    activeStoreId,
    fallbackName: "Producto",
    ownerUid: session.ownerUid,
    async readDocument({ id }) {
      const product = await copies.get("inventory", id).catch(passOverForeign);
      // A product that was moved to another store is gone from this one.
      return firstText(product?.storeId, activeStoreId) === activeStoreId ? product : undefined;
    },
  });
  const missingIds = missingProducts.map(({ productId }) => productId);
  await assertProductsSent(missingIds, operation);
  return remoteProducts;
}

const STOCK_REASONS: unknown[] = ["stock-insufficient", "missing-product", "product-changed"];

export function isStockRefusal(error: unknown): boolean {
  return error instanceof TransactionRefusal || STOCK_REASONS.includes(getBackendErrorDetails(error).reason);
}

/** Stock can go between the question and the sending: then the cloud refuses, with the product that it lacks. */
function explainShortage(error: unknown): never {
  const { reason, ...conflict } = getBackendErrorDetails(error);
  if (reason === "stock-insufficient") throw new TransactionRefusal(reason, [conflict]);
  throw error;
}
