import type { TrackedOrder } from "../../src/catalog/storefront/tracking/trackedOrder";
import { toTimestampMs } from "../../src/core/rules/timestamps";
import { type OrderRecords, wasPaid } from "./orderRecords";

export type Progress = Pick<TrackedOrder, "statusId" | "statusLabel" | "statusColor" | "terminal" | "timeline">;

export interface Step {
  id: string;
  label: string;
  isDone: boolean;
  at?: unknown;
}

export const PAID_STEP = { id: "paid", label: "Pago recibido" };

/** Turns the steps into a timeline. The order is at the first step that still has to be done. */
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

/** Returns the timeline of an order that won't be fulfilled. Buyers who had paid still read that the money arrived. */
export const endEarly = (records: OrderRecords, label: string, at: unknown): TrackedOrder["timeline"] =>
  toTimeline([
    describeReceipt(records),
    wasPaid(records) && { ...PAID_STEP, isDone: true },
    { id: "ended", label, isDone: true, at },
  ]);

export const describeReceipt = ({ session, buyerOrder, storeOrder }: OrderRecords): Step => ({
  id: "received",
  label: "Pedido recibido",
  isDone: true,
  at: session?.createdAt ?? (buyerOrder ?? storeOrder)?.createdAt,
});

/** Returns a time as an ISO text. Devices and functions write times in different forms. */
export function toIsoTime(value: unknown): string {
  const time = toTimestampMs(value);
  return time === undefined ? "" : new Date(time).toISOString();
}
