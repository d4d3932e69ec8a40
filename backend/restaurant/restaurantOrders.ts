import { toFields } from "../../src/core/rules/cloudValues";
import { toAmount, withoutDust } from "../../src/core/rules/recordAmounts";
import { asArray, firstText, toText } from "../../src/core/rules/text";
import { cookByMenu, listServedIds } from "../../src/goods/menu/dishRecipe";
import { findGastronomyProfile } from "../../src/goods/menu/gastronomyProfile";
import { findProductById } from "../../src/goods/stock/findProduct";
import type { InventoryDelta } from "../../src/goods/stock/inventoryDeltas";
import { getLineProductRef, type StockLine } from "../../src/goods/stock/lineMatching";
import type { KitchenLine, KitchenState } from "../../src/restaurant/kitchen/kitchenLines";
import { findKitchenRoute } from "../../src/restaurant/kitchen/kitchenRoutes";
import { getKitchenReleaseTime } from "../../src/restaurant/kitchen/release";
import { nameOperationSignal, nameOrderPlace, type OperationNews } from "../../src/restaurant/operations/operationNews";
import {
  type RestaurantOrderSource,
  type RestaurantOrderStatus,
  wasEaten,
} from "../../src/restaurant/orders/orderContract";
import { type RestaurantOrder, readRestaurantOrder } from "../../src/restaurant/orders/restaurantOrder";
import { createDispatchedPolicy } from "../../src/sales/records/inventoryDispatch";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readNumber, readRecords, readText } from "../plainData";
import { PlainDocuments } from "../plainDocuments";
import { readKitchen } from "../stock/orderedGoods";
import { findStock, returnStock, takeStock } from "../stock/orderStock";
import { tellDevices } from "../storeChanges";
import type { StorePlace } from "../storePlace";
import { joinAccount } from "./accounts/joinAccount";
import { refreshAccount } from "./accounts/refreshAccount";
import { findDinerByPhone } from "./diners/storedDiners";
import { type Restaurant, readBusinessDay } from "./openRestaurant";
import { findTable } from "./tables";

/**
 * The collection that also has a restaurant's orders, which are marked with `restaurantMode`. Besides the fields of
 * `RestaurantOrder` they have these:
 *
 * | field                 | content                                                                               |
 * |-----------------------|---------------------------------------------------------------------------------------|
 * | `items`               | The lines as a sale has them, each with its `kitchen` state.                          |
 * | `status`              | The same as `restaurantStatus`, in the words of a shop's orders.                      |
 * | `restaurantOpen`      | True until the order is closed or canceled.                                           |
 * | `inventoryRecipes`    | What the order took from the stock. Empty once a canceled order has given it back.    |
 * | `catalogOrderId`      | The id of the buyer's order from which it was made.                                   |
 * | `dinerId`             | The registered diner who has the phone number on the order.                           |
 * | `restaurantAccountId` | The account that its guests pay, together with everything else that their table       |
 * |                       | orders.                                                                               |
 *
 * Only functions write them.
 */
export const ORDERS = "orders";

/** A line of an order, as a till or a buyer's cart has it, with the store's own price. */
export interface OrderedLine extends StockLine {
  price?: number;
  cost?: number;
  /** The name of the guest who gets the dish. `allergyNote` and `notes` say what the kitchen has to know for them. */
  guestName?: string;
  /** The seat at the table, where guests have no names. */
  seatLabel?: string;
  allergyNote?: string;
  notes?: string;
  /** True if everybody at the table eats from the dish and pays for it. */
  sharedItem?: boolean;
}

/** What is known of a new order besides its lines. All of it is stored with the order. */
export interface OrderDetails extends Partial<Omit<RestaurantOrder, "id" | "items" | "restaurantSource" | "total">> {
  restaurantSource: Exclude<RestaurantOrderSource, "unknown">;
  /**
   * The order's total. When left out, it is the sum of the lines. Otherwise somebody has agreed on it, and it includes
   * the delivery.
   */
  total?: number;
  catalogOrderId?: string;
  [field: string]: unknown;
}

export interface NewOrder {
  /** The order's id, if it was chosen before because the buyer's page follows it. */
  id?: string;
  lines: readonly OrderedLine[];
  details: OrderDetails;
  /** The goods, if they left the shelf before. The order holds them from now on. */
  taken?: { items: readonly PlainRecord[]; deltas: readonly InventoryDelta[] };
}

export type StoredRestaurantOrder = PlainRecord & { id: string };

