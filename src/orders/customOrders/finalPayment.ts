import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getCustomOrderBalanceDue, getMadeToOrderDownPayment } from "../../core/rules/orderState";
import type { TeamProfile } from "../../core/rules/profiles";
import { toAmount, withoutDust } from "../../core/rules/recordAmounts";
import { asArray, firstText, toText } from "../../core/rules/text";
import type { PaymentManner } from "../../customers/credit/layawayPayments";
import {
  customOrderShips,
  findLastPayment,
  getCustomOrderPaidAmount,
  isBalancePaidAtDoor,
  isWorkDone,
  type OrderWithWork,
} from "../../sales/customOrders/customOrderState";
import { paymentPendingStatus } from "../../sales/customOrders/customOrderStatuses";
import { buildDownPaymentFinanceRecord } from "../../sales/records/downPaymentFinance";
import { takeCustomOrderStep } from "./customOrderSteps";

export interface FinalPayment {
  order: OrderWithWork & { id: string };
  activeStoreId: string;
  selectedProfile: TeamProfile | null;
  now: string;
  clientMutationId: string;
  /** Where the money is kept, if not at the order's own place for it. */
  financeId?: string;
  /** The turn whose drawer it goes into; empty where none is open. */
  shiftId?: string;
  /** Without it, the payment is in the account of the advance. */
  manner?: PaymentManner;
}

/** The place of the money that ends an order: one for each, so that it never counts twice. */
export function getCustomOrderBalanceFinanceId(order: FinalPayment["order"]): string {
  return firstText(getMadeToOrderDownPayment(order).balanceFinanceId) || nameBalance(order.id);
}

export const nameBalance = (orderId: string): string => `custom-order-balance-${orderId}`;

/**
 * The last payment, with which finished work is handed over; who pays all of it before it is made still waits for it. There
 * is no sale: each payment is accounted for by itself.
 */
export function buildCustomOrderFinalPayment(payment: FinalPayment) {
  const { order, activeStoreId, selectedProfile, now, clientMutationId, shiftId = "", manner } = payment;
  const balance = getCustomOrderBalanceDue(order);
  const isDone = isWorkDone(order);
  const orderNumber = toText(order.orderNumber);
  const finance = {
    ...buildDownPaymentFinanceRecord({
      storeId: order.storeId || activeStoreId,
      orderId: order.id,
      orderNumber,
      amount: balance,
      note: `Saldo pagado pedido ${firstText(orderNumber, order.id)}`,
      now,
      profile: selectedProfile,
    }),
    id: payment.financeId || getCustomOrderBalanceFinanceId(order),
    category: "made_to_order_balance",
    clientMutationId,
    ...manner,
  };
  const advance = keepLastPayment(order);
  const paidAmount = withoutDust(getCustomOrderPaidAmount(order) + balance);
  const madeToOrderDownPayment = {
    ...advance,
    status: "paid",
    paidAmount,
    remainingAmount: 0,
    pendingAccountingAmount: 0,
    balanceFinanceId: finance.id,
    balancePaidAt: now,
    ...(shiftId && { balanceShiftId: shiftId }),
    ...(manner && { balancePayment: manner }),
    updatedAt: now,
  };
  const orderPatch = {
    // A parcel still has to travel.
    ...(isDone && !customOrderShips(toFields(order)) && { status: "delivered", deliveredAt: now }),
    paymentStatus: "paid",
    madeToOrderDownPayment,
    downPayment: toAmount(advance.amount),
    paidAmount,
    pendingAccountingAmount: 0,
    updatedAt: now,
    customOrder: {
      ...toFields(order.customOrder),
      ...(isDone && endWork(order, payment)),
      ...noteAccounting(now),
      madeToOrderDownPayment,
    },
  };
  return { finance, orderPatch };
}

/**
 * What was paid for the order, ready for another last payment. Something can cost more once all was paid, such as a parcel.
 * The last payment so far then stands with the others, in its own drawer and account.
 */
function keepLastPayment(order: FinalPayment["order"]): Fields {
  const { balancePayment, balanceShiftId, ...advance } = getMadeToOrderDownPayment(order);
  const last = findLastPayment(order);
  const id = getCustomOrderBalanceFinanceId(order);
  return last ? { ...advance, payments: [...asArray(advance.payments), { ...last, id }] } : advance;
}

function endWork(order: OrderWithWork, payment: FinalPayment) {
  const { now } = payment;
  const { id: statusId, label: statusLabel, color: statusColor } = paymentPendingStatus;
  const ended = { statusId, statusLabel, statusColor, isCompleted: true, completedAt: now };
  return takeCustomOrderStep(order, ended, payment);
}

const noteAccounting = (now: string) => ({
  accountingStatus: "paid_with_down_payment_complete",
  accountingUpdatedAt: now,
  updatedAt: now,
});

/** The fields of an order whose rest was paid at the door. */
export interface BalanceSettledAtDoor {
  madeToOrderDownPayment?: Fields;
  pendingAccountingAmount?: 0;
  customOrder?: Fields;
}

/**
 * What changes once a buyer has the work, and has paid the rest of it at the door; nothing for any other order. What the
 * store itself was paid stays as it is: the rest is with the carrier.
 */
export function settleBalanceAtDoor(order: FinalPayment["order"], deliveredAt: string): BalanceSettledAtDoor {
  if (!isBalancePaidAtDoor(order)) return {};
  const advance = keepLastPayment(order);
  const madeToOrderDownPayment = {
    ...advance,
    enabled: true,
    status: "paid",
    amount: toAmount(advance.amount ?? order.downPayment),
    remainingAmount: 0,
    pendingAccountingAmount: 0,
    balancePaidAt: deliveredAt,
    updatedAt: deliveredAt,
  };
  const ended = { isCompleted: true, completedAt: deliveredAt, ...noteAccounting(deliveredAt) };
  return {
    madeToOrderDownPayment,
    pendingAccountingAmount: 0,
    customOrder: { ...toFields(order.customOrder), ...ended, madeToOrderDownPayment },
  };
}
