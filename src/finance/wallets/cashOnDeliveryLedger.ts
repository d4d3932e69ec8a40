import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment, readAskedCollection } from "../../core/rules/envios99Shipment";
import {
  getMadeToOrderDownPayment,
  isCashOnDeliveryMethod,
  isOrderDelivered,
  isRestLeftOwed,
  isVoid,
} from "../../core/rules/orderState";
import { toAmount } from "../../core/rules/recordAmounts";
import { firstText, toLowerText, toText } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { mapInSlices, type SlicedWork, workAtOnce } from "../../core/runtime/slices";
import { getCustomOrderPaidAmount } from "../../sales/customOrders/customOrderState";
import { hasRealEnvios99Guide } from "../../sales/parcel/envios99Guide";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { getEnvios99ShippingCharge } from "./envios99Charges";
import { describeFinance } from "./financeMovements";
import { describeOpeningBalance } from "./openingBalances";
import { getCustomerName } from "./saleWallets";
import {
  createWalletLedger,
  formatMoneyInText,
  readMovementDate,
  type WalletLedger,
  type WalletMovement,
} from "./walletMovements";

interface CashOnDeliveryRecords {
  orders: readonly FinanceSale[];
  finances: readonly FinanceRecord[];
  /** Whether 99Envios deducts the price of prepaid guides from what it collects. */
  autoDiscount99Envios?: boolean;
}

export function buildCashOnDeliveryWalletLedger(records: CashOnDeliveryRecords): WalletLedger {
  return workAtOnce(readCashOnDeliveryWallet(records));
}

/** The ledger of what carriers have collected for the store and not handed over yet. The balance can be negative. */
export function* readCashOnDeliveryWallet({
  orders,
  finances,
  autoDiscount99Envios = true,
}: CashOnDeliveryRecords): SlicedWork<WalletLedger> {
  const own = finances.filter(isOfCashOnDeliveryWallet);
  const excludedKeys = new Set(
    own.filter(isExclusion).map(({ excludedSourceKey }) => toText(excludedSourceKey).trim()),
  );
  const movements = [
    ...(yield* mapInSlices(orders, readOrderCredit)),
    ...(autoDiscount99Envios ? yield* mapInSlices(orders, readShippingDebit) : []),
    ...own.map(buildCashOnDeliveryFinanceMovement),
  ].filter((movement) => movement !== null && !excludedKeys.has(movement.sourceKey)) as WalletMovement[];
  return createWalletLedger(movements, () => movements);
}

/** Calculates both variants of the setting, since the store can change it at any time. */
export function summarizeCashOnDeliveryWallets(storedOrders: readonly Fields[], storedFinances: readonly Fields[]) {
  const [orders, finances] = [storedOrders as FinanceSale[], storedFinances as FinanceRecord[]];
  const summarize = (autoDiscount99Envios: boolean) => {
    const { balance, credits, debits } = buildCashOnDeliveryWalletLedger({ orders, finances, autoDiscount99Envios });
    return { balance, credits, debits };
  };
  return { with99EnviosDiscount: summarize(true), without99EnviosDiscount: summarize(false) };
}

/** Whether the record can change this balance. Most of a store's records can't. */
export function concernsCashOnDeliveryWallet(record: Fields): boolean {
  return isOfCashOnDeliveryWallet(record) || isCashOnDelivery(record) || hasRealEnvios99Guide(record);
}

export function isOfCashOnDeliveryWallet({ financeScope, scope }: Fields): boolean {
  return toLowerText(financeScope || scope).trim() === "cash_on_delivery_wallet";
}

const getMovementType = ({ cashOnDeliveryMovementType, movementType }: Fields) =>
  firstText(cashOnDeliveryMovementType, movementType) || "withdrawal";

const isExclusion = (finance: Fields) => getMovementType(finance) === "source_exclusion";

const isCashOnDelivery = ({ cod, paymentMethod, paymentType }: Fields) =>
  cod === true || isCashOnDeliveryMethod(paymentMethod || paymentType);

const getOrderKey = ({ id, orderId, orderNumber }: Fields) => firstText(id, orderId, orderNumber);

const getOrderLabel = ({ orderNumber, id }: Fields) => firstText(orderNumber, id) || "Pedido";

