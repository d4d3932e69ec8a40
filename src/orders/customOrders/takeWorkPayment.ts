import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import type { SplitPaymentMethod } from "../../core/rules/methodNames";
import { getCustomOrderBalanceDue } from "../../core/rules/orderState";
import { roundAmount } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { describePaymentManner } from "../../customers/credit/layawayPayments";
import type { OrderWithWork } from "../../sales/customOrders/customOrderState";
import { buildCustomOrderPartialPayment, describeTakenPayment } from "./customOrderPayment";
import { payOnce } from "./payOnce";
import { type BalanceServices, type PaymentSituation, takeBalance } from "./takeBalance";

/** What this needs of the application, read at the moment of use. */
interface WorkPaymentShell extends BalanceServices {
  readSituation(): PaymentSituation & { canReachCloud: boolean };
}

/** A part of what is still to be paid for something that is being made, or all of it. */
export interface WorkPayment<Order = StoreRow> {
  order: Order;
  amount: number;
  paymentMethod: SplitPaymentMethod;
  /** The turn whose drawer has the cash, where a colleague may have taken it; empty for none. */
  shiftId?: string;
}

const ORDER_MISSING = "No se encontro el pedido para registrar el abono.";
const REASON = "custom-order-partial-payment";

export function createWorkPayments({ readSituation, ...services }: WorkPaymentShell) {
  const { onCloudRecordsWritten, onRecordNeededInCloud } = services;
  /**
   * A further payment for something that is being made. The order and the money change together in the cloud, from what the
   * order says there: another device may have taken a payment since.
   */
  return async function addMadeToOrderPayment({ order, amount, paymentMethod, ...taken }: WorkPayment) {
    const { canReachCloud, transferAccount, ...situation } = readSituation();
    const who = { ...situation, ...taken };
    if (!canReachCloud) throw new Error("Conecta Quorvi para registrar el abono sin descuadrar la contabilidad.");
    if (!who.activeStoreId || !order.id) throw new Error(ORDER_MISSING);
    if (roundAmount(amount) === getCustomOrderBalanceDue(order)) {
      return takeBalance(order, paymentMethod, { ...who, ...services, transferAccount });
    }
    await onRecordNeededInCloud("orders", order);
    const orderDoc = accountDoc("orders", order.id);
    const paid = await payOnce({ order, amount, kind: "custom-order-payment" }, (clientMutationId) => {
      const change = {
        ...who,
        amount,
        clientMutationId,
        manner: describePaymentManner(paymentMethod, transferAccount),
      };
      const financeDoc = accountDoc("finances", clientMutationId);
      return awaitCloudWrite(() =>
        runCloudTransaction(orderDoc.firestore, async (transaction) => {
          const stored = (await transaction.get(orderDoc)).data();
          const taken = (await transaction.get(financeDoc)).data();
          if (!stored) throw new Error(ORDER_MISSING);
          const now = getCloudTime();
          const current: OrderWithWork = { ...stored, id: order.id };
          if (taken) return describeTakenPayment(current, taken);
          const payment = buildCustomOrderPartialPayment({ ...change, order: current, now });
          transaction.set(financeDoc, payment.finance, { merge: true });
          transaction.update(orderDoc, payment.orderPatch);
          return payment;
        }),
      );
    });
    // Another store may be open by now.
    const { storeId = who.activeStoreId } = order;
    onCloudRecordsWritten("orders", [{ ...paid.orderPatch, id: order.id, storeId }], REASON);
    onCloudRecordsWritten("finances", [paid.finance], REASON);
    return paid;
  };
}
