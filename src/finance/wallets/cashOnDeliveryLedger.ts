import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isCashOnDeliveryMethod, isOrderDelivered } from "../../core/rules/orderState";
import { readAmount, toAmount } from "../../core/rules/recordAmounts";
import { getQuotedCharge } from "../../core/rules/saleFinance";
import { firstText, toLowerText, toText } from "../../core/rules/text";
import { isOrderCancelled } from "../../pos/records/orderStatus";
import { hasRealEnvios99Guide } from "../../shipping/guides/envios99Guide";
import { getEnvios99Shipment } from "../../shipping/guides/envios99Shipment";

/** Money that the carrier holds for the store, or has kept of it. */
interface CashOnDeliveryMovement {
  /** Names what it comes from, so that a person can leave it out. */
  sourceKey: string;
  direction: "credit" | "debit";
  amount: number;
}

interface CashOnDeliveryRecords {
  orders: readonly Fields[];
  finances: readonly Fields[];
  /** Whether 99Envios takes the other guides out of what it collects. */
  autoDiscount99Envios?: boolean;
}

/** What the carrier has collected at buyers' doors and not yet handed over. It can be less than nothing. */
export function buildCashOnDeliveryWalletLedger({
  orders,
  finances,
  autoDiscount99Envios = true,
}: CashOnDeliveryRecords) {
  const own = finances.filter(isOfCashOnDeliveryWallet);
  const excludedKeys = new Set(
    own.filter(isExclusion).map(({ excludedSourceKey }) => toText(excludedSourceKey).trim()),
  );
  const movements = [
    ...orders.map(buildCashOnDeliveryOrderCredit),
    ...(autoDiscount99Envios ? orders.map(buildEnvios99ShippingDebit) : []),
    ...own.map(buildCashOnDeliveryFinanceMovement),
  ].filter((movement) => movement !== null && !excludedKeys.has(movement.sourceKey)) as CashOnDeliveryMovement[];
  const sum = (wanted: CashOnDeliveryMovement["direction"]) =>
    movements.reduce((total, { direction, amount }) => total + (direction === wanted ? amount : 0), 0);
  const [credits, debits] = [sum("credit"), sum("debit")];
  return { balance: credits - debits, credits, debits };
}

/** Both ways in which a store can keep it: the setting may change at any time. */
export function summarizeCashOnDeliveryWallets(orders: readonly Fields[], finances: readonly Fields[]) {
  return {
    with99EnviosDiscount: buildCashOnDeliveryWalletLedger({ orders, finances }),
    without99EnviosDiscount: buildCashOnDeliveryWalletLedger({ orders, finances, autoDiscount99Envios: false }),
  };
}

/** Whether it can change the balance; most of what a store writes doesn't. */
export function concernsCashOnDeliveryWallet(record: Fields): boolean {
  return isOfCashOnDeliveryWallet(record) || isCashOnDelivery(record) || hasRealEnvios99Guide(record);
}

function isOfCashOnDeliveryWallet({ financeScope, scope }: Fields): boolean {
  return toLowerText(financeScope || scope).trim() === "cash_on_delivery_wallet";
}

const isExclusion = ({ cashOnDeliveryMovementType, movementType }: Fields) =>
  (cashOnDeliveryMovementType || movementType) === "source_exclusion";

const getOrderKey = ({ id, orderId, orderNumber }: Fields) => firstText(id, orderId, orderNumber).trim();

const isCashOnDelivery = ({ cod, paymentMethod, paymentType }: Fields) =>
  cod === true || isCashOnDeliveryMethod(paymentMethod || paymentType);

export function buildCashOnDeliveryOrderCredit(order: Fields): CashOnDeliveryMovement | null {
  const key = getOrderKey(order);
  const amount = toAmount(order.total || order.totalAmount || order.amount);
  const isOwed = !isOrderCancelled(order) && isCashOnDelivery(order) && isOrderDelivered(order);
  if (!key || !amount || !isOwed) return null;
  return { sourceKey: `order:${key}:cash-on-delivery-credit`, direction: "credit", amount };
}

/** The guide of a parcel that was paid for before: its price is taken out of what other buyers pay at the door. */
export function buildEnvios99ShippingDebit(order: Fields): CashOnDeliveryMovement | null {
  const key = getOrderKey(order);
  if (!key || isOrderCancelled(order) || isCollectedByCarrier(order) || !hasRealEnvios99Guide(order)) return null;
  const amount = getEnvios99ShippingCharge(order);
  return amount ? { sourceKey: `order:${key}:envios99-shipping-debit`, direction: "debit", amount } : null;
}

/** What the guide says counts before the order's own way of paying. */
function isCollectedByCarrier(order: Fields): boolean {
  const shipment = toFields(getEnvios99Shipment(order));
  const stated = [shipment.AplicaContrapago, toFields(shipment.quoteRequest).AplicaContrapago];
  return (stated.find((value) => typeof value === "boolean") as boolean | undefined) ?? isCashOnDelivery(order);
}

/** What 99Envios charged for the guide; 0 where the order doesn't say. */
export function getEnvios99ShippingCharge(order: Fields): number {
  const shipping = toFields(order.shipping);
  const shipment = toFields(getEnvios99Shipment(order));
  const amounts = [
    ...[getQuotedCharge(shipment), shipment.amount, shipment.price, shipment.total],
    ...[shipping.amount, shipping.shippingAmount, shipping.shippingTotal],
  ];
  return readAmount(shipping.providerAmount) ?? (amounts.map(toAmount).find((amount) => amount > 0) || 0);
}

/** What somebody has noted by hand: mostly that the carrier has paid. */
export function buildCashOnDeliveryFinanceMovement(finance: Fields): CashOnDeliveryMovement | null {
  const id = toText(finance.id).trim();
  const amount = toAmount(finance.amount);
  if (!id || !amount || isExclusion(finance)) return null;
  const isCredit = (finance.direction || finance.financeDirection) === "credit";
  return { sourceKey: `finance:${id}`, direction: isCredit ? "credit" : "debit", amount };
}
