import { toFields } from "../../core/rules/cloudValues";
import { roundTo, sum } from "../../core/rules/rounding";
import { asArray, firstText } from "../../core/rules/text";
import type { RestaurantOrderSource } from "../orders/orderContract";
import { getOrderKitchenLines, type RestaurantOrder } from "../orders/restaurantOrder";
import { type KitchenLine, type KitchenLineStatus, normalizeKitchenLine } from "./kitchenLines";
import { getKitchenLineElapsedMinutes, isKitchenLineOverdue } from "./lineTiming";
import { isOrderDueForKitchen } from "./release";
import { normalizeKitchenStations } from "./stations";

/** How much of one dish is still to be made, over all orders. */
export interface KitchenProductionRow {
  key: string;
  name: string;
  variantName: string;
  addonNames: readonly string[];
  quantity: number;
  held: number;
  queued: number;
  preparing: number;
  /** The part of `quantity` that is ordered for later, which nobody cooks yet. */
  scheduled: number;
  stationId: string;
  stationLabel: string;
}

/** How many of some dishes can be carried out, and how many can't be had. */
interface DishProgress {
  total: number;
  ready: number;
  missing: number;
}

interface ExpeditionStation extends DishProgress {
  id: string;
  label: string;
}

/** How far an order is before it goes out. Its stations count dishes, and the order counts lines. */
export interface ExpeditionRow {
  orderId: string;
  orderNumber: string;
  tableLabel: string;
  tableNumber: string;
  customerName: string;
  restaurantSource: RestaurantOrderSource;
  scheduledFor: string;
  stationRows: ExpeditionStation[];
  totalLines: number;
  readyLines: number;
  hasMissing: boolean;
  readyForExpedition: boolean;
}

export interface KitchenMetrics {
  orderCount: number;
  activeLineCount: number;
  overdueLineCount: number;
  missingLineCount: number;
  separateCheckCount: number;
  retryCount: number;
  duplicatePreventedCount: number;
  abandonedCount: number;
  averageReceivedMinutes: number;
  averageLinePrepMinutes: number;
}

const isActive = ({ kitchen }: KitchenLine) => kitchen.status !== "ready" && kitchen.status !== "missing";

/** Half a dish is cooked as one. */
const countDishes = ({ quantity }: KitchenLine) => Math.max(1, quantity);

/** The dishes of which most are to be made come first. */
export function aggregateKitchenProduction(
  orders: readonly RestaurantOrder[],
  stationId = "all",
  now = Date.now(),
): KitchenProductionRow[] {
  const rows = new Map<string, KitchenProductionRow>();
  for (const order of orders) {
    const isDue = isOrderDueForKitchen(order, now);
    for (const line of getOrderKitchenLines(order, stationId).filter(isActive)) {
      const key = [line.productId || line.name, line.variantName, ...line.addonNames].join("|");
      const row = rows.get(key) ?? startProductionRow(key, line);
      const dishes = countDishes(line);
      const { status } = line.kitchen;
      row.quantity += dishes;
      row[status === "held" || status === "preparing" ? status : "queued"] += dishes;
      if (!isDue) row.scheduled += dishes;
      rows.set(key, row);
    }
  }
  return [...rows.values()].sort(
    (one, other) => other.quantity - one.quantity || one.name.localeCompare(other.name, "es"),
  );
}

function startProductionRow(key: string, line: KitchenLine): KitchenProductionRow {
  const { name, variantName, addonNames } = line;
  const { stationId, stationLabel } = line.kitchen;
  const counts = { quantity: 0, held: 0, queued: 0, preparing: 0, scheduled: 0 };
  return { key, name: name || "Plato o bebida", variantName, addonNames, ...counts, stationId, stationLabel };
}

export function buildExpeditionRows(orders: readonly RestaurantOrder[]): ExpeditionRow[] {
  return orders.map((order) => {
    const lines = getOrderKitchenLines(order);
    const readyLines = lines.filter(({ kitchen }) => kitchen.status === "ready").length;
    return {
      orderId: order.id,
      orderNumber: order.orderNumber,
      tableLabel: order.tableLabel,
      tableNumber: order.tableNumber,
      customerName: order.customerName,
      restaurantSource: order.restaurantSource,
      scheduledFor: order.scheduledFor,
      stationRows: countByStation(lines),
      totalLines: lines.length,
      readyLines,
      hasMissing: lines.some(({ kitchen }) => kitchen.status === "missing"),
      readyForExpedition: lines.length > 0 && readyLines === lines.length,
    };
  });
}

function countByStation(lines: readonly KitchenLine[]): ExpeditionStation[] {
  const ids = new Set(lines.map(({ kitchen }) => kitchen.stationId));
  return [...ids].map((id) => {
    const own = lines.filter(({ kitchen }) => kitchen.stationId === id);
    return { id, label: own[0]?.kitchen.stationLabel ?? "", ...countProgress(own) };
  });
}

export function countProgress(lines: readonly KitchenLine[]): DishProgress {
  const count = (counted: readonly KitchenLine[]) => sum(counted.map(countDishes));
  const having = (status: KitchenLineStatus) => lines.filter(({ kitchen }) => kitchen.status === status);
  return { total: count(lines), ready: count(having("ready")), missing: count(having("missing")) };
}

/** "Listos 2/5 · Faltan 1" */
export const describeDishProgress = ({ total, ready, missing }: DishProgress): string =>
  [`Listos ${ready}/${total}`, missing > 0 && `Faltan ${missing}`].filter(Boolean).join(" · ");

const MOST_MEASURED_ORDERS = 200;

/** Figures of the orders as the cloud lists them, which also counts attempts that were repeated. */
export function summarizeKitchenMetrics(rows: readonly unknown[], { now = Date.now() } = {}): KitchenMetrics {
  const orders = rows.slice(0, MOST_MEASURED_ORDERS).map(toFields);
  const lines = orders.flatMap(readMeasuredLines);
  const sumOf = (field: string) => sum(orders.map((order) => Math.max(0, Number(order[field]) || 0)));
  const received = orders.map(getReceivedMinutes).filter((minutes) => minutes >= 0);
  const finished = lines.filter(({ kitchen }) => kitchen.startedAt && kitchen.readyAt);
  return {
    orderCount: orders.length,
    activeLineCount: lines.filter(isActive).length,
    overdueLineCount: lines.filter((line) => isKitchenLineOverdue(line, now)).length,
    missingLineCount: lines.filter(({ kitchen }) => kitchen.status === "missing").length,
    separateCheckCount: sumOf("separateCheckCount"),
    retryCount: sumOf("retryCount"),
    duplicatePreventedCount: sumOf("duplicatePreventedCount"),
    abandonedCount: orders.filter(({ abandoned }) => abandoned === true).length,
    averageReceivedMinutes: average(received),
    averageLinePrepMinutes: average(finished.map((line) => getKitchenLineElapsedMinutes(line, now))),
  };
}

function readMeasuredLines({ lines, items, kitchenStations }: Record<string, unknown>): KitchenLine[] {
  const stations = normalizeKitchenStations(kitchenStations);
  return asArray(lines ?? items).map((line, position) => normalizeKitchenLine(line, position, stations));
}

/** The minutes since the order came in. NaN if one of the times is unknown. */
function getReceivedMinutes({ submittedAt, createdAt, receivedAt }: Record<string, unknown>): number {
  return (Date.parse(firstText(receivedAt, createdAt)) - Date.parse(firstText(submittedAt, createdAt))) / 60_000;
}

const average = (values: readonly number[]) => (values.length > 0 ? roundTo(sum(values) / values.length, 1) : 0);
