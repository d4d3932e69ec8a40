import { parseNonNegative, toFields } from "../../core/rules/cloudValues";
import { toNumber } from "../../core/rules/recordAmounts";
import { asArray, firstText, toText } from "../../core/rules/text";
import { isPayOnReceiveOrder } from "../account/paymentWords";
import { type RestaurantAccount, readBalance, readRestaurantAccount } from "../account/restaurantAccount";
import { type KitchenLine, normalizeKitchenLine } from "../kitchen/kitchenLines";
import type { KitchenStation } from "../kitchen/stations";
import { type OrderCorrection, readCorrection, readCorrections } from "./corrections";
import {
  getRestaurantOrderSource,
  getRestaurantOrderStatus,
  type RestaurantOrderSource,
  type RestaurantOrderStatus,
} from "./orderContract";

/** Who brings the order, and when it was promised. */
export interface RestaurantDelivery {
  assignee?: { name?: string } & Record<string, unknown>;
  [field: string]: unknown;
}

/** An order of a restaurant, as its operation works with it. Times are ISO texts, empty where nobody said any. */
export interface RestaurantOrder {
  id: string;
  orderNumber: string;
  restaurantStatus: RestaurantOrderStatus;
  restaurantSource: RestaurantOrderSource;
  tableId: string;
  tableNumber: string;
  tableLabel: string;
  customerName: string;
  customerPhone: string;
  /** What the diners who are linked to it have said that they can't eat. The cloud adds it to each answer, and keeps it in no order. */
  declaredAllergens: string[];
  orderNote: string;
  createdAt: string;
  updatedAt: string;
  scheduledFor: string;
  restaurantPromisedAt: string;
  /** 0 where nobody promised anything. */
  restaurantPromisedPrepMinutes: number;
  paymentStatus: string;
  /** The stored mark. Use `isRestaurantOrderPaid` to know whether all is paid: it also reads the balance. */
  paid: boolean;
  /** `null` is unknown, and not nothing: such an order is still to be paid. */
  balanceDue: number | null;
  total: number;
  /** What it costs the guest to have it brought. */
  deliveryFee: number;
  /** Tickets of the whole order, and the stations that have had theirs; "all" counts for each. */
  printCount: number;
  printedStations: string[] | null;
  lastPrintedAt: string;
  cancelReason: string;
  lastCorrection: OrderCorrection | null;
  /** All changes since the order was sent, the oldest first. */
  corrections: OrderCorrection[];
  items: KitchenLine[];
  restaurantDelivery: RestaurantDelivery | null;
  /** What its guests owe, over all that they ordered. */
  account: RestaurantAccount | null;
  /** True if the guest pays when the order is brought. */
  isPaidOnReceipt: boolean;
  /** A change of it waits on this device. */
  restaurantOfflinePending: boolean;
}

/** Reads an order once, where it arrives: from the cloud or from the device's copy, of any version. */
export function readRestaurantOrder(stored: unknown, stations: readonly KitchenStation[] = []): RestaurantOrder {
  const order = toFields(stored);
  const delivery = readRestaurantDelivery(order.restaurantDelivery);
  const lines = asArray(order.items ?? order.cartItems ?? order.lines);
  return {
    id: toText(order.id).trim(),
    orderNumber: toText(order.orderNumber),
    restaurantStatus: getRestaurantOrderStatus(order),
    restaurantSource: getRestaurantOrderSource(order),
    tableId: toText(order.tableId),
    tableNumber: firstText(order.tableCode, order.tableNumber),
    tableLabel: toText(order.tableLabel),
    customerName: toText(order.customerName),
    customerPhone: firstText(order.customerPhone, toFields(order.customerSnapshot).phone),
    declaredAllergens: asArray(order.declaredAllergens).map(toText).filter(Boolean),
    orderNote: toText(order.orderNote).trim(),
    createdAt: firstText(order.createdAt, order.submittedAt, order.date),
    updatedAt: toText(order.updatedAt),
    scheduledFor: firstText(order.scheduledFor, delivery?.scheduledFor),
    restaurantPromisedAt: firstText(order.restaurantPromisedAt, delivery?.promisedAt),
    restaurantPromisedPrepMinutes: toNumber(order.restaurantPromisedPrepMinutes ?? delivery?.promisedPrepMinutes),
    paymentStatus: toText(order.paymentStatus),
    paid: order.paid === true,
    balanceDue: readBalance(order.balanceDue),
    total: parseNonNegative(order.total ?? order.orderTotal),
    deliveryFee: parseNonNegative(toFields(order.shipping).amount ?? order.shipping),
    printCount: parseNonNegative(order.printCount ?? order.restaurantPrintCount),
    printedStations: Array.isArray(order.printedStations) ? order.printedStations.map(toText) : null,
    lastPrintedAt: firstText(order.lastPrintedAt, order.restaurantLastPrintedAt),
    cancelReason: toText(order.cancelReason),
    lastCorrection: readCorrection(order.lastCorrection),
    corrections: readCorrections(order),
    items: lines.map((line, position) => normalizeKitchenLine(line, position, stations)),
    restaurantDelivery: delivery,
    account: readRestaurantAccount(order.account),
    isPaidOnReceipt: isPayOnReceiveOrder(order),
    restaurantOfflinePending: order.restaurantOfflinePending === true,
  };
}

export const readRestaurantDelivery = (stored: unknown): RestaurantDelivery | null =>
  stored ? (toFields(stored) as RestaurantDelivery) : null;

/** Allergens as cooks and waiters read them; empty if nobody has declared any. */
export const describeAllergens = (allergens: readonly string[]): string =>
  allergens.length > 0 ? `Alergia declarada: ${allergens.join(", ")}` : "";

/** "Mesa 4", or the name that the restaurant gave it. */
export const nameOrderTable = ({ tableLabel, tableNumber }: Pick<RestaurantOrder, "tableLabel" | "tableNumber">) =>
  (tableLabel || `Mesa ${tableNumber}`).trim();

/** A station's lines, or all of them. */
export function getOrderKitchenLines({ items }: Pick<RestaurantOrder, "items">, stationId = "all"): KitchenLine[] {
  return stationId === "all" ? items : items.filter(({ kitchen }) => kitchen.stationId === stationId);
}

/** Whether the next ticket of a station is another one of the same. Older orders only say how many tickets there were. */
export function wasTicketPrinted(
  { printCount, printedStations }: Pick<RestaurantOrder, "printCount" | "printedStations">,
  stationId = "all",
): boolean {
  if (!printedStations) return printCount > 0;
  // The whole order's ticket repeats each of them.
  if (stationId === "all") return printedStations.length > 0;
  return printedStations.includes("all") || printedStations.includes(stationId);
}