/** Sends an order to the kitchen and takes its ingredients from the stock. Refuses if something is missing. */
export function addRestaurantOrder(restaurant: Restaurant, newOrder: NewOrder): StoredRestaurantOrder {
  const { draft, place, account } = restaurant;
  const { now } = draft;
  const { lines, details, id = draft.newId() } = newOrder;
  const { items, deltas } = newOrder.taken ?? takeStock(openShelf(restaurant), addRecipes(restaurant, lines));
  const subtotal = withoutDust(items.reduce((sum, item) => sum + getLineTotal(item), 0));
  const { total = subtotal } = details;
  const queuedAt = findQueueTime(details, now);
  const state = describeStatus(details.restaurantStatus ?? "received");
  const order = {
    id,
    storeId: place.storeId,
    restaurantMode: true,
    date: now,
    createdAt: now,
    source: "restaurant",
    orderNumber: details.orderNumber || drawOrderNumber(restaurant),
    customerName: "",
    orderNote: "",
    paymentStatus: "pending",
    paid: false,
    balanceDue: total,
    printCount: 0,
    printedStations: [],
    saleId: "",
    dinerId: findDinerByPhone(restaurant, firstText(details.customerPhone, toFields(details.customerSnapshot).phone)),
    restaurantAccountId: (state.restaurantOpen && findAccountOfTable(restaurant, details.tableId)) || id,
    ...details,
    ...state,
    updatedAt: now,
    items: items.map((item, position) => describeLine(restaurant, item, lines[position], { position, queuedAt })),
    subtotal,
    total,
    inventoryRecipes: deltas,
    inventoryDispatch: createDispatchedPolicy({ now, source: "restaurant" }),
  };
  account.set(ORDERS, id, order);
  const { orders } = joinAccount(restaurant, order);
  const news = { kind: "order", place: nameOrderPlace(order), detail: details.scheduledFor } as const;
  tellOfOrders(restaurant, "new-order", { movesStock: true, news });
  return orders.find((joined) => joined.id === id) ?? order;
}

/**
 * Returns when an order comes into the kitchen. An order for later comes when it is released, and isn't late before.
 */
export function findQueueTime(
  { scheduledFor = "", restaurantPromisedPrepMinutes = 0 }: Partial<RestaurantOrder>,
  now: string,
): string {
  const release = getKitchenReleaseTime({ scheduledFor, restaurantPromisedPrepMinutes }) ?? 0;
  return new Date(Math.max(Date.parse(now), release)).toISOString();
}

/** Returns the fields that say how far an order has come. */
export function describeStatus(restaurantStatus: RestaurantOrderStatus) {
  const status = { closed: "delivered", canceled: "canceled" }[restaurantStatus as string] ?? "pending";
  return { restaurantStatus, status, restaurantOpen: status === "pending" };
}

const getLineTotal = (item: object): number => {
  const { price, quantity } = toFields(item);
  return withoutDust(toAmount(price) * toAmount(quantity));
};

function describeLine(
  restaurant: Restaurant,
  item: object,
  ordered: OrderedLine = {},
  { position, queuedAt }: { position: number; queuedAt: string },
): PlainRecord {
  const { settings, stations, draft } = restaurant;
  const fields = toFields(item);
  const productId = readText(fields, "productId");
  const route = findKitchenRoute(settings, productId, stations);
  // Whoever can't eat a dish can't eat the combo that it is part of.
  const served = listServedIds(settings, [productId]).map((id) => findKitchenRoute(settings, id, stations));
  const allergyNotes = [...served.map(({ allergyNote }) => allergyNote), toText(ordered.allergyNote).trim()];
  const guestName = toText(ordered.guestName).trim();
  const kitchen: KitchenState = {
    status: route.holdByDefault ? "held" : "queued",
    stationId: route.stationId,
    stationLabel: stations.find(({ id }) => id === route.stationId)?.label ?? "",
    prepMinutes: route.prepMinutes,
    courseId: route.courseId,
    seatLabel: (toText(ordered.seatLabel).trim() || guestName).slice(0, 40),
    note: toText(ordered.notes).trim().slice(0, 240),
    missingReason: "",
    queuedAt,
    startedAt: "",
    readyAt: "",
    heldAt: route.holdByDefault ? draft.now : "",
    firedAt: "",
    updatedAt: draft.now,
    allergyAcknowledgedAt: "",
    allergyAcknowledgedByProfileId: "",
    allergyAcknowledgedByProfileName: "",
    startedByProfileId: "",
    startedByProfileName: "",
    revision: 0,
  };
  return {
    ...fields,
    lineIndex: position,
    lineId: `line-${position + 1}`,
    addonNames: readRecords(fields, "addonsSelected").map((addon) => readText(addon, "name")),
    comboDishes: nameComboDishes(restaurant, productId),
    subtotal: getLineTotal(fields),
    allergens: [...new Set(served.flatMap(({ allergens }) => allergens))],
    allergyNote: [...new Set(allergyNotes)].filter(Boolean).join(" · "),
    guestName,
    ...(ordered.sharedItem && { sharedItem: true }),
    kitchen,
  };
}

