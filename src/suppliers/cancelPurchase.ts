import { awaitCloudWrite } from "../core/backend/awaitedWrites";
import { stockClient } from "../core/backend/backendClients";
import { listProductsWithWaitingStock } from "../goods/stock/waitingStock";
import { sendRestoredProducts } from "../inventory/sync/restoredProduct";
import type { SupplierPurchaseRecord } from "./purchases";
import { beginSupplierChange, type SupplierShell } from "./supplierShell";

/**
 * Takes back a purchase that was typed wrong. The cloud does it, because only there it is known what other tills have
 * sold or paid.
 */
export async function cancelPurchase(shell: SupplierShell, purchase: SupplierPurchaseRecord): Promise<void> {
  const { id, items } = purchase;
  const { storeId, author, sendRestored } = beginSupplierChange(shell);
  const { ownerUid } = shell.readSituation();
  // The cloud would still find units that were sold here a moment ago.
  const waiting = await listProductsWithWaitingStock(storeId);
  if (items.some(({ productId }) => waiting.has(productId))) throw new Error("supplier-purchase-waiting");
  const productIds = items.map(({ productId }) => productId);
  const returning = await sendRestoredProducts(productIds, storeId, author);
  if ((await sendRestored("supplier_purchases", purchase)) || returning.length > 0) await shell.settleChanges(storeId);
  const request = { ownerUid, storeId, profileId: author.profileId, purchaseId: id };
  const { purchase: cancelled } = await awaitCloudWrite(() =>
    stockClient.cancelPurchase<{ purchase: SupplierPurchaseRecord }>(request),
  );
  shell.onPurchaseCancelled(cancelled);
  shell.showNotification("Compra anulada.");
}
