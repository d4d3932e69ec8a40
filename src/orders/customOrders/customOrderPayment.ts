/*
 * Works out what a part payment on made-to-order work changes, and hands the results back to the
 * caller. The builder refuses unfit orders and amounts first, then carries one set of figures into
 * the payment entry, the order patch and the finance record. The mutation id ties these together:
 * it names both the payment and the finance record. When an answer was lost, the second function
 * uses that id to find the payment in the stored order and returns the same shape, without
 * counting the money again.
 */
import { toFields } from "../../core/rules/cloudValues";
import { getCustomOrderBalanceDue, getMadeToOrderDownPayment, isVoid } from "../../core/rules/orderState";
import type { TeamProfile } from "../../core/rules/profiles";
import { roundAmount, subtractAmount, toAmount, withoutDust } from "../../core/rules/recordAmounts";
import { asArray, firstText, toText } from "../../core/rules/text";
import type { PaymentManner } from "../../customers/credit/layawayPayments";
import { getCustomOrderPaidAmount, type OrderWithWork } from "../../sales/customOrders/customOrderState";
import { buildDownPaymentFinanceRecord } from "../../sales/records/downPaymentFinance";

interface PartialPayment {
  order: OrderWithWork;
  amount: number;
  activeStoreId: string;
  selectedProfile: TeamProfile | null;
  now: string;
  clientMutationId: string;
  /** The turn whose drawer it goes into; empty where none is open. */
  shiftId?: string;
  /** Without it, the payment is in the account of the advance. */
  manner?: PaymentManner;
}

/** A payment that leaves something to pay. Whoever pays the rest takes the finished work too, which is another step. */
export function buildCustomOrderPartialPayment({
  order,
  amount,
  activeStoreId,
  selectedProfile,
  now,
  clientMutationId,
  shiftId = "",
  manner,
}: PartialPayment) {
  const previousBalance = getCustomOrderBalanceDue(order);
  const paid = roundAmount(amount);
  const customOrder = toFields(order.customOrder);
  if (!order.id || customOrder.enabled !== true) throw new Error("Pedido por encargo invalido.");
  if (isVoid(order)) throw new Error("El pedido está anulado.");
  // This stands before the comparison with the amount: at a balance of 0 every positive payment
  // would otherwise be refused as too large.
  if (previousBalance === 0) throw new Error("Este pedido no tiene saldo pendiente.");
  if (paid === 0) throw new Error("Ingresa un valor de abono valido.");
  // Paying exactly the balance is refused too. Of 50000 owed, 20000 passes and leaves 30000, while
  // 50000 throws.
  if (paid >= previousBalance) throw new Error("El abono debe ser menor al saldo pendiente.");

  const remainingAmount = subtractAmount(previousBalance, paid);
  const paidAmount = withoutDust(getCustomOrderPaidAmount(order) + paid);
  const { id: profileId = "", name: profileName = "" } = selectedProfile ?? {};
  // The id is the mutation id, by which describeTakenPayment finds this entry later. An empty
  // shiftId adds no field, and neither does a missing manner.
  const payment = {
    id: clientMutationId,
    clientMutationId,
    amount: paid,
    previousBalance,
    remainingAmount,
    date: now,
    createdAt: now,
    profileId,
    profileName,
    ...(shiftId && { shiftId }),
    ...manner,
  };
  const advance = getMadeToOrderDownPayment(order);
  // The agreed amount stays as it was; only paidAmount and remainingAmount move. The order's
  // downPayment stands in when the advance has no amount, but an amount of 0 is kept. The new
  // payment goes after the earlier ones, in a new array.
  const madeToOrderDownPayment = {
    ...advance,
    enabled: true,
    status: "pending_balance",
    amount: toAmount(advance.amount ?? order.downPayment),
    paidAmount,
    remainingAmount,
    pendingAccountingAmount: remainingAmount,
    payments: [...asArray(advance.payments), payment],
    lastPaymentAt: now,
    updatedAt: now,
  };
  const accounting = { accountingStatus: "partial_down_payment", accountingUpdatedAt: now, updatedAt: now };
  // The advance is written both on the order and inside customOrder, from the same object, so the
  // two copies agree.
  const orderPatch = {
    paymentStatus: "partial",
    madeToOrderDownPayment,
    downPayment: madeToOrderDownPayment.amount,
    paidAmount,
    pendingAccountingAmount: remainingAmount,
    customOrder: { ...customOrder, madeToOrderDownPayment, ...accounting },
    updatedAt: now,
  };
  const orderNumber = toText(order.orderNumber);
  // The fields after the spread replace the builder's own, so the record's id equals the
  // payment's.
  const finance = {
    ...buildDownPaymentFinanceRecord({
      storeId: order.storeId || activeStoreId,
      orderId: order.id,
      orderNumber,
      amount: paid,
      note: `Abono pedido ${firstText(orderNumber, order.id)}`,
      now,
      profile: selectedProfile,
    }),
    id: payment.id,
    category: "made_to_order_partial_payment",
    clientMutationId,
    ...manner,
  };
  return { finance, orderPatch, updatedOrder: { ...order, ...orderPatch }, payment, previousBalance, remainingAmount };
}

type CustomOrderPayment = ReturnType<typeof buildCustomOrderPartialPayment>;

/** Describes a payment that the cloud already has, because only its answer was lost. */
export function describeTakenPayment(order: OrderWithWork, finance: object): CustomOrderPayment {
  const taken = finance as CustomOrderPayment["finance"];
  const payments = asArray(getMadeToOrderDownPayment(order).payments) as CustomOrderPayment["payment"][];
  const payment = payments.find(({ id }) => id === taken.clientMutationId);
  if (!payment) throw new Error("Pedido por encargo invalido.");
  const { previousBalance, remainingAmount } = payment;
  // The payment was found in this order, so the whole order serves as the patch and no figure is
  // added a second time.
  const orderPatch = order as CustomOrderPayment["orderPatch"];
  return {
    finance: taken,
    orderPatch,
    updatedOrder: { ...order, ...orderPatch },
    payment,
    previousBalance,
    remainingAmount,
  };
}