/** Names what a combo serves, as the inventory calls it now. */
function nameComboDishes({ settings, account }: Restaurant, productId: string): string[] {
  const { comboItems = [] } = findGastronomyProfile(settings, productId) ?? {};
  return comboItems.map((item) => {
    const name = readText(account.get("inventory", item.productId) ?? {}, "name") || item.label;
    return `${item.quantity} × ${name}`;
  });
}

/**
 * Adds what the menu says of the dishes: their ingredients, so that the stock loses those and not units of the dishes
 * themselves, what they are served with, and their cost, where a line has none.
 */
function addRecipes({ settings, account, place }: Restaurant, lines: readonly OrderedLine[]): OrderedLine[] {
  const store = { account, storeId: place.storeId, restaurant: settings };
  const kitchen = readKitchen(store, lines.map(getLineProductRef));
  return lines.map((line) => {
    const dish = {
      id: getLineProductRef(line),
      name: "",
      ...findProductById(kitchen.inventory, getLineProductRef(line)),
    };
    const { componentRequirements, servedUnits, cost } = cookByMenu(dish, kitchen);
    const isCooked = componentRequirements !== dish.componentRequirements;
    return {
      ...line,
      ...(isCooked && { componentStockEnabled: true, componentRequirements }),
      servedUnits,
      cost: line.cost || cost,
    };
  });
}

/** Returns true if all of these dishes could be cooked now. Takes nothing from the stock. */
export function hasIngredients(restaurant: Restaurant, lines: readonly OrderedLine[]): boolean {
  try {
    findStock(openShelf(restaurant), addRecipes(restaurant, lines));
    return true;
  } catch (error) {
    if (error instanceof ServiceError) return false;
    throw error;
  }
}

export const openShelf = ({ account, place, draft }: Restaurant) => ({
  account,
  storeId: place.storeId,
  now: draft.now,
});

/**
 * Takes an order's ingredients from the stock again, or refuses. Like `returnOrderStock`, it returns the fields that
 * change with that.
 */
export function takeOrderStock(restaurant: Restaurant, order: PlainRecord): { items: PlainRecord[] } & PlainRecord {
  const lines = readRecords(order, "items");
  const { items, deltas } = takeStock(openShelf(restaurant), lines as StockLine[]);
  return { items: lines.map((line, position) => ({ ...line, ...items[position] })), inventoryRecipes: deltas };
}

export function returnOrderStock(restaurant: Restaurant, order: PlainRecord): PlainRecord {
  returnStock(openShelf(restaurant), readRecords(order, "items"));
  return { inventoryRecipes: [] };
}

/** Finds an order. Returns it as it is stored, and as the restaurant reads it. */
export function findRestaurantOrder(restaurant: Restaurant, orderId: string) {
  const { account, place, stations } = restaurant;
  const record = orderId ? account.get(ORDERS, orderId) : undefined;
  if (record?.storeId !== place.storeId || record.restaurantMode !== true) {
    throw new ServiceError("NOT_FOUND", "Este pedido ya no existe.");
  }
  const stored: StoredRestaurantOrder = { ...record, id: orderId };
  return { stored, order: readRestaurantOrder(stored, stations) };
}

/** Lists the orders that are neither closed nor canceled: all of them, or those of all tables, a table or an account. */
export function listOpenOrders(
  { account, place }: Restaurant,
  wanted: { restaurantSource?: "table"; tableId?: string; restaurantAccountId?: string } = {},
): StoredRestaurantOrder[] {
  const open = account.find(ORDERS, { storeId: place.storeId, restaurantOpen: true, ...wanted });
  return open.map(([id, order]) => ({ ...order, id }));
}

/** Lists the open orders of guests who are there now. People who sat at a table before them may still owe something. */
export const listPresentOrders = (...asked: Parameters<typeof listOpenOrders>): StoredRestaurantOrder[] =>
  listOpenOrders(...asked).filter((order) => !order.visitEndedAt && !wasEaten(order, Date.parse(asked[0].draft.now)));

/**
 * Returns the account that a table's guests have begun, or that of the table to which theirs was joined. Empty for a
 * free table.
 */
export function findAccountOfTable(restaurant: Restaurant, tableId = ""): string {
  if (!tableId) return "";
  const accountId = findNewestAccount(listPresentOrders(restaurant, { tableId }));
  if (accountId) return accountId;
  const joinedId = findTable(restaurant.draft, restaurant.place, tableId)?.joinedAccountId;
  return joinedId && listPresentOrders(restaurant, { restaurantAccountId: joinedId }).length > 0 ? joinedId : "";
}

