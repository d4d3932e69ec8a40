import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { toAmount } from "../../core/rules/recordAmounts";
import { firstText } from "../../core/rules/text";
import { namesOwnSale, toOwnId } from "../../core/rules/transactionLinks";
import {
  hasInventoryDispatchPolicy,
  isDispatchStockApplied,
  isDispatchStockPending,
} from "../../sales/records/inventoryDispatch";
import { getTillNote } from "../../sales/records/orderAgreement";
import { listLineRows, listPlanRows, type ProductsById } from "./movementLines";
import { describeVoid, findResponsible, type InventoryMovementRow, readMovementTime } from "./movementRow";

/**
 * The sales and orders that report the movement of their goods. Many orders have a sale too, and then the sale reports
 * them. The order only does so, at its own time, for goods that left with a dispatch, or that a buyer had reserved
 * before they were sold at the door.
 */
export interface SaleTellers {
  /** The ids of orders and store credits whose stock is reported by a sale. */
  soldIds: ReadonlySet<string>;
  /** The ids of sales that leave it to their order. */
  silentSaleIds: ReadonlySet<string>;
  /** The ids of all sales on the device, including voided ones. */
  saleIds: ReadonlySet<string>;
}

export function findSaleTellers(sales: readonly Fields[], orders: readonly Fields[]): SaleTellers {
  const ordersById = new Map(orders.map((order) => [firstText(order.id), order]));
  ordersById.delete("");
  const accountIds = new Set(orders.map(({ restaurantAccountId }) => firstText(restaurantAccountId)));
  accountIds.delete("");
  const soldIds = new Set<string>();
  const silentSaleIds = new Set<string>();
  for (const sale of sales) {
    const { id, orderId, deliveredFromOrderId, layawayId, restaurantAccountId } = sale;
    // A table's kitchen has used all that was ordered, whether its guests pay for a part of it or for nothing.
    const isOfTable = accountIds.has(firstText(restaurantAccountId));
    if (isOfTable || leavesStockToOrder(sale, ordersById)) silentSaleIds.add(firstText(id));
    else for (const named of [orderId, deliveredFromOrderId, layawayId]) soldIds.add(firstText(named));
  }
  soldIds.delete("");
  return { soldIds, silentSaleIds, saleIds: new Set(sales.map(({ id }) => firstText(id))) };
}

/**
 * Returns whether the order reports the goods of a sale. The sale of finished custom work only counts its money, since
 * goods that wait for their parcel are still on the shelf.
 */
function leavesStockToOrder(
  { id, orderId, deliveredFromOrderId, sourceType }: Fields,
  ordersById: ReadonlyMap<string, Fields>,
): boolean {
  const find = (named: unknown) => {
    const order = ordersById.get(firstText(named));
    const isOwn = order && (!namesOwnSale(order) || toOwnId("sale", order.saleId) === toOwnId("sale", id));
    return isOwn ? order : undefined;
  };
  const delivered = find(deliveredFromOrderId);
  const finished = sourceType === "custom_order" ? find(orderId) : undefined;
  return (
    (delivered && isDispatchStockApplied(delivered)) || (finished && hasInventoryDispatchPolicy(finished)) || false
  );
}

/**
 * Returns whether a sale reports the goods of an order. If the sale was deleted, all goods came back, so the order
 * reports nothing either, unless some of them couldn't come back.
 */
function isToldBySale(order: Fields, { soldIds, silentSaleIds, saleIds }: SaleTellers): boolean {
  const sale = firstText(order.saleId);
  const isNamed = soldIds.has(firstText(order.id)) || soldIds.has(firstText(order.layawayId));
  if (isNamed && !namesOwnSale(order)) return true;
  return sale !== "" && !silentSaleIds.has(sale) && (saleIds.has(sale) || !hasKeptGoods(order));
}

/** Returns whether the order was voided after something had been made for its buyer, which can't go back on a shelf. */
const hasKeptGoods = (order: Fields) =>
  isVoid(order) && toFields(order.madeToOrderStockReturn).returnedToStock === false;

/** Lists the sales and orders whose lines have taken goods that didn't come back, each of them once. */
export function listStockTakers(sales: readonly Fields[], orders: readonly Fields[]): Fields[] {
  const tellers = findSaleTellers(sales, orders);
  const takers = [
    ...sales.filter(({ id }) => !tellers.silentSaleIds.has(firstText(id))),
    ...orders.filter((order) => hasTakenStock(order) && !isToldBySale(order, tellers)),
  ];
  return takers.filter((taker) => !isVoid(taker));
}

/** Lists the goods that left with an order, and those that came back when it was voided. */
export function collectOrderMovementRows(
  order: Fields,
  products: ProductsById,
  tellers: SaleTellers,
): InventoryMovementRow[] {
  const exits = isTakenWhenMade(order) ? [] : listDispatchRows(order, products);
  if (exits.length === 0) {
    // If it isn't noted what came back, everything did. In the end nothing has moved.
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

/** Lists the goods of an order that is paid at the door. They leave the stock with the parcel. */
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

/** Returns whether the order has taken goods out of the stock. Goods that a buyer has reserved count too. */
const hasTakenStock = (order: Fields) =>
  isDispatchStockApplied(order) || isTakenWhenMade(order) || (hasKeptGoods(order) && !isDispatchStockPending(order));

/**
 * Returns whether the goods left the stock when the order was made, because it is on credit or partly paid in advance.
 * Its parcel then takes nothing more.
 */
function isTakenWhenMade(order: Fields): boolean {
  const { madeToOrderDownPayment, downPayment, inventoryDispatch } = order;
  if (isDispatchStockPending(order) || toFields(inventoryDispatch).source === "dispatch") return false;
  return isOnCredit(order) || toFields(madeToOrderDownPayment).enabled === true || toAmount(downPayment) > 0;
}

const isOnCredit = ({ layawayId, sourceType }: Fields) => firstText(layawayId) !== "" || sourceType === "layaway";

export const readOrderTime = ({ operationalDate, date, createdAt, updatedAt }: Fields) =>
  readMovementTime(operationalDate, date, createdAt, updatedAt);

function listOrderedRows(order: Fields, products: ProductsById): InventoryMovementRow[] {
  return listLineRows(order, products, {
    id: `order:${getOrderKey(order)}`,
    type: "exit",
    source: isOnCredit(order) ? "Fiado" : "Pedido",
    reference: firstText(order.orderNumber, order.id, "Pedido"),
    responsible: findResponsible(order),
    time: readOrderTime(order),
    notes: getTillNote(order),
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
