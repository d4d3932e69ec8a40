import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isCashOnDeliveryMethod } from "../../core/rules/orderState";
import { readAmount, toAmount } from "../../core/rules/recordAmounts";
import { getQuotedCharge } from "../../core/rules/saleFinance";
import { firstText, toLowerText } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { isOrderCancelled } from "../../pos/records/orderStatus";
import { getEnvios99GuideNumber, hasRealEnvios99Guide } from "../../shipping/guides/envios99Guide";
import { getEnvios99Shipment } from "../../shipping/guides/envios99Shipment";
import type { FinanceSale } from "../records/financeRecord";
import { getSaleWalletReference, resolveSaleWalletId } from "./saleWallets";
import { readMovementDate, type WalletMovement } from "./walletMovements";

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

/** The guide was bought with the money of an account, unless the carrier takes its price from the buyer at the door. */
export function buildEnvios99WalletDebit(record: FinanceSale): WalletMovement | null {
  const amount = getEnvios99ShippingCharge(record);
  const walletId = resolveSaleWalletId(record);
  const isOwed = !isCollectedByCarrier(record) && !isOrderCancelled(record) && hasRealEnvios99Guide(record);
  if (!walletId || !amount || !isOwed) return null;
  const { guideCreatedAt, createdAt, updatedAt } = toFields(getEnvios99Shipment(record));
  const reference = getSaleWalletReference(record);
  const key = `envios99-payment-wallet-debit:${reference}:${walletId}`;
  return {
    ...{ id: key, sourceKey: key, sourceType: "envios99_shipping", walletId, direction: "debit", amount },
    date: readMovementDate(guideCreatedAt, createdAt, updatedAt, record.updatedAt, record.date),
    title: "Guía 99Envios",
    detail: `${reference} · Cobro real de la guía`,
    ...{ orderNumber: reference, record, persisted: false },
  };
}

function isCollectedByCarrier(record: Fields): boolean {
  const shipment = toFields(getEnvios99Shipment(record));
  const stated = firstText(shipment.AplicaContrapago, toFields(shipment.quoteRequest).AplicaContrapago);
  return ["true", "1"].includes(toLowerText(stated)) || isCashOnDeliveryMethod(record.paymentMethod);
}

/** The guides that the accounts have paid for. A sale and its order tell of the same one: it counts once. */
export function listEnvios99WalletDebits(
  sales: readonly FinanceSale[],
  shippingRecords: readonly FinanceSale[],
): WalletMovement[] {
  const shipped = [...sales, ...shippingRecords].filter(isShippedByEnvios99);
  const references = new Set(shipped.map(getReferenceKey));
  const soldByReference = new Map(
    shipped.length
      ? sales.map((sale) => [getReferenceKey(sale), sale] as const).filter(([key]) => references.has(key))
      : [],
  );
  const counted = new Set<string>();
  return shipped.flatMap((record) => {
    const debit = readDebit(record, soldByReference.get(getReferenceKey(record)));
    if (!debit) return [];
    const names = [`reference:${getReferenceKey(record)}`, `guide:${getEnvios99GuideNumber(toFields(debit.record))}`];
    if (names.some((name) => counted.has(name))) return [];
    for (const name of names) counted.add(name);
    return [debit];
  });
}

const isShippedByEnvios99 = rememberPerRecord((record: FinanceSale) => getEnvios99Shipment(record) !== undefined);

const getReferenceKey = rememberPerRecord((record: FinanceSale) => getSaleWalletReference(record).toLowerCase());

const knownDebits = new WeakMap<FinanceSale, { sale: FinanceSale | undefined; debit: WalletMovement | null }>();

/** An order may not say how it was paid, but its sale does. */
function readDebit(record: FinanceSale, sale: FinanceSale | undefined): WalletMovement | null {
  const known = knownDebits.get(record);
  if (known && known.sale === sale) return known.debit;
  const financeWalletId = firstText(record.financeWalletId, record.paymentWalletId);
  const debit = buildEnvios99WalletDebit({
    ...sale,
    ...record,
    ...(financeWalletId ? { financeWalletId } : {}),
    paymentMethod: record.paymentMethod || record.paymentType || sale?.paymentMethod,
    shipping: { ...toFields(sale?.shipping), ...toFields(record.shipping) },
  });
  knownDebits.set(record, { sale, debit });
  return debit;
}
