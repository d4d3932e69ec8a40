import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import { isCashOnDeliveryMethod, isOrderDelivered, isVoid } from "../../core/rules/orderState";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText } from "../../core/rules/text";
import {
  findPartners,
  isOfAnother,
  type OrderSourceType,
  readTransactionLinks,
} from "../../core/rules/transactionLinks";
import { isLayawayPaid } from "../../customers/credit/creditStatus";
import type { StockLine } from "../../goods/stock/lineMatching";
import { listServedLines } from "../../goods/stock/servedUnits";
import { getCustomOrderPaidAmount } from "../customOrders/customOrderState";
import { isForCarrier } from "../parcel/carrierNames";
import { hasEnvios99GuideCreated, isEnvios99GuideJobPending } from "../parcel/envios99Guide";
import { isDispatchStockSettled } from "../records/inventoryDispatch";
import type { OrderListEntry } from "../records/orderListEntry";
import { isSaleOfOrder } from "../records/saleOrderLinks";
import {
  buildCanceledCustomOrder,
  listItems,
  type MadeToOrderSummary,
  staysGone,
  summarizeMadeToOrderItems,
} from "./madeToOrderGoods";

/*
 * What goes along when something sold is voided. People do it for one of two reasons:
 *
 *                  | A sale was a mistake. It is voided at    | A deal is called off. It is cancelled in the
 *                  | the till, or an administrator deletes it | list of orders, sales and store credit
 *   ---------------+------------------------------------------+---------------------------------------------
 *   its order      | ends, unless a person has to look        | is void
 *   store credit   | that it paid off is owed again           | is void
 *   its stock      | comes back as the sale took it           | comes back, except supplies that are used up
 *   its money      | is in the sale alone, and goes with it   | goes, with all payments: see `linkedMoney`
 */

/** What belongs to a sale, as it is by now. */
export interface SalePartners {
  /** The order that the sale came from, or that was made with it. */
  order?: StoreRow;
  /** The store credit that it paid off. */
  layaway?: StoreRow;
}

export interface SaleUndo {
  itemsToRestore: StockLine[];
  endedOrder?: StoreRow;
  reopenedLayaway?: StoreRow;
}

/** What changes with a sale that was a mistake. */
export function planSaleUndo(sale: StoreRow, { order, layaway }: SalePartners): SaleUndo {
  const endedOrder = order && isOverWithSale(sale, order) ? order : undefined;
  // Its stock came back when it was voided, and its store credit may be paid since.
  if (isVoid(sale)) return { itemsToRestore: [], endedOrder };
  const reopenedLayaway = layaway && !isVoid(layaway) && !isSettled(layaway) ? layaway : undefined;
  return { itemsToRestore: listItems(sale), endedOrder, reopenedLayaway };
}

/**
 * Whether nothing is owed of a credit, also if it were open again. It stays paid then: whoever sells can write a sale that
 * names a stranger's credit.
 */
const isSettled = (layaway: StoreRow) => isLayawayPaid({ ...layaway, status: "active" });

const isOverWithSale = (sale: StoreRow, order: StoreRow) => isOpenWithoutCredit(sale, order) && !needsPerson(order);

/**
 * Whether a person has to call off the order of a sale that was a mistake: it has a parcel to stop, money to give back, or
 * money that its carrier may have collected and still owes.
 */
export const isLeftToPerson = (sale: StoreRow, order: StoreRow) =>
  isOpenWithoutCredit(sale, order) && needsPerson(order);

/** Until that order is void too, the finances go on counting what was paid for it. */
export const ORDER_LEFT_OPEN =
  "Su pedido sigue abierto, con guía, abonos o pago contra entrega: anúlalo también en Pedidos.";

/** An order on store credit goes on without the sale. */
const isOpenWithoutCredit = (sale: StoreRow, order: StoreRow) =>
  !isVoid(order) && firstText(sale.layawayId, order.layawayId) === "";

