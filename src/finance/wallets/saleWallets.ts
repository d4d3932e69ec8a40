import { type Fields, toFields } from "../../core/rules/cloudValues";
import { normalizeMarketplaceFinancials } from "../../core/rules/marketplaceFinancials";
import { type SplitPaymentMethod, splitPaymentMethods } from "../../core/rules/methodNames";
import { isOnStoreCredit, isVoid, listCreditIncome } from "../../core/rules/orderState";
import { subtractAmount, toAmount } from "../../core/rules/recordAmounts";
import { sum } from "../../core/rules/rounding";
import { getCardSurchargeAmount, getShippingProviderCost } from "../../core/rules/saleFinance";
import { asArray, firstText, toLowerText } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { getCustomOrderPaymentHistory } from "../../sales/customOrders/customOrderState";
import { isForCarrier } from "../../sales/parcel/carrierNames";
import { hasEnvios99GuideCreated } from "../../sales/parcel/envios99Guide";
import type { FinanceSale } from "../records/financeRecord";
import { cardWallet, cashWallet, normalizeWalletMethod, transferWallet } from "./paymentWallets";
import { formatMoneyInText, readMovementDate, type WalletMovement } from "./walletMovements";

/** The account of each method, and what its sales are called there. */
const paidBy: Readonly<Record<SplitPaymentMethod, { walletId: string; title: string }>> = {
  Efectivo: { walletId: cashWallet.id, title: "Venta en efectivo" },
  Tarjeta: { walletId: cardWallet.id, title: "Venta con tarjeta" },
  Transferencia: { walletId: transferWallet.id, title: "Venta por transferencia" },
};
const methodsByName = new Map(Object.entries(paidBy));

/** How an account gets its money. Those that the store has set up itself get transfers. */
const findMethodOf = (walletId: string): SplitPaymentMethod =>
  splitPaymentMethods.find((method) => paidBy[method].walletId === walletId) ?? "Transferencia";

/** Online payments arrive in the account for card payments. */
const GATEWAYS = /mercado ?pago|wompi|epayco|\bbold\b/;

const isPaidAtGateway = (method: unknown) => GATEWAYS.test(toLowerText(method));

