import { type Fields, toFields } from "../../core/rules/cloudValues";
import { normalizeMarketplaceFinancials } from "../../core/rules/marketplaceFinancials";
import { isOnStoreCredit, isVoid } from "../../core/rules/orderState";
import { toAmount } from "../../core/rules/recordAmounts";
import { getCardSurchargeAmount, getShippingProviderCost } from "../../core/rules/saleFinance";
import { asArray, firstText, toLowerText } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { hasEnvios99GuideCreated } from "../../sales/parcel/envios99Guide";
import type { FinanceSale } from "../records/financeRecord";
import { cardWallet, cashWallet, normalizeWalletMethod, transferWallet } from "./paymentWallets";
import { formatMoneyInText, readMovementDate, type WalletChange, type WalletMovement } from "./walletMovements";

const walletIdsByMethod: ReadonlyMap<string, string> = new Map(
  [cashWallet, cardWallet, transferWallet].map(({ method, id }) => [method, id]),
);

/** What buyers pay online arrives where card payments do. */
const GATEWAYS = /mercado ?pago|wompi|epayco|\bbold\b/;

const isPaidAtGateway = (method: unknown) => GATEWAYS.test(toLowerText(method));

function readMethod(method: unknown): string {
  if (isPaidAtGateway(method)) return cardWallet.method;
  // Whoever pays a debt at the counter isn't asked how.
  return isOnStoreCredit({ paymentMethod: method }) ? cashWallet.method : normalizeWalletMethod(method);
}

/** Where a sale's money goes that is paid by this method; empty where it goes to no account, as at the buyer's door. */
export function resolveSaleWalletId(sale: Fields, method: unknown = sale.paymentMethod): string {
  if (isOnStoreCredit(sale)) return cashWallet.id;
  const paidBy = readMethod(method);
  const ownWalletId = walletIdsByMethod.get(paidBy) ?? "";
  const isMixed = toLowerText(sale.paymentMethod).trim() === "mixto" && asArray(sale.paymentBreakdown).length > 0;
  // The account of a mixed sale is that of its transfer.
  if (isMixed && paidBy !== "Transferencia") return ownWalletId;
  return getRoutedWalletId(sale) || ownWalletId;
}

function getRoutedWalletId(sale: Fields): string {
  const { financeWalletId, paymentWalletId, paymentRouting, financeWalletSnapshot, paymentWalletSnapshot } = sale;
  return firstText(
    ...[financeWalletId, paymentWalletId, toFields(paymentRouting).financeWalletId],
    ...[toFields(financeWalletSnapshot).id, toFields(paymentWalletSnapshot).id],
  ).slice(0, 120);
}

/** A part of a sale's money that went to one account. */
interface SaleShare extends WalletChange {
  walletId: string;
  method: string;
}

/** One for most sales, one for each method of a mixed one, and none for what isn't paid yet. */
export const listSaleShares = rememberPerRecord((sale: FinanceSale): readonly SaleShare[] => {
  const shares = asArray(sale.paymentBreakdown).map(toFields);
  const lines = shares.length ? shares : [{ method: sale.paymentMethod || "Efectivo" }];
  const fraction = getLostFraction(sale, lines);
  return lines.flatMap((line, place) => {
    const method = readMethod(line.method || line.paymentMethod || sale.paymentMethod);
    const walletId = walletIdsByMethod.has(method) ? resolveSaleWalletId(sale, method) : "";
    const share = getShareAmount(line) + (place === 0 ? fraction : 0);
    // Only where nothing is split does a missing amount mean all of it.
    const amount = line.amount || lines.length > 1 ? share : getPaidAmount(sale);
    return walletId && amount > 0 ? [{ walletId, method, amount, direction: "credit" }] : [];
  });
});

const getShareAmount = ({ amount, surchargeAmount }: Fields) => toAmount(amount) - toAmount(surchargeAmount);

/** Who divides a payment does it in whole pesos, also where the price has cents: over a year those add up. */
function getLostFraction(sale: FinanceSale, lines: readonly Fields[]): number {
  const rest = getPaidAmount(sale) - lines.reduce((sum, line) => sum + getShareAmount(line), 0);
  return Math.abs(rest) < 1 ? rest : 0;
}

/** What arrives: a marketplace keeps its own charges, and whoever runs the card terminal the surcharge. */
function getPaidAmount(sale: FinanceSale): number {
  const { provider, sellerNetProceeds } = normalizeMarketplaceFinancials(sale);
  return provider ? sellerNetProceeds : toAmount(sale.total) - getCardSurchargeAmount(sale);
}

const SALE_TITLES: Readonly<Record<string, string>> = {
  Efectivo: "Venta en efectivo",
  Tarjeta: "Venta con tarjeta",
  Transferencia: "Venta por transferencia",
};

export function buildSaleWalletMovements(sale: FinanceSale): WalletMovement[] {
  const shares = listSaleShares(sale);
  const reference = getSaleWalletReference(sale);
  const delivery = isOwnDeliveryRecord(sale) ? getShippingProviderCost(sale) : 0;
  const deliveryShare = shares.find(({ walletId }) => walletId === resolveSaleWalletId(sale)) ?? shares[0];
  return shares.map((share) => {
    const { walletId, method, amount, direction } = share;
    const key = `sale:${firstText(sale.id) || reference}:${walletId}:${method}`;
    const internalDeliveryAmount = share === deliveryShare ? delivery : 0;
    return {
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
  });
}

function describeSale({ paymentMethod }: FinanceSale, method: string): string {
  if (isOnStoreCredit({ paymentMethod })) return "Fiado pagado";
  return isPaidAtGateway(paymentMethod) ? `Venta por ${paymentMethod}` : (SALE_TITLES[method] ?? "");
}

export function getCustomerName({ customerName, customerSnapshot }: Fields): string {
  return firstText(customerName, toFields(customerSnapshot).name);
}

/** What people call a sale by. */
export function getSaleWalletReference({ orderNumber, invoiceNumber, invoiceCode, id }: Fields): string {
  return firstText(orderNumber, invoiceNumber, invoiceCode, id) || "Venta";
}

/** The store brings it itself, and what the buyer pays for that is its own. */
export function isOwnDeliveryRecord(record: Fields | null | undefined): boolean {
  if (!record || !getShippingProviderCost(record)) return false;
  const { envios99, quoteSnapshot, guideId, guideNumber, carrierName } = toFields(record.shipping);
  const isByCarrier = Boolean(envios99 || quoteSnapshot || guideId || guideNumber || carrierName);
  return !isByCarrier && !isVoid(record) && !hasEnvios99GuideCreated(record);
}
