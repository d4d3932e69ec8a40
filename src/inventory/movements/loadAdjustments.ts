import { getDocsFromServer, query, where } from "firebase/firestore";
import { accountCollection } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import type { InventoryProduct } from "../../goods/model/productRecord";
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

async function readNotedMovements(storeId: string, dateFrom: string): Promise<InventoryMovementAdjustment[]> {
  const start = new Date(`${dateFrom}T00:00`);
  const since = Number.isNaN(start.getTime()) ? "" : start.toISOString();
  const movements = accountCollection("stock_movements");
  const asked = query(movements, where("storeId", "==", storeId), where("updatedAt", ">=", since));
  const { docs } = await awaitCloudWrite(() => getDocsFromServer(asked));
  return docs.map((movement) => ({ ...movement.data(), id: movement.id }));
}
