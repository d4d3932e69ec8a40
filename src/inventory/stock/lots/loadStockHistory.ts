/*
 * Asks a callable cloud function for one page of a product's stock history, passing on the
 * account's owner, the store, the product and the caller's cursor.
 */
import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import { createFailure, createFunctionCaller } from "../../../core/backend/callableClient";
import { callableClientSettings } from "../../../core/backend/callableClientSettings";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { StockHistoryPage } from "../../../goods/stock/stockAudit";

const UNREACHABLE = "No se pudo cargar el historial de stock. Revisa la conexión e intenta nuevamente.";

const callFunction = createFunctionCaller(callableClientSettings, {
  unreachable: UNREACHABLE,
  // Denied permission gets its own text, since trying again won't help there. Any other cause that
  // arrives here reads as a connection problem. The cause stays attached to the failure either
  // way.
  describeFailure: (cause) =>
    createFailure(
      cause.code === "functions/permission-denied" ? "Tu perfil no puede consultar este historial." : UNREACHABLE,
      { cause },
    ),
});

/** Loads who changed a product's stock, cost or prices by hand. Rejects with a message for the person. */
export function loadStockHistory(product: InventoryProduct, cursor: string): Promise<StockHistoryPage> {
  const { id: productId, storeId } = product;
  return callFunction("inventoryStockAuditList", { ownerUid: getAccountDataOwner(), storeId, productId, cursor });
}
