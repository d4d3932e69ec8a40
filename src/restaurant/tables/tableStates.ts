/*
 * Turns a table's two flags into the label and style classes that stand for its state.
 */
import type { AdministeredTable } from "./tableRecord";

/** What somebody who arranges the tables has to know of each. */
export const TABLE_STATES = {
  free: { label: "Libre", colours: "border-good bg-good-ground text-good" },
  taken: { label: "Ocupada", colours: "border-warn bg-warn-ground text-warn" },
  paused: { label: "Pausada", colours: "border-line bg-surface-2 text-muted" },
};

export function describeTableState({ active, hasOpenSession }: Pick<AdministeredTable, "active" | "hasOpenSession">) {
  // Being paused wins: a paused table with an open session reads Pausada, not Ocupada.
  if (!active) return TABLE_STATES.paused;
  return hasOpenSession ? TABLE_STATES.taken : TABLE_STATES.free;
}
