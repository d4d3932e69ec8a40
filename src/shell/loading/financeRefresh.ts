import type { SyncedCollection } from "../../core/backend/collectionSettings";
import { getCurrentCustomOrderStatus, shouldCreateCustomOrderSale } from "../../sales/customOrders/customOrderState";
import { createCustomOrderSale } from "../actions/customOrders";
import { showLateAnswer, showNews } from "../services/notices";
import { canReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getStoreOrders } from "../state/storeRecords";
import { getActiveStoreId } from "../state/storeViews";
import { catchUpLocalSummaries } from "./localSummaries";
import { readInPairs, readInTurn } from "./refreshCollections";

/**
 * Reads the store's money anew, for somebody who doesn't trust what is shown. Finished work without a sale, left by a
 * device that closed too early or by an older version, is counted too.
 */
export async function refreshFinanceData(): Promise<void> {
  const storeId = getActiveStoreId(useSession.getState());
  if (!storeId) return;
  const isOnline = canReachCloud();
  // If not all orders are known by now, some may already have their sale.
  if (isOnline && !(await readInPairs(financeCollections, (name) => readInTurn(name, storeId)))) return tellFailure();
  const count = await sellFinishedWork(storeId);
  const source = count ? "finance-manual-refresh-repaired-custom-orders" : "finance-manual-refresh";
  if (!(await catchUpLocalSummaries(storeId, source))) return tellFailure();
  // Without the cloud nothing was read anew.
  if (!isOnline && !count) return;
  const recovered = count ? ` Se recuperaron ${count} encargo${count === 1 ? "" : "s"}.` : "";
  // The page does this by itself when it opens. By now somebody may be reading the answer to what they have pressed there.
  showNews(`Finanzas actualizadas.${recovered}`);
}

const tellFailure = () => showLateAnswer("No se pudo actualizar finanzas", "error");

/** Sales first, with the orders that they may come from. */
const financeCollections: readonly SyncedCollection[] = ["sales", "orders", "finances", "inventory"];

/** Makes missing sales, and returns how many. One that fails doesn't keep the others from theirs. */
async function sellFinishedWork(storeId: string): Promise<number> {
  let count = 0;
  for (const order of getStoreOrders(useCollections.getState().orders, storeId)) {
    const status = getCurrentCustomOrderStatus(order);
    if (order.saleId || !shouldCreateCustomOrderSale(order, status)) continue;
    const result = await createCustomOrderSale(order, status).catch(() => null);
    if (result?.sale) count++;
  }
  return count;
}
