import type { Transaction } from "firebase/firestore";
import { ownerDoc } from "../../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { getBackendErrorReason } from "../../../core/backend/cloudErrors";
import { runCloudTransaction } from "../../../core/backend/cloudTransaction";
import { isDeviceOnline } from "../../../core/native/deviceNetwork";
import { type Fields, sanitizeForCloudWrite, toFields } from "../../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../../core/rules/envios99Shipment";
import { isVoid } from "../../../core/rules/orderState";
import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText } from "../../../core/rules/text";
import { isOwnDeliveryRecord } from "../../../finance/wallets/saleWallets";
import { isUnansweredError, UNANSWERED_SALE_MESSAGE } from "../../../pos/commit/inCloud/saleErrorMessages";
import { followUnansweredChange } from "../../../pos/commit/inCloud/unansweredChange";
import { hasEnvios99GuideCreated, isEnvios99GuideJobPending } from "../../../sales/parcel/envios99Guide";
import { findSaleForOrder, isSaleOfOrder } from "../../../sales/records/saleOrderLinks";
import { findRelatedSale } from "../../../sales/voiding/voidPlan";
import { getEnvios99QuoteId } from "../../../shipping/guides/guideLists";
import { applyOrderShippingPatch, buildOrderShippingPatch } from "../../../shipping/guides/orderShippingPatch";
import { keepProviderCheck } from "../../../shipping/guides/providerCheck";
import { applyIncludedShippingToOrder } from "../../../shipping/quotes/includedShipping";
import { getShippingManagementBlockReason } from "../../../shipping/quotes/shippingManagement";
import { openOrderInventoryTransaction } from "../../flow/orderInventory";
import type { ShippingDesk, ShippingShell } from "../shippingDesk";
import { waitForOrderInCloud } from "../waitForOrderInCloud";

interface QuoteToSave {
  /** The order as the page knows it, without the shipping that is being added. */
  order: StoreRow;
  quoteSnapshot: Fields;
  savedAt: string;
  /** The buyer pays the shipping beyond the total that was agreed. */
  includeShippingCharge?: boolean;
  /** An entry for the administrators, saved together with the quote or not at all. */
  log?: StoreRow;
}

interface SavedRecords {
  order: StoreRow;
  sale?: StoreRow;
}

/** Puts the quote on the order in the cloud, and what it changes on its sale. Throws what a person can read. */
export async function saveQuoteOnOrder(desk: ShippingDesk, quote: QuoteToSave): Promise<StoreRow> {
  await waitForOrderInCloud(desk, quote.order.id);
  const { actions } = desk.shell.getState();
  try {
    const saved = await awaitCloudWrite(() => writeUnchangedOrder(desk, quote));
    actions.onCloudRecordsWritten("orders", [listChangedFields(saved.order)]);
    if (saved.sale) actions.onCloudRecordsWritten("sales", [listChangedFields(saved.sale)]);
    if (quote.log) actions.onCloudRecordsWritten("authorization_logs", [quote.log]);
    return saved.order;
  } catch (error) {
    followUnansweredChange(actions, error, "shipping-quote-saved");
    throw explainFailure(error);
  }
}

/** Refusals say themselves what is wrong. What the cloud says of its own troubles is written for programmers. */
function explainFailure(error: unknown): unknown {
  if (isDeviceOnline() && isUnansweredError(error)) return new Error(UNANSWERED_SALE_MESSAGE, { cause: error });
  if (!toFields(error).code) return error;
  console.error("The quote could not be saved on its order:", error);
  return new Error("No se pudo guardar la cotizacion en el pedido.", { cause: error });
}

const MOST_ATTEMPTS = 5;

/**
 * Writes the order if it is unchanged. If another device changes it between the look and the write, it is looked at
 * again.
 */
