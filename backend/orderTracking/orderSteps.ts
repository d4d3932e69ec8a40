import type { TrackedOrder } from "../../src/catalog/storefront/tracking/trackedOrder";
import { toTimestampMs } from "../../src/core/rules/timestamps";
import type { CheckoutSession } from "../catalogCheckout/checkoutSessions";
import type { PlainRecord } from "../firestore/values";

/** All that is written about one order of a buyer. Each may be missing; see `catalogCheckout/catalogOrders`. */
export interface OrderRecords {
  session?: CheckoutSession;
  buyerOrder?: PlainRecord;
  storeOrder?: PlainRecord;
}

export type Progress = Pick<TrackedOrder, "statusId" | "statusLabel" | "statusColor" | "terminal" | "timeline">;

export interface Step {
  id: string;
  label: string;
  isDone: boolean;
  at?: unknown;
}

/** Up to the first that is still to be done: there the order is now. */
export function toTimeline(steps: readonly (Step | false)[]): TrackedOrder["timeline"] {
  const wanted = steps.filter((step) => step !== false);
  const next = wanted.findIndex(({ isDone }) => !isDone);
  const current = next < 0 ? wanted.length - 1 : next;
  return wanted.map((step, place) => toTimelineStep(step, place === current));
}

const toTimelineStep = ({ id, label, isDone, at }: Step, current: boolean) => ({
  id,
  label,
  complete: isDone,
  current,
  changedAt: isDone ? toIsoTime(at) : "",
});

/** Nothing more will come of it. */
export const endEarly = (records: OrderRecords, label: string, at: unknown): TrackedOrder["timeline"] =>
  toTimeline([describeReceipt(records), { id: "ended", label, isDone: true, at }]);

export const describeReceipt = ({ session, buyerOrder, storeOrder }: OrderRecords): Step => ({
  id: "received",
  label: "Pedido recibido",
  isDone: true,
  at: session?.createdAt ?? (buyerOrder ?? storeOrder)?.createdAt,
});

/** Devices and functions write times in different forms. */
export function toIsoTime(value: unknown): string {
  const time = toTimestampMs(value);
  return time === undefined ? "" : new Date(time).toISOString();
}