function readMethod(method: unknown): string {
  if (isPaidAtGateway(method)) return cardWallet.method;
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

/** The account of an order's advance: the one that the order is paid to, or cash if the order doesn't say. */
export const getAdvanceWalletId = (order: Fields): string =>
  resolveSaleWalletId(order, order.paymentMethod || cashWallet.method) || cashWallet.id;

/** The account of a payment for made-to-order work: the one that it names, or else that of the order's advance. */
export const getWorkPaymentWalletId = (payment: Fields, order: Fields): string =>
  getAdvanceWalletId(payment.paymentMethod ? payment : order);

function getRoutedWalletId(sale: Fields): string {
  const { financeWalletId, paymentWalletId, paymentRouting, financeWalletSnapshot, paymentWalletSnapshot } = sale;
  return firstText(
    ...[financeWalletId, paymentWalletId, toFields(paymentRouting).financeWalletId],
    ...[toFields(financeWalletSnapshot).id, toFields(paymentWalletSnapshot).id],
  ).slice(0, 120);
}

/** Money that came into one account at one time. */
interface AccountPayment {
  /** Missing where all was paid at once. */
  id?: unknown;
  walletId: string;
  method: string;
  amount: number;
  date?: unknown;
}

/** Most sales have one payment, mixed ones one for each method, and unpaid sales none. */
export const listSaleShares = rememberPerRecord((sale: FinanceSale) => listPayments(sale, getPaidAmount(sale)));

/** All payments of an order that was paid in parts, or else of a sale. Together they are what was paid. */
export function listPayments(sale: FinanceSale, paid: number): readonly AccountPayment[] {
  const shares = listShares(sale, paid);
  const [own] = shares;
  const parts = own && shares.length === 1 ? listParts(sale) : [];
  if (!own || parts.length === 0) return shares;
  const isOwn = ({ walletId }: AccountPayment) => walletId === own.walletId;
  // Of a surcharge or a changed total, the parts know nothing: the last one in the order's own account has the rest.
  const last = parts.findLast(isOwn) ?? own;
  const others = [...parts.filter((part) => !isOwn(part)), ...parts.filter((part) => isOwn(part) && part !== last)];
  let left = paid;
  const taken = others.map((part) => {
    const amount = Math.min(left, part.amount);
    left = subtractAmount(left, amount);
    return { ...part, amount };
  });
  return [...taken, { ...last, amount: left }].filter(({ amount }) => amount > 0);
}

/** Made-to-order work and store credit count as sold once all of it is paid. */
function listParts(order: FinanceSale): readonly AccountPayment[] {
  if (!isOnStoreCredit(order)) return listWorkPayments(order);
  return listCreditIncome(order).map(({ financeWalletId: walletId, ...payment }, id) => {
    return { ...payment, id, walletId, method: findMethodOf(walletId) };
  });
}

/** All that was paid so far for work that is made to order, each payment with its account and the turn that took it. */
export const listWorkPayments = (order: Fields) =>
  toFields(order.madeToOrderDownPayment).enabled === true
    ? getCustomOrderPaymentHistory(order).map((payment) => ({
        ...payment,
        walletId: getWorkPaymentWalletId(payment, order),
        method: readMethod(payment.paymentMethod || order.paymentMethod || cashWallet.method),
      }))
    : [];

/** How the last part of made-to-order work was paid. The next one mostly is, too. */
export const getLastWorkMethod = (order: Fields): SplitPaymentMethod =>
  findMethodOf(listWorkPayments(order).at(-1)?.walletId ?? cashWallet.id);

function listShares(sale: FinanceSale, paid: number): AccountPayment[] {
  const shares = asArray(sale.paymentBreakdown).map(toFields);
  const lines = shares.length ? shares : [{ method: sale.paymentMethod || "Efectivo" }];
  // Mixed payments are divided in whole pesos even if the price has cents. The difference would add up over a year.
  const rest = paid - sum(lines.map(getShareAmount));
  const fraction = Math.abs(rest) < 1 ? rest : 0;
  return lines.flatMap((line, place) => {
    const method = readMethod(line.method || line.paymentMethod || sale.paymentMethod);
    const walletId = methodsByName.has(method) ? resolveSaleWalletId(sale, method) : "";
    const share = getShareAmount(line) + (place === 0 ? fraction : 0);
    // A single payment without an amount covers the whole sale.
    const amount = line.amount || lines.length > 1 ? share : paid;
    return walletId && amount > 0 ? [{ walletId, method, amount }] : [];
  });
}

const getShareAmount = ({ amount, surchargeAmount }: Fields) => toAmount(amount) - toAmount(surchargeAmount);

/**
 * What the store really receives. Marketplaces keep their fees, and the operator of the card terminal keeps the
 * surcharge.
 */
function getPaidAmount(sale: FinanceSale): number {
  const { provider, sellerNetProceeds } = normalizeMarketplaceFinancials(sale);
  return provider ? sellerNetProceeds : toAmount(sale.total) - getCardSurchargeAmount(sale);
}

export function buildSaleWalletMovements(sale: FinanceSale): WalletMovement[] {
  const payments = listSaleShares(sale);
  const reference = getSaleWalletReference(sale);
  const delivery = isOwnDeliveryRecord(sale) ? getShippingProviderCost(sale) : 0;
  const deliveryWalletId = (payments.find(({ walletId }) => walletId === resolveSaleWalletId(sale)) ?? payments[0])
    ?.walletId;
  return divideByPayment(payments, ({ walletId, method }, isLast) => {
    const key = `sale:${firstText(sale.id) || reference}:${walletId}:${method}`;
    const internalDeliveryAmount = isLast && walletId === deliveryWalletId ? delivery : 0;
    return {
      id: key,
      sourceKey: key,
      sourceType: "sale",
      direction: "credit",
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
  });
}

/** In its account, each payment stays on the day on which it came in, as on the bank's statement. The last one names the sale. */
export function divideByPayment(
  payments: readonly AccountPayment[],
  describe: (payment: AccountPayment, isLast: boolean) => Omit<WalletMovement, "walletId" | "amount">,
): WalletMovement[] {
  return payments.map((payment, place) => {
    const { walletId, amount, id, date } = payment;
    const isLast = id === undefined || !payments.slice(place + 1).some((later) => later.walletId === walletId);
    const movement = { ...describe(payment, isLast), walletId, amount };
    const dated = { ...movement, date: readMovementDate(date, movement.date) };
    if (isLast) return dated;
    const key = `${movement.id}:${id}`;
    return { ...dated, id: key, sourceKey: key, title: "Abono de pedido" };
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
  return !isForCarrier(record.shipping) && !isVoid(record) && !hasEnvios99GuideCreated(record);
}
