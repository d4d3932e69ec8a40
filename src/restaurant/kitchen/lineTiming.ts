import type { KitchenLine } from "./kitchenLines";

type TimedLine = Pick<KitchenLine, "kitchen">;

export type KitchenLineTiming = "blocked" | "held" | "ready" | "late" | "warning" | "on_time";

const MINUTE_MS = 60_000;
/** After this share of its minutes, a line is marked as urgent. */
const WARNING_SHARE = 0.7;

/** Whole minutes since it was started, or put into the queue, until it was ready. */
export function getKitchenLineElapsedMinutes({ kitchen }: TimedLine, now = Date.now()): number {
  const start = Date.parse(kitchen.startedAt || kitchen.queuedAt);
  const end = kitchen.readyAt ? Date.parse(kitchen.readyAt) : now;
  return end > start ? Math.floor((end - start) / MINUTE_MS) : 0;
}

export function getKitchenLineTiming(line: TimedLine, now = Date.now()): KitchenLineTiming {
  const { status, prepMinutes } = line.kitchen;
  if (status === "missing") return "blocked";
  if (status === "held" || status === "ready") return status;
  const share = getKitchenLineElapsedMinutes(line, now) / Math.max(1, prepMinutes);
  if (share >= 1) return "late";
  return share >= WARNING_SHARE ? "warning" : "on_time";
}

export const isKitchenLineOverdue = (line: TimedLine, now = Date.now()): boolean =>
  getKitchenLineTiming(line, now) === "late";