const describeOrder = (order: FinanceSale) => ({
  sourceOrderId: firstText(order.id, order.orderId),
  orderNumber: getOrderLabel(order),
  customerName: getCustomerName(order),
  record: order,
  persisted: false,
});

function buildCashOnDeliveryOrderCredit(order: FinanceSale): WalletMovement | null {
  const key = getOrderKey(order);
  const total = toAmount(order.total || order.totalAmount || order.amount);
  // An advance was paid to the store directly and never passed through the carrier.
  const advance = getMadeToOrderDownPayment(order).enabled === true ? getCustomOrderPaidAmount(order) : 0;
  // A carrier that collects for 99Envios deducts its own price first.
  const keptBack = hasRealEnvios99Guide(order) && isCollectedByCarrier(order) ? getEnvios99ShippingCharge(order) : 0;
  const collected = Math.max(0, total - advance);
  const isCollected = order.collectedByCarrier === true || (!isVoid(order) && isOrderDelivered(order));
  // A restaurant's order is paid through its account, whose payments are sales of their own.
  const isOwed = isCashOnDelivery(order) && !order.restaurantAccountId && isCollected;
  if (!key || !(collected || keptBack) || !isOwed || isRestLeftOwed(order)) return null;
  const { deliveredAt, delivery, updatedAt, date, createdAt } = order;
  return {
    id: `cash-on-delivery-credit:${key}`,
    sourceKey: `order:${key}:cash-on-delivery-credit`,
    sourceType: "order_delivery",
    // What a small rest doesn't pay of its price comes out of what other buyers pay.
    direction: collected < keptBack ? "debit" : "credit",
    amount: Math.abs(collected - keptBack),
    settledShipping: keptBack,
    date: readMovementDate(deliveredAt, toFields(delivery).deliveredAt, updatedAt, date, createdAt),
    title: "Pedido contra entrega",
    detail: [
      getCustomerName(order) || "Entrega completada",
      ...(keptBack ? [`Envío descontado ${formatMoneyInText(keptBack)}`] : []),
    ].join(" · "),
    ...describeOrder(order),
  };
}

/** A prepaid guide: its price is deducted from what the carrier collects from other buyers. */
function buildEnvios99ShippingDebit(order: FinanceSale): WalletMovement | null {
  const key = getOrderKey(order);
  if (!key || isVoid(order) || !hasRealEnvios99Guide(order) || isCollectedByCarrier(order)) return null;
  const amount = getEnvios99ShippingCharge(order);
  if (!amount) return null;
  const { guideCreatedAt, createdAt, updatedAt } = toFields(getEnvios99Shipment(order));
  const dates = [guideCreatedAt, createdAt, updatedAt, toFields(order.shipping).guideCreatedAt];
  return {
    id: `envios99-shipping-debit:${key}`,
    sourceKey: `order:${key}:envios99-shipping-debit`,
    sourceType: "envios99_shipping",
    direction: "debit",
    amount,
    settledShipping: amount,
    date: readMovementDate(...dates, order.updatedAt, order.date, order.createdAt),
    title: "Envío descontado por 99Envios",
    detail: getOrderLabel(order),
    ...describeOrder(order),
  };
}

const readOrderCredit = rememberPerRecord(buildCashOnDeliveryOrderCredit);
const readShippingDebit = rememberPerRecord(buildEnvios99ShippingDebit);

/** The guide says whether the carrier collects; only without that does the order's way of paying count. */
export const isCollectedByCarrier = (order: Fields): boolean => readAskedCollection(order) ?? isCashOnDelivery(order);

/** A movement that somebody entered, mostly because the carrier has paid. */
export function buildCashOnDeliveryFinanceMovement(finance: FinanceRecord): WalletMovement | null {
  const amount = toAmount(finance.amount);
  const sourceType = getMovementType(finance);
  if (!firstText(finance.id) || !amount || isExclusion(finance)) return null;
  const isCredit = (finance.direction || finance.financeDirection) === "credit";
  return {
    ...describeFinance(finance),
    sourceType,
    direction: isCredit ? "credit" : "debit",
    amount,
    title: sourceType === "withdrawal" ? "Retiro" : "Ajuste manual",
    ...describeOpeningBalance(finance),
  };
}
