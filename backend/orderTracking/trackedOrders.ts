import type { TrackedOrder } from "../../src/catalog/storefront/tracking/trackedOrder";
import { toCompactKey, toFields } from "../../src/core/rules/cloudValues";
import { isVoid } from "../../src/core/rules/orderState";
import { asArray, firstText, toText } from "../../src/core/rules/text";
import { isWeightPricedProduct } from "../../src/goods/stock/productWeightPricing";
import { isPublicFormRecord } from "../../src/sales/inbox/catalogInbox";
import { getEnvios99GuideNumber } from "../../src/sales/parcel/envios99Guide";
import { getOrderCarrierName } from "../../src/sales/records/orderLabels";
import { BUYER_ORDER_COLLECTION } from "../catalogCheckout/catalogOrders";
import { type CheckoutSession, readSession } from "../catalogCheckout/checkoutSessions";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { readNumber, readText } from "../plainData";
import { countInMoneyOf } from "../storeMoney";
import type { StorePlace } from "../storePlace";
import { describeProgress, isForDelivery } from "./orderProgress";
import { getPaidAmount, type OrderRecords, wasPaid } from "./orderRecords";
import { toIsoTime } from "./orderSteps";
import { getBuyersNumber, getSearchKeys, listSearches, readQuery, type SearchKeys } from "./searchKeys";

/**
 * What somebody has shown to find an order, which decides how much they may read of it. Many people know a phone number
 * or a document, and carriers tell whoever has a parcel's number where it goes.
 */
type Proof = "secret" | "orderNumber" | "buyer";

type OrderReader = Pick<FunctionCall, "rootDocuments" | "accountDocuments">;

/** Returns the order of a payment that its buyer has proved to be theirs. Undefined once the order no longer exists. */
export function findPaidOrder(call: OrderReader, session: CheckoutSession): TrackedOrder | undefined {
  const { orderId, ownerUid } = session;
  const buyerOrder = call.rootDocuments.get(BUYER_ORDER_COLLECTION, orderId);
  const records = { session, buyerOrder, ...findStoreRecords(call, { ownerUid, orderId, buyerOrder }) };
  return buyerOrder || records.storeOrder ? describeOrder(orderId, records, "secret") : undefined;
}

/** Finds all records about an order that a buyer has sent. */
export function findOrderRecords(call: OrderReader, orderId: string): OrderRecords {
  const buyerOrder = call.rootDocuments.get(BUYER_ORDER_COLLECTION, orderId);
  if (!buyerOrder) return {};
  const session = readSession(call.rootDocuments, toText(toFields(buyerOrder.catalogPayment).sessionId));
  const ownerUid = readText(buyerOrder, "ownerUid");
  countInMoneyOf(call.accountDocuments(ownerUid).get("stores", readText(buyerOrder, "storeId")));
  return { session, buyerOrder, ...findStoreRecords(call, { ownerUid, orderId, buyerOrder }) };
}

/** Returns true once the buyer has the goods, or will never get them. */
export function isOrderOver(call: OrderReader, buyerOrder: PlainRecord): boolean {
  const [ownerUid, orderId] = [readText(buyerOrder, "ownerUid"), readText(buyerOrder, "id")];
  return describeProgress({ buyerOrder, ...findStoreRecords(call, { ownerUid, orderId, buyerOrder }) }).terminal;
}

const MOST_FOUND = 20;

/**
 * Finds the newest orders of a catalog whose number, document or phone number is exactly the query. Whoever knows one
 * of these may learn how far the order is, but nothing about the buyer: neither where they live nor the payment's id,
 * with which the order can be canceled.
 */
export function searchOrders(call: FunctionCall, place: StorePlace, query: string): TrackedOrder[] {
  const { ownerUid, storeId } = place;
  const wanted = readQuery(query);
  const found = listSearches(wanted).flatMap((search) =>
    call.rootDocuments.find(BUYER_ORDER_COLLECTION, { ownerUid, storeId, ...search }),
  );
  return [...new Map(found)]
    .filter(([, order]) => !isPublicFormRecord(order) && (hasNumber(order, wanted) || isFromBuyer(order, wanted)))
    .sort(([, one], [, other]) => toText(other.createdAt).localeCompare(toText(one.createdAt)))
    .slice(0, MOST_FOUND)
    .map(([orderId, buyerOrder]) => {
      const session = readSession(call.rootDocuments, toText(toFields(buyerOrder.catalogPayment).sessionId));
      const records = { session, buyerOrder, ...findStoreRecords(call, { ownerUid, orderId, buyerOrder }) };
      return describeOrder(orderId, records, hasNumber(buyerOrder, wanted) ? "orderNumber" : "buyer");
    });
}

/** Returns true for the buyer's own number, and for the one on the receipt, which a till writes into the order. */
const hasNumber = (order: PlainRecord, { number }: SearchKeys) =>
  [getSearchKeys(order).number, toCompactKey(order.orderNumber)].includes(number);

