import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { toAmount } from "../../core/rules/recordAmounts";
import { firstText } from "../../core/rules/text";
import {
  hasInventoryDispatchPolicy,
  isDispatchStockApplied,
  isDispatchStockPending,
} from "../../sales/records/inventoryDispatch";
import { listLineRows, listPlanRows, type ProductsById } from "./movementLines";
import { describeVoid, findResponsible, type InventoryMovementRow, readMovementTime } from "./movementRow";

/**
 * Many orders have a sale, and both could tell of the same goods. The sale does, except for what left with a dispatch or was
 * reserved by a buyer before somebody sold it at the door: that is told by the order, at its own time.
 */
export interface SaleTellers {
  /** Orders, and store credit, whose stock is told by a sale. */
  soldIds: ReadonlySet<string>;
  /** Sales that leave it to their order. */
  silentSaleIds: ReadonlySet<string>;
  /** All that the device has, also those that were voided. */
  saleIds: ReadonlySet<string>;
}

export function findSaleTellers(sales: readonly Fields[], orders: readonly Fields[]): SaleTellers {
  const ordersById = new Map(orders.map((order) => [firstText(order.id), order]));
  ordersById.delete("");
  const soldIds = new Set<string>();
  const silentSaleIds = new Set<string>();
  for (const sale of sales) {
    const { id, orderId, deliveredFromOrderId, layawayId } = sale;
    if (leavesStockToOrder(sale, ordersById)) silentSaleIds.add(firstText(id));
    else for (const named of [orderId, deliveredFromOrderId, layawayId]) soldIds.add(firstText(named));
  }
  soldIds.delete("");
  return { soldIds, silentSaleIds, saleIds: new Set(sales.map(({ id }) => firstText(id))) };
}

/** The sale of finished work only counts its money: what waits for its parcel is still on the shelf. */
function leavesStockToOrder(
  { orderId, deliveredFromOrderId, sourceType }: Fields,
  ordersById: ReadonlyMap<string, Fields>,
): boolean {
  const delivered = ordersById.get(firstText(deliveredFromOrderId));
  const finished = sourceType === "custom_order" ? ordersById.get(firstText(orderId)) : undefined;
  return (
    (delivered && isDispatchStockApplied(delivered)) || (finished && hasInventoryDispatchPolicy(finished)) || false
  );
}

/** Of a sale that was deleted all came back: of its order nothing is told either, unless some of it stayed gone. */
function isToldBySale(order: Fields, { soldIds, silentSaleIds, saleIds }: SaleTellers): boolean {
  const sale = firstText(order.saleId);
  if (soldIds.has(firstText(order.id)) || soldIds.has(firstText(order.layawayId))) return true;
  return sale !== "" && !silentSaleIds.has(sale) && (saleIds.has(sale) || !hasKeptGoods(order));
}

/** Voided after something was made for its buyer, which goes back on no shelf. */
const hasKeptGoods = (order: Fields) =>
  isVoid(order) && toFields(order.madeToOrderStockReturn).returnedToStock === false;

/** What left with an order, and came back when it was voided. */
export function collectOrderMovementRows(
  order: Fields,
  products: ProductsById,
  tellers: SaleTellers,
): InventoryMovementRow[] {
  const exits = isTakenWhenMade(order) ? [] : listDispatchRows(order, products);
  if (exits.length === 0) {
    // Without a note of what came back, all did, and nothing has moved in the end.
    const isUndone = isVoid(order) && order.inventoryRollbackPlan === undefined;
    if (!hasTakenStock(order) || isToldBySale(order, tellers) || isUndone) return [];
    exits.push(...listOrderedRows(order, products));
  }
  return isVoid(order) ? [...exits, ...listReturnedRows(order, products)] : exits;
}

const getOrderKey = ({ id, orderNumber }: Fields) => firstText(id, orderNumber);

function readDispatchTime({ inventoryDispatch, shippedAt, dispatchedAt, updatedAt }: Fields): number | undefined {
  return readMovementTime(toFields(inventoryDispatch).appliedAt, shippedAt, dispatchedAt, updatedAt);
}

/** Paid at the door: its stock leaves with the parcel. */
function listDispatchRows(order: Fields, products: ProductsById): InventoryMovementRow[] {
  if (!isDispatchStockApplied(order)) return [];
  const { appliedByProfileName, inventoryPlan, source } = toFields(order.inventoryDispatch);
  const { sellerName, profileNameSnapshot, profileName } = order;
  const event = {
    ...({ type: "exit", source: "Despacho contra entrega", time: readDispatchTime(order) } as const),
    reference: firstText(order.orderNumber, order.id, "Pedido contra entrega"),
    responsible: firstText(appliedByProfileName, sellerName, profileNameSnapshot, profileName),
  };
  const planned = listPlanRows(inventoryPlan, order, products, {
    ...event,
    id: `order-dispatch-plan:${getOrderKey(order)}`,
    notes: "Mercancia enviada y pendiente de confirmar entrega.",
  });
  if (planned.length > 0 || source !== "legacy_order_creation") return planned;
  const notes = "Pedido anterior al control de stock por despacho.";
  return listLineRows(order, products, { ...event, id: `order-dispatch-legacy:${getOrderKey(order)}`, notes });
}

/** Also what a buyer has reserved. */
const hasTakenStock = (order: Fields) =>
  isDispatchStockApplied(order) || isTakenWhenMade(order) || (hasKeptGoods(order) && !isDispatchStockPending(order));

/** On credit, or with a part paid in advance: its parcel takes nothing more. */
function isTakenWhenMade(order: Fields): boolean {
  const { madeToOrderDownPayment, downPayment, inventoryDispatch } = order;
  if (isDispatchStockPending(order) || toFields(inventoryDispatch).source === "dispatch") return false;
  return isOnCredit(order) || toFields(madeToOrderDownPayment).enabled === true || toAmount(downPayment) > 0;
}

const isOnCredit = ({ layawayId, sourceType }: Fields) => firstText(layawayId) !== "" || sourceType === "layaway";

const readOrderTime = ({ operationalDate, date, createdAt, updatedAt }: Fields) =>
  readMovementTime(operationalDate, date, createdAt, updatedAt);

function listOrderedRows(order: Fields, products: ProductsById): InventoryMovementRow[] {
  return listLineRows(order, products, {
    id: `order:${getOrderKey(order)}`,
    type: "exit",
    source: isOnCredit(order) ? "Fiado" : "Pedido",
    reference: firstText(order.orderNumber, order.id, "Pedido"),
    responsible: findResponsible(order),
    time: readOrderTime(order),
    notes: firstText(order.orderNote, order.note, order.notes),
  });
}

function listReturnedRows(order: Fields, products: ProductsById): InventoryMovementRow[] {
  const time = isDispatchStockApplied(order) ? readDispatchTime(order) : readOrderTime(order);
  return listPlanRows(order.inventoryRollbackPlan, order, products, {
    id: `order-cancellation-plan:${getOrderKey(order)}`,
    type: "entry",
    source: "Anulacion de pedido",
    reference: firstText(order.orderNumber, order.id, "Pedido"),
    ...describeVoid(order, time),
  });
}
