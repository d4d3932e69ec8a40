import { MIXED_PAYMENT_METHOD } from "../../core/rules/methodNames";
import { sum } from "../../core/rules/rounding";
import { firstText, toText } from "../../core/rules/text";
import type { RestaurantCheckSettlement } from "../../pos/settlement/checkSettlement";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import { roundAccountAmount } from "./accountAmounts";
import type { PaymentPart } from "./restaurantAccount";

/** What a cashier has entered for a check. */
export interface CheckPayment {
  checkId: string;
  breakdown: PaymentPart[];
  tipAccepted: boolean;
  tipAmount: number;
  /** The till shows the check once more, and settles it. */
  settleViaPos: boolean;
  /** What the guest has handed over, as it was typed. */
  cashReceived?: string;
  /** What the guest gets back of it. */
  change?: number;
}

interface SettlementRequest {
  order: Pick<RestaurantOrder, "id" | "orderNumber" | "tableLabel" | "customerName" | "account">;
  payment: CheckPayment;
  nonce: string;
}

const POS_METHODS = new Map([
  ["cash", "Efectivo"],
  ["al_recibir", "Efectivo"],
  ["card", "Tarjeta"],
]);

const toPosMethod = (method: string): string => POS_METHODS.get(method) ?? "Transferencia";

/** The check as the till takes it. Throws what the cashier has to read. */
export function buildRestaurantCheckSettlement({
  order,
  payment,
  nonce,
}: SettlementRequest): RestaurantCheckSettlement {
  const check = order.account?.checks.find(({ id }) => id === toText(payment.checkId));
  if (!check) throw new Error("La cuenta seleccionada ya no existe. Actualiza pedidos.");
  const tipAccepted = payment.tipAccepted === true;
  const tipAmount = tipAccepted ? roundAccountAmount(payment.tipAmount) : 0;
  const total = roundAccountAmount((check.balanceDue ?? 0) + tipAmount);
  const breakdown = payment.breakdown
    .map(({ method, amount, reference }) => ({
      method: method.trim(),
      amount: roundAccountAmount(amount),
      reference: reference.trim().slice(0, 100),
    }))
    .filter(({ amount }) => amount > 0);
  if (roundAccountAmount(sum(breakdown.map(({ amount }) => amount))) !== total) {
    throw new Error("Los medios de pago deben cubrir exactamente el saldo y la propina aceptada.");
  }

  const methods = [...new Set(breakdown.map(({ method }) => toPosMethod(method)))];
  const posBreakdown = methods.map((method) => {
    const amounts = breakdown.filter((part) => toPosMethod(part.method) === method).map(({ amount }) => amount);
    return { method, baseAmount: toText(roundAccountAmount(sum(amounts))) };
  });
  const orderId = order.id.trim();
  const checkId = check.id.trim();
  const checkLabel = firstText(check.guestName, check.label) || "Cuenta de la mesa";
  const place = firstText(order.tableLabel, order.orderNumber) || "Restaurante";
  return {
    nonce: nonce.trim(),
    orderId,
    orderNumber: order.orderNumber.trim(),
    checkId,
    checkLabel,
    tableLabel: firstText(order.tableLabel, order.customerName),
    total,
    cart: [
      {
        id: `restaurant-settlement-${orderId}-${checkId}`,
        productId: "",
        name: `${checkLabel} · ${place}`,
        price: total,
        subtotal: total,
        cost: 0,
        quantity: 1,
        manualCartItem: true,
        source: "restaurant_account_settlement",
        restaurantOrderId: orderId,
        restaurantCheckId: checkId,
      },
    ],
    paymentMethod: methods.length > 1 ? MIXED_PAYMENT_METHOD : (methods[0] ?? "Efectivo"),
    posBreakdown,
    cashReceived: payment.cashReceived ?? "",
    backendPayload: { checkId, breakdown, tipAccepted, tipAmount, settleViaPos: true },
  };
}