/** Returns the account of the order that came last. Empty if there is no order. */
export function findNewestAccount(orders: readonly PlainRecord[]): string {
  const [newest] = orders.toSorted((one, other) =>
    readText(one, "createdAt") < readText(other, "createdAt") ? 1 : -1,
  );
  return newest ? readText(newest, "restaurantAccountId") : "";
}

/** Returns when the guests of an account were done there, if nobody is any more. Empty for an unknown account. */
export function findAccountEnd({ account, place }: Restaurant, restaurantAccountId: string): string {
  const orders = account.find(ORDERS, { storeId: place.storeId, restaurantAccountId });
  const ends = orders.flatMap(([, order]) => [order.closedAt, order.canceledAt, order.visitEndedAt].map(toText));
  return ends.sort().at(-1) ?? "";
}

interface OrderChange {
  /** What happened. It is logged with what devices read again. */
  reason: string;
  movesStock?: boolean;
  /** What somebody has to be told about the change. */
  news?: OperationNews;
}

/** Changes some fields of an order, and lets the restaurant's devices know. */
export function changeRestaurantOrder(
  restaurant: Restaurant,
  orderId: string,
  changes: PlainRecord,
  change: OrderChange,
): void {
  restaurant.account.update(ORDERS, orderId, { ...changes, updatedAt: restaurant.draft.now });
  const accountId = readText(restaurant.account.get(ORDERS, orderId) ?? {}, "restaurantAccountId");
  // The account owes something else when dishes were changed or removed.
  if (accountId) refreshAccount(restaurant, accountId);
  tellOfOrders(restaurant, change.reason, change);
}

/** Returns the stored lines with the states that the kitchen has given them. */
export function keepKitchenStates(order: PlainRecord, lines: readonly KitchenLine[]): PlainRecord[] {
  const states = new Map(lines.map(({ lineIndex, kitchen }) => [lineIndex, kitchen]));
  return asArray(order.items).map((stored, position) => {
    const item = toFields(stored);
    const lineIndex = Number.isInteger(item.lineIndex) ? Number(item.lineIndex) : position;
    return { ...item, lineIndex, kitchen: { ...(states.get(lineIndex) ?? toFields(item.kitchen)) } };
  });
}

export const SIGNALS = "restaurant_operation_signals";

export const getSignalId = ({ ownerUid, storeId }: StorePlace): string => nameOperationSignal(ownerUid, storeId);

function mergeSignal({ draft, place }: Restaurant, fields: PlainRecord): void {
  const { ownerUid, storeId } = place;
  new PlainDocuments(draft, "").merge(SIGNALS, getSignalId(place), { ownerUid, storeId, ...fields });
}

/**
 * Tells the restaurant's devices to read its orders again. Also used for what happens at a table without changing an
 * order.
 */
export function tellOfOrders(
  restaurant: Restaurant,
  reason: string,
  { movesStock = false, news }: Omit<OrderChange, "reason"> = {},
): void {
  const { draft, account, place, actionId } = restaurant;
  const signal = { signalNonce: draft.newId(), actionId };
  const told = news && {
    [news.kind]: {
      ...signal,
      place: news.place,
      detail: news.detail ?? "",
      tableId: news.tableId ?? "",
      count: countNews(restaurant, news) + 1,
    },
  };
  mergeSignal(restaurant, { ...signal, updatedAt: draft.now, ...(told && { news: told }) });
  tellDevices(account, place.storeId, movesStock ? ["orders", "inventory"] : ["orders"], {
    now: draft.now,
    reason: `restaurant-${reason}`,
  });
}

/** Counts all news of the same kind until now. A device that had no network for a while learns from it what it missed. */
function countNews({ draft, place }: Restaurant, { kind }: OperationNews): number {
  const { news } = new PlainDocuments(draft, "").get(SIGNALS, getSignalId(place)) ?? {};
  return readNumber(toFields(toFields(news)[kind]) as PlainRecord, "count");
}

/** Tells the devices at the door to read again who comes and who waits. Nothing is new on the board. */
export function tellDoor(restaurant: Restaurant): void {
  const { draft, actionId } = restaurant;
  mergeSignal(restaurant, { guests: { signalNonce: draft.newId(), actionId } });
}

/** Returns an order's number. Each day begins at 1 again, so that "R-260305-42" can be called out as 42. */
export const nameOrder = (day: string, number: number): string => `R-${day.slice(2).replaceAll("-", "")}-${number}`;

function drawOrderNumber(restaurant: Restaurant): string {
  const { draft, place } = restaurant;
  const orderDay = readBusinessDay(restaurant);
  const known = new PlainDocuments(draft, "").get(SIGNALS, getSignalId(place)) ?? {};
  const lastNumber = (known.orderDay === orderDay ? readNumber(known, "lastNumber") : 0) + 1;
  mergeSignal(restaurant, { orderDay, lastNumber });
  return nameOrder(orderDay, lastNumber);
}
