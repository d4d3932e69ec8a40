import { type Fields, toFields } from "../../core/rules/cloudValues";
import { normalizeMarketplaceFinancials } from "../../core/rules/marketplaceFinancials";
import type { SplitPaymentMethod } from "../../core/rules/methodNames";
import { isOnStoreCredit, isVoid, listCreditPayments } from "../../core/rules/orderState";
import { subtractAmount, toAmount, withoutDust } from "../../core/rules/recordAmounts";
import { sum } from "../../core/rules/rounding";
import { getCardSurchargeAmount, getShippingProviderCost } from "../../core/rules/saleFinance";
import { asArray, firstText, toLowerText } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { getCustomOrderPaymentHistory } from "../../sales/customOrders/customOrderState";
import { hasEnvios99GuideCreated } from "../../sales/parcel/envios99Guide";
import type { FinanceSale } from "../records/financeRecord";
import { divideCreditPayments } from "./creditPayments";
import { cardWallet, cashWallet, normalizeWalletMethod, transferWallet } from "./paymentWallets";
import { formatMoneyInText, readMovementDate, type WalletChange, type WalletMovement } from "./walletMovements";

/** The account of each method, and what its sales are called there. */
const paidBy: Readonly<Record<SplitPaymentMethod, { walletId: string; title: string }>> = {
  Efectivo: { walletId: cashWallet.id, title: "Venta en efectivo" },
  Tarjeta: { walletId: cardWallet.id, title: "Venta con tarjeta" },
  Transferencia: { walletId: transferWallet.id, title: "Venta por transferencia" },
};
const methodsByName = new Map(Object.entries(paidBy));

/** Online payments arrive in the account for card payments. */
const GATEWAYS = /mercado ?pago|wompi|epayco|\bbold\b/;

const isPaidAtGateway = (method: unknown) => GATEWAYS.test(toLowerText(method));

function readMethod(method: unknown): string {
  if (isPaidAtGateway(method)) return cardWallet.method;
  // What didn't come by transfer: see `divideCreditPayments`.
  return isOnStoreCredit({ paymentMethod: method }) ? cashWallet.method : normalizeWalletMethod(method);
}

/** The account that a sale's money goes to. Empty when it goes to none, as with cash on delivery. */
export function resolveSaleWalletId(sale: Fields, method: unknown = sale.paymentMethod): string {
  if (isOnStoreCredit(sale)) return cashWallet.id;
  const methodName = readMethod(method);
  const ownWalletId = methodsByName.get(methodName)?.walletId ?? "";
  const isMixed = toLowerText(sale.paymentMethod).trim() === "mixto" && asArray(sale.paymentBreakdown).length > 0;
  // In a mixed payment, the account that the sale names is that of the transfer.
  if (isMixed && methodName !== "Transferencia") return ownWalletId;
  return getRoutedWalletId(sale) || ownWalletId;
}

function getRoutedWalletId(sale: Fields): string {
  const { financeWalletId, paymentWalletId, paymentRouting, financeWalletSnapshot, paymentWalletSnapshot } = sale;
  return firstText(
    ...[financeWalletId, paymentWalletId, toFields(paymentRouting).financeWalletId],
    ...[toFields(financeWalletSnapshot).id, toFields(paymentWalletSnapshot).id],
  ).slice(0, 120);
}

/** The part of a sale's money that went to one account. */
interface SaleShare extends WalletChange {
  walletId: string;
  method: string;
}

/** Most sales have one share, mixed payments one for each method, and unpaid sales none. */
export const listSaleShares = rememberPerRecord((sale: FinanceSale): readonly SaleShare[] => {
  if (isOnStoreCredit(sale) && listCreditPayments(sale).length > 0) {
    return divideCreditPayments(sale, getPaidAmount(sale)).map((share) => ({ ...share, direction: "credit" }));
  }
  const shares = asArray(sale.paymentBreakdown).map(toFields);
  const lines = shares.length ? shares : [{ method: sale.paymentMethod || "Efectivo" }];
  const fraction = getLostFraction(sale, lines);
  const own = lines.flatMap((line, place): SaleShare[] => {
    const method = readMethod(line.method || line.paymentMethod || sale.paymentMethod);
    const walletId = methodsByName.has(method) ? resolveSaleWalletId(sale, method) : "";
    const share = getShareAmount(line) + (place === 0 ? fraction : 0);
    // A single payment without an amount covers the whole sale.
    const amount = line.amount || lines.length > 1 ? share : getPaidAmount(sale);
    return walletId && amount > 0 ? [{ walletId, method, amount, direction: "credit" }] : [];
  });
  return own.length > 0 ? moveWorkPayments(own, sale) : own;
});

/** Made-to-order work counts as sold once it is paid, and some of its payments can have gone to another account. */
function moveWorkPayments(shares: readonly SaleShare[], order: FinanceSale): readonly SaleShare[] {
  if (toFields(order.madeToOrderDownPayment).enabled !== true) return shares;
  const moved = getCustomOrderPaymentHistory(order).flatMap((payment): SaleShare[] => {
    const method = readMethod(payment.paymentMethod);
    const walletId = payment.paymentMethod ? resolveSaleWalletId(payment) : "";
    return walletId ? [{ walletId, method, amount: payment.amount, direction: "credit" }] : [];
  });
  let left = sum(moved.map(({ amount }) => amount));
  const byAccount = new Map<string, SaleShare>();
  for (const share of shares) {
    const taken = Math.min(share.amount, left);
    left -= taken;
    byAccount.set(share.walletId + share.method, { ...share, amount: subtractAmount(share.amount, taken) });
  }
  for (const share of moved) {
    const known = byAccount.get(share.walletId + share.method)?.amount ?? 0;
    byAccount.set(share.walletId + share.method, { ...share, amount: withoutDust(known + share.amount) });
  }
  return [...byAccount.values()].filter(({ amount }) => amount > 0);
}

