import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { roundStock } from "../../goods/stock/availableStock";
import { parseIsoDateAtNoon } from "../../ui/controls/calendarDates";

type MovementType = "entry" | "exit";

/** Units of one product that came in or went out. */
export interface InventoryMovementRow {
  /** The id. It is the same each time that the row is built from the same records. */
  id: string;
  dateIso: string;
  /** The id of the product. For a component it is the id of its group. */
  productId: string;
  componentId?: string;
  /** True if the product's components have moved instead. They have rows of their own. */
  isMadeOfComponents?: boolean;
  productName: string;
  sku: string;
  variantName: string;
  type: MovementType;
  /** The name of the movement in a shop. Restaurants use other words. */
  source: string;
  reference: string;
  responsible: string;
  /** The number of units, which is always positive. */
  quantity: number;
  /** The same number, negative for an exit. */
  signedQuantity: number;
  /** The stock around the movement. Null if it can't be known. */
  stockBefore: number | null;
  stockAfter: number | null;
  notes: string;
}

type TextField = "id" | "productId" | "productName" | "sku" | "variantName" | "source" | "reference" | "notes";

export interface MovementDetails extends Record<TextField, unknown>, Pick<InventoryMovementRow, "type" | "quantity"> {
  /** The time in milliseconds. */
  time: number | undefined;
  responsible: string;
  componentId?: unknown;
  isMadeOfComponents?: boolean;
  stockBefore?: unknown;
  stockAfter?: unknown;
}

/** Returns no row if there is no time or if nothing moved, so that a damaged record can't break the whole report. */
export function buildInventoryMovementRow(details: MovementDetails): InventoryMovementRow[] {
  const { time, type, responsible } = details;
  const quantity = roundStock(details.quantity);
  const date = new Date(time ?? Number.NaN);
  if (!(quantity > 0) || Number.isNaN(date.getTime())) return [];
  const read = (field: TextField) => toText(details[field]).trim();
  const componentId = firstText(details.componentId);
  return [
    {
      ...(componentId && { componentId }),
      ...(details.isMadeOfComponents && { isMadeOfComponents: true }),
      id: read("id"),
      dateIso: date.toISOString(),
      productId: read("productId"),
      productName: read("productName"),
      sku: read("sku"),
      variantName: read("variantName"),
      type,
      source: read("source"),
      reference: read("reference"),
      responsible: responsible.trim() || "No registrado",
      quantity,
      signedQuantity: type === "entry" ? quantity : -quantity,
      stockBefore: readFirstNumber(details.stockBefore),
      stockAfter: readFirstNumber(details.stockAfter),
      notes: read("notes"),
    },
  ];
}

/** Returns the first value that is a number, or null. */
export function readFirstNumber(...values: unknown[]): number | null {
  const found = values.find((value) => toText(value).trim() !== "" && Number.isFinite(Number(value)));
  return found === undefined ? null : Number(found);
}

const DAY_ALONE = /^\s*\d{4}-\d\d-\d\d\s*$/;

/**
 * Reads the first given value as a time. Undefined if it can't be read. A day without a time, as invoices have it, is a
 * day on the device's calendar. Read as midnight in Greenwich, it would be the day before.
 */
export function readMovementTime(...values: unknown[]): number | undefined {
  const value = values.find(Boolean);
  if (typeof value === "string" && DAY_ALONE.test(value)) return parseIsoDateAtNoon(value.trim())?.getTime();
  return typeof value === "number" ? value : toTimestampMs(value);
}

/** Finds who sold, bought or counted. Records have the name in many different fields. */
export function findResponsible(record: Fields): string {
  const { sellerName, profileNameSnapshot, createdByProfileName, profileName, processedBy, createdByName } = record;
  return firstText(sellerName, profileNameSnapshot, createdByProfileName, profileName, processedBy, createdByName);
}

/** Describes how a record was voided: when, by whom and why. */
export function describeVoid(record: Fields, recordTime: number | undefined) {
  const { canceledAt, cancelledAt, updatedAt, cancelReason, cancellationReason } = record;
  const { canceledByProfileNameSnapshot, canceledByProfileName, cancelledByProfileName } = record;
  return {
    time: readMovementTime(canceledAt, cancelledAt, updatedAt) ?? recordTime,
    responsible:
      firstText(canceledByProfileNameSnapshot, canceledByProfileName, cancelledByProfileName) ||
      findResponsible(record),
    notes: firstText(cancelReason, cancellationReason),
  };
}

/** Returns a product's stock before and after, as the record's plan has it. */
export function readPlannedStock({ before, after }: Fields) {
  return {
    stockBefore: readFirstNumber(toFields(before).stock),
    stockAfter: readFirstNumber(toFields(after).stock),
  };
}
