import type { Transaction } from "firebase/firestore";
import { ownerDoc } from "../../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../../core/backend/cloudTransaction";
import { isDeviceOnline } from "../../../core/native/deviceNetwork";
import { type Fields, sanitizeForCloudWrite, toFields } from "../../../core/rules/cloudValues";
import { isVoid } from "../../../core/rules/orderState";
import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText, toText } from "../../../core/rules/text";
import { isUnansweredError, UNANSWERED_SALE_MESSAGE } from "../../../pos/commit/saleErrorMessages";
import { followUnansweredChange } from "../../../pos/commit/unansweredChange";
import { hasEnvios99GuideCreated, isEnvios99GuideJobPending } from "../../../sales/parcel/envios99Guide";
import { getEnvios99Shipment } from "../../../sales/parcel/envios99Shipment";
import { findSaleForOrder } from "../../../sales/records/saleOrderLinks";
import { getEnvios99QuoteId } from "../../../shipping/guides/guideLists";
import { applyOrderShippingPatch, buildOrderShippingPatch } from "../../../shipping/guides/orderShippingPatch";
import { keepProviderCheck } from "../../../shipping/guides/providerCheck";
import { applyIncludedShippingToOrder } from "../../../shipping/quotes/includedShipping";
import { getShippingManagementBlockReason } from "../../../shipping/quotes/shippingManagement";
import type { ShippingDesk } from "../shippingDesk";
import { waitForOrderInCloud } from "../waitForOrderInCloud";

interface QuoteToSave {
  /** As the page knows it, without the shipping that is being added. */
  order: StoreRow;
  quoteSnapshot: Fields;
  savedAt: string;
  /** The buyer pays the shipping beyond the total that was agreed. */
  includeShippingCharge?: boolean;
  /** What is noted of it for the administrators: there with the quote, or not at all. */
  log?: StoreRow;
}

interface SavedRecords {
  order: StoreRow;
  sale?: StoreRow;
}

/** Puts the quote on the order in the cloud, and on its sale where that costs more now. Throws what a person can read. */
export async function saveQuoteOnOrder(desk: ShippingDesk, quote: QuoteToSave): Promise<StoreRow> {
  await waitForOrderInCloud(desk, quote.order.id);
  const { data, settings, actions } = desk.shell.getState();
  const { activeStoreId: storeId, shippingOwnerUid: ownerUid } = settings;
  const knownSaleId = findSaleForOrder(quote.order, data.allSales, storeId)?.id ?? "";
  const { firestore } = ownerDoc(ownerUid, "orders", quote.order.id);
  try {
    const saved = await awaitCloudWrite(() =>
      runCloudTransaction(firestore, (transaction) =>
        writeQuote(transaction, quote, { storeId, ownerUid, knownSaleId }),
      ),
    );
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

interface Place {
  storeId: string;
  ownerUid: string;
  /** The order may not name its sale. */
  knownSaleId: string;
}

async function writeQuote(transaction: Transaction, quote: QuoteToSave, place: Place): Promise<SavedRecords> {
  const { order, savedAt: now, includeShippingCharge = false, log } = quote;
  const orderDoc = ownerDoc(place.ownerUid, "orders", order.id);
  const stored = (await transaction.get(orderDoc)).data();
  if (!stored) throw new Error("El pedido ya no está disponible.");
  const current: StoreRow = { ...order, ...stored, id: order.id };
  refuseUnlessOpen(current, place.storeId);

  const isSavedBefore = includeShippingCharge && hasQuoteWithShipping(current, quote);
  if (includeShippingCharge && !isSavedBefore) refuseChangedTotal(current, order);
  // Only the answer to an earlier attempt was lost.
  if (isSavedBefore) return { order: current, sale: await readLinkedSale(transaction, current, place) };

  const snapshot = keepProviderCheck(quote.quoteSnapshot, current);
  const price = (priced: StoreRow) => buildOrderShippingPatch(snapshot, priced, { now, includeShippingCharge });
  // An order that was saved without a price for its shipping costs more too, though nobody asked for that here.
  const { total = current.total } = price(current);
  const sale = total === current.total ? undefined : await readLinkedSale(transaction, current, place);
  const write = (collection: string, record: StoreRow, priced: StoreRow) => {
    const patch = sanitizeForCloudWrite(price(priced));
    transaction.update(ownerDoc(place.ownerUid, collection, record.id), patch);
    return applyOrderShippingPatch(record, patch);
  };
  if (log) transaction.set(ownerDoc(place.ownerUid, "authorization_logs", log.id), log);
  return {
    order: write("orders", current, current),
    // The sale's own lines know what they cost the store.
    sale: sale && write("sales", sale, { ...current, items: sale.items }),
  };
}

function refuseUnlessOpen(current: StoreRow, storeId: string): void {
  if (current.storeId !== storeId || isVoid(current)) {
    throw new Error("El pedido no está disponible para esta tienda.");
  }
  if (hasEnvios99GuideCreated(current) || isEnvios99GuideJobPending(toFields(getEnvios99Shipment(current)))) {
    throw new Error("La guía ya existe o se está generando. No se puede reemplazar su cotización.");
  }
  // Another device may have handed it over.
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

async function readLinkedSale(
  transaction: Transaction,
  order: StoreRow,
  { storeId, ownerUid, knownSaleId }: Place,
): Promise<StoreRow | undefined> {
  const id = firstText(order.saleId, knownSaleId);
  if (!id) return undefined;
  const sale = (await transaction.get(ownerDoc(ownerUid, "sales", id))).data();
  if (!sale) throw new Error("No se encontró la venta vinculada; no se modificó el pedido.");
  const isOfOrder = !sale.orderId || toText(sale.orderId) === order.id;
  if (sale.storeId !== storeId || Number(sale.total) !== Number(order.total) || !isOfOrder) {
    throw new Error("La venta vinculada cambió. Actualiza el pedido antes de sumar el envío.");
  }
  return { ...sale, id };
}

/** The page may know newer things of the rest. */
function listChangedFields({ id, total, items, shipping, updatedAt }: StoreRow): StoreRow {
  return sanitizeForCloudWrite({ id, total, items, shipping, updatedAt });
}