function isFromBuyer(order: PlainRecord, wanted: SearchKeys): boolean {
  const { document, phone } = getSearchKeys(order);
  return document === wanted.document || (phone !== "" && phone === wanted.phone);
}

interface SentOrder {
  ownerUid: string;
  orderId: string;
  buyerOrder: PlainRecord | undefined;
}

/**
 * Finds the store's record of an order. It was made together with the buyer's order, or by the till that sold it. A
 * sale over the counter has no such record, but the buyer's order ends when that sale is voided.
 */
function findStoreRecords(
  call: OrderReader,
  { ownerUid, orderId, buyerOrder = {} }: SentOrder,
): Pick<OrderRecords, "storeOrder" | "sale"> {
  const account = call.accountDocuments(ownerUid);
  const find = (collection: string, id: string) => {
    const record = account.get(collection, id);
    // Devices write these ids, and know those of other stores, too.
    const isElsewhere = buyerOrder.storeId && record?.storeId && record.storeId !== buyerOrder.storeId;
    return isElsewhere ? undefined : record;
  };
  const order = find("orders", readText(buyerOrder, "quorviOrderId") || orderId);
  const sale = order ? undefined : find("sales", readText(buyerOrder, "quorviSaleId") || "-");
  const storeOrder = sale && isVoid(sale) ? { ...buyerOrder, status: sale.status, canceledAt: sale.canceledAt } : order;
  return { storeOrder, sale };
}

function describeOrder(id: string, records: OrderRecords, proof: Proof): TrackedOrder {
  const { session, buyerOrder, storeOrder } = records;
  const order = storeOrder ?? buyerOrder ?? {};
  // A till may have changed what the buyer had chosen.
  const charged = records.sale ?? order;
  const isShipping = isForDelivery(records);
  const isOwn = proof === "secret";
  const orderNumber = getBuyersNumber(buyerOrder ?? order);
  const progress = describeProgress(records);
  const paymentState = progress.terminal ? "" : findOpenPayment(records);
  return {
    id,
    sessionId: isOwn ? (session?.id ?? "") : "",
    orderNumber: proof === "buyer" ? hideEnd(orderNumber) : orderNumber,
    createdAt: toIsoTime(session?.createdAt ?? order.createdAt),
    ...progress,
    paymentState,
    canRefreshPaymentStatus: paymentState === "pending_gateway",
    deliveryMode: isShipping ? "shipping" : "pickup",
    address: isShipping && isOwn && hasGivenAddress(records) ? describeAddress(order) : "",
    addressProtected: isShipping && !isOwn,
    guideNumber: isShipping && proof !== "buyer" ? getEnvios99GuideNumber(order).trim() : "",
    carrierName: isShipping ? getOrderCarrierName(order) : "",
    items: asArray(charged.items).map((line) => describeLine(toFields(line))),
    total: readNumber(charged, "total"),
    paidAmount: progress.statusId === "canceled" ? getPaidAmount(records) : 0,
  };
}

/**
 * Returns the status of the payment while it is open. A transfer isn't open any more if the restaurant itself has taken
 * the money.
 */
function findOpenPayment(records: OrderRecords): TrackedOrder["paymentState"] {
  const status = records.session?.status;
  const isOpen = status === "pending_gateway" || (status === "awaiting_transfer" && !wasPaid(records));
  return isOpen ? status : "";
}

/** Hides the end of an order's number. Its buyer recognises the rest, and nobody else can search for it. */
const hideEnd = (orderNumber: string) => orderNumber.replace(/.{1,4}$/, "••••");

/**
 * Returns true if the buyer has typed an address. Somebody who orders with another person's phone number is taken for
 * that customer, and must not read where the store sends that customer's parcels.
 */
const hasGivenAddress = ({ buyerOrder, storeOrder }: OrderRecords) =>
  readText(toFields((buyerOrder ?? storeOrder)?.customerSnapshot), "address") !== "";

function describeAddress(order: PlainRecord): string {
  const { address, neighborhood, city, department } = toFields(order.customerSnapshot);
  return [address, neighborhood, city, department]
    .map((part) => toText(part).trim())
    .filter(Boolean)
    .join(", ");
}

function describeLine(line: PlainRecord): TrackedOrder["items"][number] {
  const isWeighed = isWeightPricedProduct(line);
  return {
    productId: firstText(line.productId, line.id),
    name: toText(line.name),
    variantName: toText(line.variantName),
    addonNames: asArray(line.addonsSelected).map((addon) => toText(toFields(addon).name)),
    quantity: readNumber(line, isWeighed ? "weightQuantity" : "quantity"),
    unit: toText(isWeighed ? line.weightPricingUnit : line.orderedUnit),
  };
}