const getShareAmount = ({ amount, surchargeAmount }: Fields) => toAmount(amount) - toAmount(surchargeAmount);

/** Mixed payments are divided in whole pesos even if the price has cents. The difference would add up over a year. */
function getLostFraction(sale: FinanceSale, lines: readonly Fields[]): number {
  const rest = getPaidAmount(sale) - lines.reduce((sum, line) => sum + getShareAmount(line), 0);
  return Math.abs(rest) < 1 ? rest : 0;
}

/**
 * What the store really receives. Marketplaces keep their fees, and the operator of the card terminal keeps the
 * surcharge.
 */
function getPaidAmount(sale: FinanceSale): number {
  const { provider, sellerNetProceeds } = normalizeMarketplaceFinancials(sale);
  return provider ? sellerNetProceeds : toAmount(sale.total) - getCardSurchargeAmount(sale);
}

export function buildSaleWalletMovements(sale: FinanceSale): WalletMovement[] {
  const shares = listSaleShares(sale);
  const reference = getSaleWalletReference(sale);
  const delivery = isOwnDeliveryRecord(sale) ? getShippingProviderCost(sale) : 0;
  const deliveryShare = shares.find(({ walletId }) => walletId === resolveSaleWalletId(sale)) ?? shares[0];
  return shares.flatMap((share) => {
    const { walletId, method, amount, direction } = share;
    const key = `sale:${firstText(sale.id) || reference}:${walletId}:${method}`;
    const internalDeliveryAmount = share === deliveryShare ? delivery : 0;
    const movement: WalletMovement = {
      id: key,
      sourceKey: key,
      sourceType: "sale",
      walletId,
      direction,
      amount,
      date: readMovementDate(sale.date, sale.operationalDate, sale.createdAt),
      title: internalDeliveryAmount ? "Venta con domicilio propio" : describeSale(sale, method),
      detail: internalDeliveryAmount
        ? `${reference} · Domicilio ${formatMoneyInText(internalDeliveryAmount)}`
        : reference,
      customerName: getCustomerName(sale),
      orderNumber: reference,
      internalDeliveryAmount,
      record: sale,
      persisted: false,
    };
    return divideByPayment(movement, sale);
  });
}

/**
 * Made-to-order work and store credit count as sold once all of it is paid. In its account, each payment stays on the day on
 * which it came in, as on the bank's statement.
 */
export function divideByPayment(movement: WalletMovement, order: FinanceSale): WalletMovement[] {
  const payments = listPayments(order).filter(({ walletId }) => walletId === movement.walletId);
  const last = payments.pop();
  if (!last) return [movement];
  let left = movement.amount;
  const earlier = payments.map((payment): WalletMovement => {
    const amount = Math.min(left, payment.amount);
    left = subtractAmount(left, amount);
    const key = `${movement.id}:${payment.id}`;
    const own = { id: key, sourceKey: key, amount, date: payment.date || movement.date };
    return {
      ...movement,
      ...own,
      title: "Abono de pedido",
      detail: movement.internalDeliveryAmount ? (movement.orderNumber ?? "") : movement.detail,
      internalDeliveryAmount: 0,
    };
  });
  const newest = { ...movement, amount: left, date: last.date || movement.date };
  return [...earlier, newest].filter(({ amount }) => amount > 0);
}

function listPayments(order: FinanceSale) {
  if (isOnStoreCredit(order)) {
    return listCreditPayments(order).map((payment, id) => ({ ...payment, id, walletId: payment.financeWalletId }));
  }
  if (toFields(order.madeToOrderDownPayment).enabled !== true) return [];
  return getCustomOrderPaymentHistory(order).map((payment) => {
    return { ...payment, walletId: resolveSaleWalletId(payment.paymentMethod ? payment : order) };
  });
}

function describeSale({ paymentMethod }: FinanceSale, method: string): string {
  if (isOnStoreCredit({ paymentMethod })) return "Fiado pagado";
  return isPaidAtGateway(paymentMethod) ? `Venta por ${paymentMethod}` : (methodsByName.get(method)?.title ?? "");
}

export function getCustomerName({ customerName, customerSnapshot }: Fields): string {
  return firstText(customerName, toFields(customerSnapshot).name);
}

/** The number by which people refer to a sale. */
export function getSaleWalletReference({ orderNumber, invoiceNumber, invoiceCode, id }: Fields): string {
  return firstText(orderNumber, invoiceNumber, invoiceCode, id) || "Venta";
}

/** True when the store delivers it itself, so that what the buyer pays for delivery doesn't go to a carrier. */
export function isOwnDeliveryRecord(record: Fields | null | undefined): boolean {
  if (!record || !getShippingProviderCost(record)) return false;
  const { envios99, quoteSnapshot, guideId, guideNumber, carrierName } = toFields(record.shipping);
  const isByCarrier = Boolean(envios99 || quoteSnapshot || guideId || guideNumber || carrierName);
  return !isByCarrier && !isVoid(record) && !hasEnvios99GuideCreated(record);
}
