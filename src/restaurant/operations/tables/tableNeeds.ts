import { toTimestampMs } from "../../../core/rules/timestamps";
import type { StatusTone } from "../../../ui/controls/statusTones";
import type { RestaurantOrder } from "../../orders/restaurantOrder";
import type { RestaurantTable, TableServiceRequest } from "../operationsState";
import { orderMatchesTable } from "./occupiedTables";

/** What a table's guests wait for. */
export interface TableNeed {
  label: string;
  tone: StatusTone;
  /** True if somebody has to go to the table now. */
  isCall?: boolean;
  /** Since when they wait; missing if nobody knows. */
  since?: number;
}

interface RequestWords {
  text: string;
  need: string;
  /** The text after the table's name, while it happens. */
  news: string;
}

const requestWords: Record<string, RequestWords> = {
  help: { text: "Pidió ayuda", need: "Ayuda", news: "pide ayuda" },
  check: { text: "Solicitó la cuenta", need: "Cuenta", news: "pide la cuenta" },
  waiter: { text: "Llamó a un mesero", need: "Mesero", news: "llama al mesero" },
};

export const describeRequest = (requestType: string): RequestWords =>
  requestWords[requestType] ?? { text: "Solicitó atención", need: "Atención", news: "pide atención" };

export const matchesTable = ({ tableId, tableCode, tableLabel }: TableServiceRequest, table: RestaurantTable) =>
  orderMatchesTable({ tableId, tableNumber: tableCode, tableLabel }, table);

/**
 * The most urgent need of a table. What has to be served, or was asked for, comes before what the kitchen still does.
 * Among needs of one kind the oldest counts.
 */
export function findTableNeed(
  table: RestaurantTable,
  orders: readonly RestaurantOrder[],
  requests: readonly TableServiceRequest[],
): TableNeed {
  const call = (label: string, tone: StatusTone, moments: string[]): TableNeed => ({
    label,
    tone,
    isCall: true,
    since: findOldest(moments),
  });
  const asked = requests.filter((request) => matchesTable(request, table));
  const [first] = asked;
  if (first) return call(describeRequest(first.requestType).need, "danger", [first.createdAt]);
  const status = table.operationalStatus;
  if (status === "requesting_check") return call("Cuenta", "danger", []);

  const own = orders.filter((order) => orderMatchesTable(order, table));
  const listIn = (...statuses: string[]) => own.filter(({ restaurantStatus }) => statuses.includes(restaurantStatus));
  const ready = listIn("ready");
  if (ready.length > 0) return call("Servir", "success", ready.map(findReadyTime));
  const since = (found: RestaurantOrder[]) => findOldest(found.map(({ createdAt }) => createdAt));
  const cooked = listIn("received", "preparing");
  if (cooked.length > 0) return { label: "Cocina", tone: "warning", since: since(cooked) };
  const { joinedCount, readyCount } = table;
  if (status === "waiting") return { label: `Eligiendo ${readyCount}/${joinedCount}`, tone: "info" };
  if (status === "ready") return { label: "Eligieron", tone: "info" };
  const unpaid = listIn("awaiting_payment");
  if (unpaid.length > 0) return { label: "Por cobrar", tone: "violet", since: since(unpaid) };
  if (status === "free" && own.length === 0) return { label: "Libre", tone: "success" };
  return { label: "Ocupada", tone: "neutral", since: since(own) };
}

const findReadyTime = ({ items, updatedAt }: RestaurantOrder): string =>
  items
    .map(({ kitchen }) => kitchen.readyAt)
    .sort()
    .at(-1) || updatedAt;

function findOldest(moments: string[]): number | undefined {
  const times = moments.map(toTimestampMs).filter((time) => time !== undefined);
  return times.length > 0 ? Math.min(...times) : undefined;
}

const MINUTE_MS = 60_000;

/** "12 min"; empty where nobody knows since when. */
export const formatWait = (since: number | undefined, now: number): string =>
  since === undefined ? "" : `${Math.max(0, Math.floor((now - since) / MINUTE_MS))} min`;