async function writeUnchangedOrder(desk: ShippingDesk, quote: QuoteToSave): Promise<SavedRecords> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await writeQuote(desk, quote);
    } catch (error) {
      if (getBackendErrorReason(error) !== "record-changed" || attempt === MOST_ATTEMPTS) throw error;
    }
  }
}

async function writeQuote(desk: ShippingDesk, quote: QuoteToSave): Promise<SavedRecords> {
  const { order, savedAt, log } = quote;
  const shell = desk.shell.getState();
  const { activeStoreId: storeId, shippingOwnerUid: ownerUid } = shell.settings;
  const { firestore } = ownerDoc(ownerUid, "orders", order.id);
  const found = await runCloudTransaction(firestore, (transaction) => priceOrder(transaction, shell, quote));
  const [pricedOrder, pricedSale] = found;
  // An earlier attempt was saved, and only its answer was lost.
  if (!pricedOrder.patch) return { order: pricedOrder.record, sale: pricedSale?.record };

  const operation = { source: "order-quote", idempotencyKey: `order-quote:${storeId}:${order.id}:${savedAt}` };
  const transaction = openOrderInventoryTransaction(operation, shell);
  const write = ({ collection, record, stored, patch = {} }: PricedRecord) => {
    const { status, total, updatedAt } = stored;
    const precondition = { fieldEquals: { status, total, updatedAt } };
    transaction.update(ownerDoc(ownerUid, collection, record.id), patch, { precondition });
    return applyOrderShippingPatch(record, patch);
  };
  const saved = { order: write(pricedOrder), sale: pricedSale && write(pricedSale) };
  if (log) transaction.set(ownerDoc(ownerUid, "authorization_logs", log.id), log);
  await transaction.commit();
  return saved;
}

interface PricedRecord {
  collection: "orders" | "sales";
  record: StoreRow;
  /** The record as it was in the cloud. */
  stored: Fields;
  /** The change; missing if the cloud already has the quote. */
  patch?: Fields;
}

/** The changes in the order, and in its sale if that costs more now, or goes by a carrier. */
async function priceOrder(
  transaction: Transaction,
  shell: ShippingShell,
  quote: QuoteToSave,
): Promise<[order: PricedRecord, sale?: PricedRecord]> {
  const { order, savedAt: now, includeShippingCharge = false } = quote;
  const { activeStoreId: storeId, shippingOwnerUid: ownerUid } = shell.settings;
  const stored = (await transaction.get(ownerDoc(ownerUid, "orders", order.id))).data();
  if (!stored) throw new Error("El pedido ya no está disponible.");
  const current: StoreRow = { ...order, ...stored, id: order.id };
  refuseUnlessOpen(current, storeId);

  const known = { collection: "orders", record: current, stored } as const;
  const readSale = async (): Promise<PricedRecord | undefined> => {
    const sale = await readLinkedSale(transaction, shell, current);
    return sale && { collection: "sales", record: sale, stored: sale };
  };
  if (includeShippingCharge && hasQuoteWithShipping(current, quote)) return [known, await readSale()];
  if (includeShippingCharge) refuseChangedTotal(current, order);

  const snapshot = keepProviderCheck(quote.quoteSnapshot, current);
  const price = (priced: StoreRow) =>
    sanitizeForCloudWrite(buildOrderShippingPatch(snapshot, priced, { now, includeShippingCharge }));
  const patch = price(current);
  // An order that was saved without a price for its shipping costs more too, though nobody asked for that here.
  const { total = current.total } = patch;
  if (total === current.total) {
    const sale = await readSaleOfCarrier(transaction, shell, current, patch);
    return [{ ...known, patch }, sale];
  }
  const sale = await readSale();
  // The sale's own lines know what they cost the store.
  return [{ ...known, patch }, sale && { ...sale, patch: price({ ...current, items: sale.record.items }) }];
}

/**
 * The sale of a paid order, if its shipping was a typed price until now: without the carrier's name, that price would be owed to
 * the store's own courier.
 */