function needsPerson(order: StoreRow): boolean {
  const shipment = getEnvios99Shipment(order);
  const isGuideAsked = isEnvios99GuideJobPending(toFields(shipment));
  // A carrier keeps what it has collected until it pays the store. The store's own courier doesn't.
  const isWithCarrier = shipment !== undefined || isForCarrier(order.shipping);
  const isOwed = isWithCarrier && isCashOnDeliveryMethod(order.paymentMethod) && isOrderDelivered(order);
  return getCustomOrderPaidAmount(order) > 0 || hasEnvios99GuideCreated(order) || isGuideAsked || isOwed;
}

/** The order says who voided its sale, when and why, and what came back. */
export function describeOrderEnd(order: StoreRow, saleVoid: object): Fields {
  const customOrder = buildCanceledCustomOrder(order, firstText(toFields(saleVoid).updatedAt));
  return { ...saleVoid, ...(customOrder && { customOrder }) };
}

export function describeReopenedLayaway(saleId: string, now: string) {
  return { status: "active", reopenedBySaleCancelId: saleId, reopenedAt: now, updatedAt: now };
}

export interface CancellationPlan {
  itemsToRestore: StockLine[];
  /** The sale that the row stands for or belongs to, voided or not. */
  relatedSale: StoreRow | null;
  relatedLayaway: StoreRow | null;
  /** The sale, if it becomes void only now. */
  voidedSale: StoreRow | null;
  voidedLayaway: StoreRow | null;
  /**
   * The sale or the store credit was voided before the order, and the stock came back with it, or the credit never took
   * any. Nothing returns a second time.
   */
  isStockReturned: boolean;
  madeToOrderSummary: MadeToOrderSummary;
}

/**
 * What changes with a deal that is called off. The records are those that the page has, voided or not. Only a person knows
 * whether the supplies for its work are still there.
 */
export function buildCancellationPlan(
  entry: OrderListEntry,
  { sales, layaways }: Record<"sales" | "layaways", readonly StoreRow[]>,
  areSuppliesUnused = false,
): CancellationPlan {
  const relatedSale = findRelatedSale(entry, sales);
  const relatedLayaway = findRelatedLayaway(entry, layaways);
  const voidedSale = relatedSale && !isVoid(relatedSale) ? relatedSale : null;
  const voidedLayaway = relatedLayaway && !isVoid(relatedLayaway) ? relatedLayaway : null;
  const isPartnerVoid = relatedSale !== voidedSale || relatedLayaway !== voidedLayaway;
  const isStockReturned = isPartnerVoid || relatedLayaway?.stockAdjusted === false;
  const isStockTaken = !isStockReturned && isDispatchStockSettled(entry);
  // The dishes of a combo are eaten, and its drinks go back.
  const listReturned = (item: Fields & StockLine) =>
    staysGone(item, entry, areSuppliesUnused) ? listServedLines(item) : [item];
  return {
    itemsToRestore: isStockTaken ? listItems(entry).flatMap(listReturned) : [],
    relatedSale,
    relatedLayaway,
    voidedSale,
    voidedLayaway,
    isStockReturned,
    madeToOrderSummary: summarizeMadeToOrderItems(entry, areSuppliesUnused),
  };
}

type RelatingRecord = StoreRow & Pick<OrderListEntry, "sourceType">;

/** The sale that the record belongs to, if the sale doesn't say that it is another's. */
export function findRelatedSale(entry: RelatingRecord, sales: readonly StoreRow[]): StoreRow | null {
  const sale = findRelated(entry, "sale", sales);
  return sale && (entry.sourceType !== "order" || isSaleOfOrder(sale, entry)) ? sale : null;
}

export function findRelatedLayaway(entry: OrderListEntry, layaways: readonly StoreRow[]): StoreRow | null {
  return findRelated(entry, "layaway", layaways);
}

function findRelated(entry: RelatingRecord, sourceType: OrderSourceType, records: readonly StoreRow[]) {
  const links = readTransactionLinks({ sourceType: entry.sourceType, record: entry });
  const [related] = findPartners(links, sourceType, records);
  return related && !isOfAnother(readTransactionLinks({ sourceType, record: related }), links) ? related : null;
}
