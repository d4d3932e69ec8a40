import { toFields } from "../../src/core/rules/cloudValues";
import { toAmount, withoutDust } from "../../src/core/rules/recordAmounts";
import { toText } from "../../src/core/rules/text";
import type { StockLine } from "../../src/goods/stock/lineMatching";
import type { KitchenLine } from "../../src/restaurant/kitchen/kitchenLines";
import { nameOrderPlace, type OperationNews } from "../../src/restaurant/operations/operationNews";
import { addCorrection, type OrderCorrection } from "../../src/restaurant/orders/corrections";
import type { RestaurantOrder } from "../../src/restaurant/orders/restaurantOrder";
import { MOST_OF_A_DISH } from "../../src/sales/records/restaurantOrder";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readNumber, readRecords, readText } from "../plainData";
import { returnStock, takeStock } from "../stock/orderStock";
import { closePaidOrders } from "./accounts/closePaidOrders";
import { describeAccount, openOrderAccount } from "./accounts/countAccount";
import { followEventOrder } from "./cateringEvents";
import { requireDish } from "./menuProfiles";
import { requireCapability, type StaffAtWork } from "./openRestaurant";
import { voidOrder } from "./orderStatus";
import {
  changeRestaurantOrder,
  describeStatus,
  findRestaurantOrder,
  openShelf,
  type StoredRestaurantOrder,
} from "./restaurantOrders";

/**
 * Changes the quantity of a dish that nobody has started, or removes it. A dish that ran out can be removed at any
 * time.
 */
export function correctLine(staff: StaffAtWork, request: PlainRecord): PlainRecord {
  const { stored, order } = findRestaurantOrder(staff, readText(request, "orderId"));
  const quantity = Number(request.quantity);
  const reason = toText(request.reason).trim().slice(0, 180);
  if (!Number.isInteger(quantity) || quantity < 0 || quantity > MOST_OF_A_DISH) {
    throw new ServiceError("INVALID_ARGUMENT", `Escribe una cantidad entre 0 y ${MOST_OF_A_DISH}.`);
  }
  if (!reason) throw new ServiceError("INVALID_ARGUMENT", "Escribe el motivo de la corrección.");
  const line = order.items.find(({ lineId }) => lineId === readText(request, "lineId"));
  const isRunOut = line?.kitchen.status === "missing" && quantity === 0;
  // The kitchen has decided it. So whoever charges can take it off the bill.
  if (line && !isRunOut) requireCapability(staff, "correct");
  if ((line?.quantity ?? 0) === quantity) {
    const account = describeAccount(openOrderAccount(staff, stored), request);
    return { lastCorrection: order.lastCorrection, ...account, idempotent: true };
  }
  if (!line) throw new ServiceError("NOT_FOUND", "Este artículo ya no está en el pedido.");
  if (!isRunOut) requireOpenLine(line);
  if (quantity > line.quantity) requireDish(staff, line.productId);
  if (!stored.restaurantOpen) throw new ServiceError("FAILED_PRECONDITION", "Este pedido ya no está abierto.");

  const correction: OrderCorrection = {
    lineId: line.lineId,
    productName: line.name,
    stationId: line.kitchen.stationId,
    previousQuantity: line.quantity,
    nextQuantity: quantity,
    reason,
    correctedAt: staff.draft.now,
  };
  const others = order.items.filter((other) => other !== line);
  // The others were waiting for it, ready to be taken away.
  const isComplete = isRunOut && others.every(({ kitchen }) => kitchen.status === "ready");
  const changes: PlainRecord = {
    ...addCorrection(order.corrections, correction),
    ...(isComplete && order.restaurantStatus === "preparing" && describeStatus("ready")),
    ...changeQuantity(staff, stored, line, quantity),
  };
  const isVoid = changes.restaurantStatus === "canceled";
  const news = findNews(order, correction, isVoid);
  changeRestaurantOrder(staff, stored.id, changes, { reason: "order-corrected", movesStock: true, news });
  if (isVoid) followEventOrder(staff, stored, { isVoid });
  return { ...changes, ...describeAccount(closePaidOrders(staff, openOrderAccount(staff, stored)), request) };
}

function findNews(order: RestaurantOrder, correction: OrderCorrection, isVoid: boolean): OperationNews {
  const { productName, previousQuantity, nextQuantity } = correction;
  const place = nameOrderPlace(order);
  if (isVoid) return { kind: "void", place };
  const now = nextQuantity === 0 ? "ya no va" : `${nextQuantity}, eran ${previousQuantity}`;
  return { kind: "change", place, detail: `${productName}: ${now}` };
}

function requireOpenLine({ name, kitchen }: KitchenLine): void {
  if (kitchen.status === "queued" || kitchen.status === "held") return;
  const message =
    kitchen.status === "missing"
      ? `${name} figura como faltante: retíralo del pedido o devuélvelo a la cola.`
      : `Cocina ya empezó a preparar ${name}. Pide que lo marquen como faltante para retirarlo.`;
  throw new ServiceError("FAILED_PRECONDITION", message);
}

function changeQuantity(
  staff: StaffAtWork,
  stored: StoredRestaurantOrder,
  { lineIndex, kitchen }: KitchenLine,
  quantity: number,
): PlainRecord {
  const items = readRecords(stored, "items");
  const current = items.find((item, position) => (item.lineIndex ?? position) === lineIndex) ?? {};
  const left = items.filter((item) => item !== current);
  if (quantity === 0 && left.length === 0) {
    // An order without lines has nothing left to be cooked, served or paid.
    return { ...describeStatus("canceled"), ...voidOrder(staff, stored, "Se retiraron todos sus artículos.") };
  }
  const shelf = openShelf(staff);
  const returned = returnStock(shelf, [current]);
  const taken = quantity > 0 ? takeStock(shelf, [{ ...current, quantity } as StockLine]) : { items: [], deltas: [] };
  const [corrected] = taken.items.map((item) => ({
    ...current,
    ...item,
    subtotal: withoutDust(item.price * quantity),
    kitchen: { ...toFields(current.kitchen), revision: kitchen.revision + 1, updatedAt: staff.draft.now },
  }));
  const changed = corrected ? items.map((item) => (item === current ? corrected : item)) : left;
  const difference = toAmount(corrected?.subtotal) - readNumber(current, "subtotal");
  const add = (name: string) => Math.max(0, withoutDust(readNumber(stored, name) + difference));
  return {
    items: changed,
    subtotal: add("subtotal"),
    total: add("total"),
    // The open balance is corrected only if it was known before.
    ...(typeof stored.balanceDue === "number" && { balanceDue: add("balanceDue") }),
    inventoryRecipes: [...readRecords(stored, "inventoryRecipes"), ...returned, ...taken.deltas],
  };
}
