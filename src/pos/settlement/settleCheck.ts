/*
 * Books the payment of a restaurant check at the till and then shows its receipt. The exported
 * function passes the settlement on with its nonce, which also goes into the idempotency key, so
 * that a repeated press stands for the same payment. The backend's answer drives what follows:
 * receipt, completion callback, notification and return to the board, in that order. A failure
 * before the end goes to one notification, and the busy indicator is taken down either way.
 */
import { describeFailure, isUnanswered } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import { withoutDust } from "../../core/rules/recordAmounts";
import { toText } from "../../core/rules/text";
import { setBusyIndicator } from "../../core/runtime/busyIndicator";
import { isNetworkError } from "../../core/runtime/networkErrors";
import { shareRunning } from "../../core/runtime/shareRunning";
import { withTimeout } from "../../core/runtime/timeLimits";
import type { CartLine } from "../../sales/records/cartLine";
import { runPosFollowUpStep } from "../afterSale/postSaleSteps";
import { showReceiptAfterCommit } from "../afterSale/receiptAfterSale";
import { describeCashChange } from "../payment/cashChange";
import { getUsualTransferAccount } from "../payment/paymentRouting";
import { clearedCart, createPosSaleStore, type PosStores } from "../sale/posSaleState";
import { type RestaurantCheckSettlement, readCheckCash } from "./checkSettlement";
import { describeEarnedPoints } from "./earnedPoints";

const BUSY_LABEL = "Liquidando cuenta...";
const ANSWER_LIMIT_MS = 20_000;
const NO_ANSWER =
  "No llegó la respuesta. Pulsa de nuevo Liquidar cuenta: si ya quedó registrada, no se cobra otra vez.";
const NOT_SETTLED = "No fue posible liquidar la cuenta del restaurante.";

/** Books a restaurant's check as it was handed over. Pressed again after a lost answer, it is the same payment. */
export const settleCheck = (stores: PosStores, settlement: RestaurantCheckSettlement): Promise<void> =>
  settleOnce(settlement.nonce, stores, settlement);

/**
 * The body ignores its first argument: the nonce is there for the wrapper, which tells one
 * settlement from another by it.
 */
const settleOnce = shareRunning(async (_, stores: PosStores, settlement: RestaurantCheckSettlement): Promise<void> => {
  const { settings, actions, data } = stores.shell.getState();
  const { showNotification, onRestaurantSettlementCompleted } = actions;
  // Checked before the busy indicator goes up, because this return lies outside the try and
  // nothing would take the indicator down again.
  if (!settings.isOnline) {
    showNotification("Liquidar una cuenta de restaurante requiere conexión para proteger el saldo.", "error");
    return;
  }
  setBusyIndicator(true, BUSY_LABEL);
  try {
    const { restaurantClient } = await import("../../core/backend/backendClients");
    // The order of the fields matters: a field in the payload would replace one of the same name
    // above it, while the wallet comes after the spread and so can't be replaced by the payload.
    const payment = restaurantClient.restaurantAccountRecordPayment({
      ownerUid: settings.shippingOwnerUid,
      storeId: settings.activeStoreId,
      profileId: settings.selectedProfile?.id ?? "",
      orderId: settlement.orderId,
      idempotencyKey: `restaurant-pos-${settlement.nonce}`,
      ...settlement.backendPayload,
      financeWalletId: getUsualTransferAccount(data, settings.activeStoreId).id,
    });
    // After 20 seconds without an answer the wait ends, though the backend may still book the
    // payment. Hence the stable key above and the advice to press again.
    const answer = toFields(await withTimeout(payment, ANSWER_LIMIT_MS));
    await runPosFollowUpStep("receipt", () => showReceipt(stores, settlement, toText(answer.saleId)));
    onRestaurantSettlementCompleted(answer);
    const settled =
      answer.fiscalDocumentStatus === "pending_provider"
        ? "Cuenta liquidada. Documento pendiente del proveedor fiscal."
        : "Cuenta liquidada sin descontar inventario nuevamente.";
    showNotification(describeCashChange(readCheckCash(settlement).change) + settled + describeEarnedPoints(answer));
    returnToBoard(stores);
  } catch (error) {
    // A lost answer leaves open whether the payment was booked, so the message must not say that
    // it failed. An error that did come back as an answer is described as such.
    const isLost = isUnanswered(error) || isNetworkError(error);
    showNotification(isLost ? NO_ANSWER : describeFailure(error, NOT_SETTLED), "error");
  } finally {
    setBusyIndicator(false, BUSY_LABEL);
  }
});

/** Returns to the board, where the next table's account is. A question about the receipt is answered first. */
function returnToBoard({ sale, shell }: PosStores): void {
  const { onOpenOrders } = shell.getState().actions;
  if (!sale.getState().pendingReceipt) {
    onOpenOrders();
    return;
  }
  // Subscribing doesn't report the present state, which is why it was checked above. The listener
  // removes itself before opening the board, so later changes of the sale don't open it again.
  const stopWaiting = sale.subscribe(({ pendingReceipt }) => {
    if (pendingReceipt) return;
    stopWaiting();
    onOpenOrders();
  });
}

/** The cart that somebody may have begun has nothing to do with it. */
function showReceipt({ sale, shell }: PosStores, settlement: RestaurantCheckSettlement, saleId: string): void {
  const { paymentMethod, posBreakdown, checkLabel, orderNumber } = settlement;
  // The receipt is built from a separate sale store, so the cart and payment in the till's own
  // store stay as they are. A breakdown with a single payment is left empty, since the payment
  // method already tells it.
  const check = createPosSaleStore({
    ...clearedCart,
    cart: listReceiptLines(settlement),
    paymentMethod,
    paymentBreakdown: posBreakdown.length > 1 ? posBreakdown : [],
    orderNote: `Liquidación de ${checkLabel} · Orden ${orderNumber}`,
  });
  showReceiptAfterCommit({ sale: check, shell }, orderNumber || saleId || "Restaurante");
  // Only the pending receipt crosses over to the till's store, where the receipt is shown and
  // where the return to the board waits for it to become empty.
  sale.setState({ pendingReceipt: check.getState().pendingReceipt });
}

/** The guest reads how much of the money is a tip. */
function listReceiptLines({ cart: [check], backendPayload }: RestaurantCheckSettlement): CartLine[] {
  const { tipAmount } = backendPayload;
  if (tipAmount <= 0) return [check];
  return [
    { ...check, price: withoutDust(check.price - tipAmount) },
    { ...check, id: `${check.id}-tip`, name: "Propina", price: tipAmount },
  ];
}
