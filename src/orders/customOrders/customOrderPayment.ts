import { toFields } from "../../core/rules/cloudValues";
import type { TeamProfile } from "../../core/rules/profiles";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray, firstText, toText } from "../../core/rules/text";
import { buildDownPaymentFinanceRecord } from "../../pos/records/downPaymentFinance";
import { foldStatusText } from "../../pos/records/orderStatus";

/** What these rules read of an order for something that is made first. Its record comes from every device and version. */
export interface OrderWithAdvance {
  id?: string;
  storeId?: string;
  orderNumber?: unknown;
  total?: unknown;
  totalAmount?: unknown;
  amount?: unknown;
  paymentStatus?: unknown;
  paidAmount?: unknown;
  downPayment?: unknown;
  pendingAccountingAmount?: unknown;
  madeToOrderDownPayment?: unknown;
  customOrder?: unknown;
}

const roundAmount = (value: unknown) => Math.round(toAmount(value));

/** What was paid in advance, and since. Older orders keep it within what they say of the work. */
export function getMadeToOrderDownPayment({ madeToOrderDownPayment, customOrder }: OrderWithAdvance) {
  return toFields(madeToOrderDownPayment || toFields(customOrder).madeToOrderDownPayment);
}

export function getCustomOrderPaidAmount(order: OrderWithAdvance): number {
  const { amount, paidAmount, payments } = getMadeToOrderDownPayment(order);
  const later = asArray(payments).reduce<number>((sum, payment) => sum + roundAmount(toFields(payment).amount), 0);
  return Math.max(roundAmount(paidAmount ?? order.paidAmount), roundAmount(amount ?? order.downPayment) + later);
}

/** Nothing for an order that is paid as a whole, before or at the door. */
export function getCustomOrderBalanceDue(order: OrderWithAdvance): number {
  const advance = getMadeToOrderDownPayment(order);
  const isPartlyPaid =
    advance.enabled === true ||
    foldStatusText(order.paymentStatus).includes("partial") ||
    toAmount(order.paidAmount) > 0;
  if (toFields(order.customOrder).enabled !== true || !isPartlyPaid) return 0;
  const balances = [advance.remainingAmount, advance.remaining, order.pendingAccountingAmount];
  const balance = balances.find((value) => toText(value) !== "");
  if (balance !== undefined) return roundAmount(balance);
  const total = order.total ?? order.totalAmount ?? order.amount;
  const paid = advance.paidAmount ?? order.paidAmount ?? advance.amount ?? order.downPayment;
  return roundAmount(toAmount(total) - toAmount(paid));
}

export function hasPendingDownPaymentBalance(order: OrderWithAdvance): boolean {
  return getMadeToOrderDownPayment(order).status !== "paid" && getCustomOrderBalanceDue(order) > 0;
}

interface PartialPayment {
  order: OrderWithAdvance;
  amount: number;
  activeStoreId: string;
  selectedProfile: TeamProfile | null;
  now: string;
  clientMutationId: string;
}

/** A payment that leaves something to pay. Whoever pays the rest takes the finished work too, which is another step. */
export function buildCustomOrderPartialPayment({
  order,
  amount,
  activeStoreId,
  selectedProfile,
  now,
  clientMutationId,
}: PartialPayment) {
  const previousBalance = getCustomOrderBalanceDue(order);
  const paid = roundAmount(amount);
  const customOrder = toFields(order.customOrder);
  if (!order.id || customOrder.enabled !== true) throw new Error("Pedido por encargo invalido.");
  if (previousBalance === 0) throw new Error("Este pedido no tiene saldo pendiente.");
  if (paid === 0) throw new Error("Ingresa un valor de abono valido.");
  if (paid >= previousBalance) throw new Error("El abono debe ser menor al saldo pendiente.");

  const remainingAmount = previousBalance - paid;
  const paidAmount = getCustomOrderPaidAmount(order) + paid;
  const { id: profileId = "", name: profileName = "" } = selectedProfile ?? {};
  const payment = {
    ...{ id: clientMutationId, clientMutationId, amount: paid, previousBalance, remainingAmount },
    ...{ date: now, createdAt: now, profileId, profileName },
  };
  const advance = getMadeToOrderDownPayment(order);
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
  };
  return { finance, orderPatch, updatedOrder: { ...order, ...orderPatch }, payment, previousBalance, remainingAmount };
}

type CustomOrderPayment = ReturnType<typeof buildCustomOrderPartialPayment>;

/** The same for a payment that the cloud had taken before, when only its answer was lost. */
export function describeTakenPayment(order: OrderWithAdvance, finance: object): CustomOrderPayment {
  const taken = finance as CustomOrderPayment["finance"];
  const payments = asArray(getMadeToOrderDownPayment(order).payments) as CustomOrderPayment["payment"][];
  const payment = payments.find(({ id }) => id === taken.clientMutationId);
  if (!payment) throw new Error("Pedido por encargo invalido.");
  const { previousBalance, remainingAmount } = payment;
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
