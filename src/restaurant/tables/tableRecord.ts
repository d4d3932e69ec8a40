import { parseNonNegative, toFields } from "../../core/rules/cloudValues";
import { numberWithin } from "../../core/rules/rounding";
import { toText } from "../../core/rules/text";

/** A table as the cloud keeps it, and as the restaurant's settings list it. What happens at it now stands in its orders. */
export interface TableRecord {
  id: string;
  /** The number or code that people call it by; no other table of the restaurant has it. */
  tableCode: string;
  label: string;
  /** The room's id; empty for the main area. */
  diningRoomId: string;
  capacity: number;
  /** Paused tables keep their code and take no orders. */
  active: boolean;
  /** Opens the menu of this table for whoever scans its code. One more revision for each new key. */
  accessKey: string;
  accessExpiresAt: string;
  revision: number;
  /** The menu's address, below the one that the site has on the net. */
  menuPath: string;
  /** The table's place on the floor plan, as it was stored. */
  layout: Record<string, unknown>;
  layoutRevision: number;
  /** The profile that serves the table; empty for nobody. */
  assignedProfileId: string;
  assignedProfileName: string;
  /** The number of guests, as the waiter has entered it. */
  declaredGuestCount: number;
  /** Account of another table that its guests pay with, as long as somebody sits there. */
  joinedAccountId: string;
  /** The group that was led to the table and hasn't ordered yet. */
  seatedId: string;
  /** The latest time until which the table counts as theirs without an order. */
  seatedUntil: string;
}

const readCapacity = numberWithin(1, 100, 4);

/** Reads a table once, when it comes from the cloud. */
export function readTableRecord(stored: unknown): TableRecord {
  const table = toFields(stored);
  const tableCode = toText(table.tableCode).slice(0, 40);
  return {
    id: toText(table.id),
    tableCode,
    label: toText(table.label).slice(0, 80) || `Mesa ${tableCode}`,
    diningRoomId: toText(table.diningRoomId),
    capacity: readCapacity(table.capacity),
    active: table.active !== false,
    accessKey: toText(table.accessKey),
    accessExpiresAt: toText(table.accessExpiresAt),
    revision: parseNonNegative(table.revision),
    menuPath: toText(table.menuPath),
    layout: toFields(table.layout),
    layoutRevision: parseNonNegative(table.layoutRevision),
    assignedProfileId: toText(table.assignedProfileId),
    assignedProfileName: toText(table.assignedProfileName),
    declaredGuestCount: parseNonNegative(table.declaredGuestCount),
    joinedAccountId: toText(table.joinedAccountId),
    seatedId: toText(table.seatedId),
    seatedUntil: toText(table.seatedUntil),
  };
}

const codeOrder = new Intl.Collator("es", { numeric: true });

/** Table 2 before table 10. */
export const compareTables = (one: Pick<TableRecord, "tableCode">, other: Pick<TableRecord, "tableCode">): number =>
  codeOrder.compare(one.tableCode, other.tableCode);

/** A table as the restaurant's settings list it. */
export interface AdministeredTable extends TableRecord {
  /** True if somebody sits there, or has an open order. */
  hasOpenSession: boolean;
}

export const readAdministeredTable = (stored: unknown): AdministeredTable => ({
  ...readTableRecord(stored),
  hasOpenSession: toFields(stored).hasOpenSession === true,
});
