import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import { isCashOnDeliveryMethod, isOrderPaid, isVoid } from "../../core/rules/orderState";
import { readAmount, toAmount } from "../../core/rules/recordAmounts";
import { getQuotedCharge, getShippingProviderCost } from "../../core/rules/saleFinance";
import { firstText, toLowerText } from "../../core/rules/text";
import { createTally } from "../../core/runtime/followedList";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { mapInSlices, type SlicedWork } from "../../core/runtime/slices";
import { getEnvios99GuideNumber, hasRealEnvios99Guide } from "../../sales/parcel/envios99Guide";
import type { FinanceSale } from "../records/financeRecord";
import { getSaleWalletReference, resolveSaleWalletId } from "./saleWallets";
import { readMovementDate, type WalletMovement } from "./walletMovements";

/** What 99Envios charged for the guide, or 0 when the order doesn't say. */
export function getEnvios99ShippingCharge(order: Fields): number {
  const shipping = toFields(order.shipping);
  const shipment = toFields(getEnvios99Shipment(order));
  const amounts = [
    ...[getQuotedCharge(shipment), shipment.amount, shipment.price, shipment.total],
    ...[shipping.amount, shipping.shippingAmount, shipping.shippingTotal],
  ];
  return readAmount(shipping.providerAmount) ?? (amounts.map(toAmount).find((amount) => amount > 0) || 0);
}

/**
 * The payment for a guide from one of the store's accounts. Null when the carrier deducts its price from what the buyer
 * pays at the door.
 */
function buildEnvios99WalletDebit(record: FinanceSale): WalletMovement | null {
  const amount = getEnvios99ShippingCharge(record);
  const walletId = resolveSaleWalletId(record);
  const isOwed = !isCollectedByCarrier(record) && !isVoid(record) && hasRealEnvios99Guide(record);
  if (!walletId || !amount || !isOwed) return null;
  const { guideCreatedAt, createdAt, updatedAt } = toFields(getEnvios99Shipment(record));
  const reference = getSaleWalletReference(record);
  const key = `envios99-payment-wallet-debit:${reference}:${walletId}`;
  return {
    id: key,
    sourceKey: key,
    sourceType: "envios99_shipping",
    walletId,
    direction: "debit",
    amount,
    settledShipping: amount,
    date: readMovementDate(guideCreatedAt, createdAt, updatedAt, record.updatedAt, record.date),
    title: "Guía 99Envios",
    detail: `${reference} · Cobro real de la guía`,
    orderNumber: reference,
    record,
    persisted: false,
  };
}

function isCollectedByCarrier(record: Fields): boolean {
  const shipment = toFields(getEnvios99Shipment(record));
  const stated = firstText(shipment.AplicaContrapago, toFields(shipment.quoteRequest).AplicaContrapago);
  return ["true", "1"].includes(toLowerText(stated)) || isCashOnDeliveryMethod(record.paymentMethod);
}

/** The price of a guide that somebody bought at the carrier's own counter for a paid order, and entered by hand. */
export function getExternalGuidePrice(order: FinanceSale): number {
  const { manualExternalGuide } = toFields(getEnvios99Shipment(order));
  const isPaidByStore = manualExternalGuide && isOrderPaid(order) && !isCashOnDeliveryMethod(order.paymentMethod);
  return isPaidByStore ? getShippingProviderCost(order) : 0;
}

interface ShippedSales {
  byReference: Map<string, FinanceSale>;
  withShipment: Set<FinanceSale>;
}

/**
 * Lists the guides that the accounts have paid for. A sale and its order can both hold the same guide, which counts
 * once. The two are joined first, since the order may not say how it was paid.
 */
export function createGuideDebits() {
  const followSales = createTally({ begin: beginSales, count: countSale });
  return function* follow(
    sales: readonly FinanceSale[],
    shippingRecords: readonly FinanceSale[],
  ): SlicedWork<readonly WalletMovement[]> {
    const { byReference, withShipment } = yield* followSales(sales);
    const isShipped = yield* mapInSlices(shippingRecords, isShippedOrder);
    const shipped = [...withShipment, ...shippingRecords.filter((_, place) => isShipped[place])];
    const guides = yield* mapInSlices(shipped, (record) => readGuide(record, byReference.get(getReferenceKey(record))));
    const counted = new Set<string>();
    return guides.flatMap((guide) => {
      if (!guide || guide.names.some((name) => counted.has(name))) return [];
      for (const name of guide.names) counted.add(name);
      return [guide.debit];
    });
  };
}

const beginSales = (): ShippedSales => ({ byReference: new Map(), withShipment: new Set() });

function countSale({ byReference, withShipment }: ShippedSales, sale: FinanceSale, sign: 1 | -1): void {
  const key = getReferenceKey(sale);
  if (sign > 0) {
    byReference.set(key, sale);
    if (isShippedByEnvios99(sale)) withShipment.add(sale);
  } else {
    if (byReference.get(key) === sale) byReference.delete(key);
    withShipment.delete(sale);
  }
}

const isShippedByEnvios99 = (record: FinanceSale) => getEnvios99Shipment(record) !== undefined;
const isShippedOrder = rememberPerRecord(isShippedByEnvios99);

const getReferenceKey = (record: FinanceSale) => getSaleWalletReference(record).toLowerCase();

interface PaidGuide {
  debit: WalletMovement;
  /** All keys that identify the guide. Another record with one of them holds the same guide. */
  names: readonly string[];
}

const knownGuides = new WeakMap<FinanceSale, { sale: FinanceSale | undefined; guide: PaidGuide | null }>();

function readGuide(record: FinanceSale, sale: FinanceSale | undefined): PaidGuide | null {
  const known = knownGuides.get(record);
  if (known && known.sale === sale) return known.guide;
  const shippedSale = joinSaleAndOrder(record, sale);
  const debit = buildEnvios99WalletDebit(shippedSale);
  const names = [`reference:${getReferenceKey(record)}`, `guide:${getEnvios99GuideNumber(shippedSale)}`];
  const guide = debit && { debit, names };
  knownGuides.set(record, { sale, guide });
  return guide;
}

function joinSaleAndOrder(record: FinanceSale, sale: FinanceSale | undefined): FinanceSale {
  const ownWalletId = firstText(record.financeWalletId, record.paymentWalletId);
  return {
    ...sale,
    ...record,
    financeWalletId: ownWalletId || sale?.financeWalletId,
    paymentMethod: record.paymentMethod || record.paymentType || sale?.paymentMethod,
    shipping: { ...toFields(sale?.shipping), ...toFields(record.shipping) },
  };
}