async function readSaleOfCarrier(
  transaction: Transaction,
  { data, settings }: ShippingShell,
  order: StoreRow,
  { updatedAt, ...patch }: Fields,
): Promise<PricedRecord | undefined> {
  const { activeStoreId: storeId, shippingOwnerUid: ownerUid } = settings;
  const id = getLinkedSaleId(order, data.allSales, storeId);
  const stored = id ? (await transaction.get(ownerDoc(ownerUid, "sales", id))).data() : undefined;
  if (stored?.storeId !== storeId || !isOwnDeliveryRecord(stored)) return undefined;
  if (!isSaleOfOrder({ ...stored, id }, order)) return undefined;
  const named = { "shipping.carrierName": firstText(patch["shipping.carrierName"], "99Envios"), updatedAt };
  return { collection: "sales", record: { ...stored, id }, stored, patch: named };
}

function refuseUnlessOpen(current: StoreRow, storeId: string): void {
  if (current.storeId !== storeId || isVoid(current)) {
    throw new Error("El pedido no está disponible para esta tienda.");
  }
  if (hasEnvios99GuideCreated(current) || isEnvios99GuideJobPending(toFields(getEnvios99Shipment(current)))) {
    throw new Error("La guía ya existe o se está generando. No se puede reemplazar su cotización.");
  }
  // Another device may have handed the order over.
  const blockReason = getShippingManagementBlockReason(current);
  if (blockReason) throw new Error(blockReason);
}

const readShippingAmount = ({ shipping }: Fields) => Number(toFields(shipping).amount) || 0;

const costsTheSame = (one: Fields, other: Fields) =>
  Number(one.total) === Number(other.total) && readShippingAmount(one) === readShippingAmount(other);

function hasQuoteWithShipping(current: StoreRow, { order, quoteSnapshot }: QuoteToSave): boolean {
  const quoteId = firstText(quoteSnapshot.quoteId, quoteSnapshot.providerQuoteId);
  return (
    getEnvios99QuoteId(current) === quoteId && costsTheSame(current, applyIncludedShippingToOrder(order, quoteSnapshot))
  );
}

function refuseChangedTotal(current: StoreRow, shown: StoreRow): void {
  if (costsTheSame(current, shown)) return;
  throw new Error("El valor del pedido cambió. Ábrelo de nuevo y vuelve a cotizar antes de sumar el envío.");
}

/** The order may not name its sale. */
const getLinkedSaleId = (order: StoreRow, sales: readonly StoreRow[], storeId: string) =>
  firstText(order.saleId, findSaleForOrder(order, sales, storeId)?.id);

async function readLinkedSale(
  transaction: Transaction,
  { data, settings }: ShippingShell,
  order: StoreRow,
): Promise<StoreRow | undefined> {
  const { activeStoreId: storeId, shippingOwnerUid: ownerUid } = settings;
  const id = getLinkedSaleId(order, data.allSales, storeId);
  if (!id) return undefined;
  const sale = (await transaction.get(ownerDoc(ownerUid, "sales", id))).data();
  if (!sale) throw new Error("No se encontró la venta vinculada; no se modificó el pedido.");
  const isOfOrder = findRelatedSale({ ...order, sourceType: "order" }, [{ ...sale, id }]) !== null;
  if (sale.storeId !== storeId || Number(sale.total) !== Number(order.total) || !isOfOrder) {
    throw new Error("La venta vinculada cambió. Actualiza el pedido antes de sumar el envío.");
  }
  return { ...sale, id };
}

/** The page may know newer things of the rest. */
function listChangedFields(record: StoreRow): StoreRow {
  const { id, total, items, shipping, madeToOrderDownPayment, pendingAccountingAmount, updatedAt } = record;
  const balance = { madeToOrderDownPayment, pendingAccountingAmount };
  return sanitizeForCloudWrite({ id, total, items, shipping, ...balance, updatedAt });
}
