import { accountCollection } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { listUnsentIds } from "../../local-first/outboxQueue";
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
  /**
   * False without a network. The list then has only the changes made on this device, and what the products' lots show.
   */
  isWhole: boolean;
}

interface AdjustmentRequest {
  storeId: string;
  /** A day as "2026-03-05". Balances are calculated backwards from today, so nothing before it is needed. */
  dateFrom: string;
  products: readonly InventoryProduct[];
}

/** Loads all movements of stock that were made by hand. */
export async function loadAdjustments({ storeId, dateFrom, products }: AdjustmentRequest): Promise<LoadedAdjustments> {
  // Read first: what arrives in the cloud meanwhile is still among them.
  const unsentIds = await listUnsentIds(storeId);
  const [noted, histories] = await Promise.all([
    readNotedMovements(storeId, dateFrom).catch(() => undefined),
    loadCloudHistories(storeId).catch(() => []),
  ]);
  const counted = collectStockCountAdjustments(histories);
  const logged = readInventoryMovementLog(storeId).filter((entry) => !noted || isUntold(entry, unsentIds));
  return { adjustments: mergeMovementAdjustments({ logged, counted, noted, products }), isWhole: Boolean(noted) };
}

/**
 * Whether only this device can tell of the change. The cloud tells all that it has taken, and nothing of what moved no
 * units there, because another device had deleted the same lot before.
 */
const isUntold = ({ changeId }: { changeId?: unknown }, unsentIds: readonly string[]): boolean =>
  !changeId || unsentIds.some((id) => toText(changeId).endsWith(id));

/** Reads page by page, since a warehouse has thousands of movements in a month. */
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
/** Reading a year of a warehouse takes most of this time. */
const READ_LIMIT_MS = 60_000;
