import { accountCollection } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { readStoreCollectionIncremental } from "../../local-first/pagedReads";
import { loadCloudHistories } from "../counts/stockCountServices";
import {
  collectStockCountAdjustments,
  type InventoryMovementAdjustment,
  mergeMovementAdjustments,
} from "./movementAdjustments";
import { readInventoryMovementLog } from "./movementLog";

export interface LoadedAdjustments {
  adjustments: InventoryMovementAdjustment[];
  /** False without a network: then it is what this device has moved by hand, and what the products' lots tell. */
  isWhole: boolean;
}

interface AdjustmentRequest {
  storeId: string;
  /** A day as "2026-03-05". Balances are worked out backwards from today: nothing before it matters. */
  dateFrom: string;
  products: readonly InventoryProduct[];
}

/** All that was moved by hand. */
export async function loadAdjustments({ storeId, dateFrom, products }: AdjustmentRequest): Promise<LoadedAdjustments> {
  const logged = readInventoryMovementLog(storeId);
  const [noted, histories] = await Promise.all([
    readNotedMovements(storeId, dateFrom).catch(() => undefined),
    loadCloudHistories(storeId).catch(() => []),
  ]);
  const counted = collectStockCountAdjustments(histories);
  return { adjustments: mergeMovementAdjustments({ logged, counted, noted, products }), isWhole: Boolean(noted) };
}

/** Page by page: a warehouse moves thousands in a month. */
async function readNotedMovements(storeId: string, dateFrom: string): Promise<InventoryMovementAdjustment[]> {
  const start = new Date(`${dateFrom || BEFORE_ALL}T00:00`);
  const asked = {
    collectionRef: accountCollection("stock_movements"),
    storeId,
    updatedSince: start.toISOString(),
    pageSize: MOVEMENTS_AT_ONCE,
  };
  return (await awaitCloudWrite(() => readStoreCollectionIncremental(asked), READ_LIMIT_MS)).rows;
}

const BEFORE_ALL = "2000-01-01";
const MOVEMENTS_AT_ONCE = 500;
/** A year of a warehouse takes most of it. */
const READ_LIMIT_MS = 60_000;
