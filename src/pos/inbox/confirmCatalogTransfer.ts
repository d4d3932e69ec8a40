import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { describeFailure } from "../../core/backend/refusals";
import { isRecord, toFields } from "../../core/rules/cloudValues";
import { formatMoney, parseMoneyInput } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { getLineStockQuantity } from "../../goods/stock/productWeightPricing";
import type { CartLine } from "../../sales/records/cartLine";
import type { OrderRecord } from "../../sales/records/saleRecords";
import { getCartLineKey } from "../cart/cartLines";
import { leaveToOperation } from "../commit/corrections/restaurantBills";
import { repeatUnanswered } from "../commit/inCloud/repeatUnanswered";
import type { PosSaleState, PosStores } from "../sale/posSaleState";
import { describeWaitingGuide, offerPostSaleGuide } from "../shipping/postSaleGuide";
import { readTerms } from "./loadCatalogOrder";
import { getPendingTransferId } from "./manualTransfer";
import { takeFromTill } from "./takeFromTill";

const FAILURE = "No se pudo confirmar el pago. Revisa el inventario e intenta nuevamente.";

/**
 * Confirms a buyer's transfer, after a question where the order was changed in the cart, or its buyer's data on this device:
 * the cloud charges and sends what the buyer has written, and the change would be lost without a word.
 */
export function askToConfirmTransfer({ sale, shell }: PosStores, order: StoreRow, confirm: () => unknown): void {
  if (order.localCustomerEditOnly !== true && !isChangedInCart(sale.getState(), order)) {
    confirm();
    return;
  }
  shell.getState().actions.setConfirmDialog({
    title: "¿Confirmar el pago?",
    msg: `Se cobra el pedido original, ${formatMoney(toAmount(order.total))}. Cámbialo después en Pedidos.`,
    confirmText: "Confirmar pago",
    danger: false,
    action: confirm,
  });
}

/** Returns true when something of the order as it is in the cart wouldn't be sold. What was added to it stays there. */
function isChangedInCart(state: PosSaleState, order: StoreRow): boolean {
  const { cart, cartAsLoaded, discountPercent, hasShipping, shippingAmount, orderNote } = state;
  if (state.loadedCatalogOrderId !== order.id) return false;
  const terms = readTerms(order);
  const isKept = (line: CartLine) =>
    cart.some(
      (current) =>
        getCartLineKey(current) === getCartLineKey(line) &&
        current.price === line.price &&
        getLineStockQuantity(current) >= getLineStockQuantity(line),
    );
  return (
    !cartAsLoaded?.every(isKept) ||
    discountPercent > 0 ||
    hasShipping !== terms.hasShipping ||
    parseMoneyInput(shippingAmount) !== parseMoneyInput(terms.shippingAmount ?? "") ||
    orderNote !== terms.orderNote
  );
}

/** The store has seen the buyer's money in its account: the cloud makes the sale and the order, once however often it is asked. */
export async function confirmCatalogTransfer(stores: PosStores, order: StoreRow): Promise<void> {
  const { sale, shell } = stores;
  const { settings, actions } = shell.getState();
  const sessionId = getPendingTransferId(order);
  if (leaveToOperation(stores, order, "Confirma el pago de este pedido desde Operación.") || !sessionId) return;
  try {
    const { shippingOwnerUid: ownerUid, activeStoreId: storeId } = settings;
    const confirm = async () => {
      const { catalogClient } = await import("../../core/backend/backendClients");
      return catalogClient.confirmTransfer({ ownerUid, storeId, sessionId });
    };
    const answer = toFields(await repeatUnanswered(() => awaitCloudWrite(confirm)));
    const sold = isRecord(answer.order) && answer.order.id ? (answer.order as OrderRecord & StoreRow) : undefined;
    takeFromTill(stores, order);
    sale.setState({ dialog: null });
    const guide = describeWaitingGuide(stores, sold);
    actions.showNotification(`Pago confirmado. Venta y pedido creados correctamente.${guide}`, "success");
    if (sold) {
      actions.onCloudRecordsWritten("orders", [sold]);
      offerPostSaleGuide(stores, sold);
    }
  } catch (error) {
    actions.showNotification(describeFailure(error, FAILURE), "error");
  }
  await actions.onRefreshCatalogOrders().catch(() => 0);
}
