import type { Transaction } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import type { SplitPaymentMethod } from "../../core/rules/methodNames";
import { getCustomOrderBalanceDue, isVoid } from "../../core/rules/orderState";
import type { TeamProfile } from "../../core/rules/profiles";
import type { StoreRow } from "../../core/rules/storeRow";
import { describePaymentManner, type TransferAccount } from "../../customers/credit/layawayPayments";
import { findLastPayment, isWorkDone } from "../../sales/customOrders/customOrderState";
import { paymentPendingStatus } from "../../sales/customOrders/customOrderStatuses";
import type { RecordServices, TeamNotices } from "../../sales/records/recordServices";
import { OrderRefusal } from "../flow/orderRefusals";
import {
  buildCustomOrderFinalPayment,
  type FinalPayment,
  getCustomOrderBalanceFinanceId,
  nameBalance,
} from "./finalPayment";
import { payOnce } from "./payOnce";

/** Who takes money for made-to-order work, and where it goes. */
export interface PaymentSituation {
  activeStoreId: string;
  selectedProfile: TeamProfile | null;
  /** The profile's open shift at the till; empty without one. */
  shiftId?: string;
  transferAccount: TransferAccount;
}

export type BalanceServices = Pick<RecordServices, "onCloudRecordsWritten" | "onRecordNeededInCloud"> &
  Pick<TeamNotices, "onCustomOrderNotification">;

export interface BalanceShell extends PaymentSituation, BalanceServices {}

const REASON = "custom-order-down-payment-balance-paid";

/** Takes all that the order shows as owed. Rejects where the cloud has another balance by now. */
export async function takeBalance(order: StoreRow, paymentMethod: SplitPaymentMethod, shell: BalanceShell) {
  const balance = getCustomOrderBalanceDue(order);
  await shell.onRecordNeededInCloud("orders", order);
  const manner = describePaymentManner(paymentMethod, shell.transferAccount);
  const { finance, orderPatch } = await payOnce({ order, amount: balance, kind: "custom-order-balance" }, (name) =>
    payBalance(order, balance, { ...shell, clientMutationId: name, manner }),
  );
  shell.onCloudRecordsWritten("finances", [finance], REASON);
  // Another store may be open by now.
  const { storeId = shell.activeStoreId } = order;
  shell.onCloudRecordsWritten("orders", [{ ...orderPatch, id: order.id, storeId }], REASON);
  if (isWorkDone(order)) {
    const eventType = "custom_order_completed";
    shell.onCustomOrderNotification({
      eventType,
      orderId: order.id,
      status: paymentPendingStatus.id,
      dedupeKey: [eventType, shell.activeStoreId, order.id, "down-payment-balance", finance.id].join(":"),
    });
  }
  return { finance, remainingAmount: 0 };
}

/**
 * Records the payment of the whole balance. If another till has taken a part of it since, nothing is written: the
 * customer has paid another amount.
 */
function payBalance(order: StoreRow, balance: number, payment: Omit<FinalPayment, "order" | "now">) {
  const { clientMutationId } = payment;
  const orderDoc = accountDoc("orders", order.id);
  return awaitCloudWrite(() =>
    runCloudTransaction(orderDoc.firestore, async (transaction) => {
      const stored = (await transaction.get(orderDoc)).data();
      if (!stored) throw new OrderRefusal("remote-order-missing", order, "cobrar");
      const current = { ...stored, id: order.id };
      const { financeDoc, taken } = await findBalancePlace(transaction, current, clientMutationId);
      if (taken?.clientMutationId === clientMutationId) {
        return { finance: { ...taken, id: financeDoc.id }, orderPatch: stored };
      }
      if (isVoid(stored)) throw new OrderRefusal("remote-order-canceled", order, "cobrar");
      if (getCustomOrderBalanceDue(current) !== balance) {
        throw new OrderRefusal("remote-balance-changed", order, "cobrar");
      }
      const taking = buildCustomOrderFinalPayment({
        ...payment,
        order: current,
        financeId: financeDoc.id,
        now: getCloudTime(),
      });
      transaction.set(financeDoc, taking.finance, { merge: true });
      transaction.update(orderDoc, taking.orderPatch);
      return taking;
    }),
  );
}

/**
 * Finds where the money is kept, and what is there already. Whoever sells can add an order that names any other money, which
 * would be written over. So would an earlier last payment, where the order came to cost more after it.
 */
async function findBalancePlace(transaction: Transaction, order: FinalPayment["order"], clientMutationId: string) {
  const read = async (id: string) => {
    const financeDoc = accountDoc("finances", id);
    return { financeDoc, taken: (await transaction.get(financeDoc)).data() };
  };
  const named = await read(getCustomOrderBalanceFinanceId(order));
  const place = !named.taken || named.taken.orderId === order.id ? named : await read(nameBalance(order.id));
  const isEarlier = place.taken && place.taken.clientMutationId !== clientMutationId && findLastPayment(order);
  return isEarlier ? read(clientMutationId) : place;
}
