import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { roundStock } from "../../goods/stock/availableStock";
import { parseIsoDateAtNoon } from "../../ui/controls/calendarDates";

type MovementType = "entry" | "exit";

/** Units of one product that came in or went out. */
export interface InventoryMovementRow {
  /** The same each time that it is worked out of the same records. */
  id: string;
  dateIso: string;
  /** Of a component, its group. */
  productId: string;
  componentId?: string;
  /** What moved were its components, which have rows of their own. */
  isMadeOfComponents?: boolean;
  productName: string;
  sku: string;
  variantName: string;
  type: MovementType;
  /** As a shop calls it; a restaurant has other words. */
  source: string;
  reference: string;
  responsible: string;
  /** Above 0. */
  quantity: number;
  /** Below 0 for an exit. */
  signedQuantity: number;
  /** Null when nobody can tell. */
  stockBefore: number | null;
  stockAfter: number | null;
  notes: string;
}

type TextField = "id" | "productId" | "productName" | "sku" | "variantName" | "source" | "reference" | "notes";

export interface MovementDetails extends Record<TextField, unknown>, Pick<InventoryMovementRow, "type" | "quantity"> {
  /** In milliseconds. */
  time: number | undefined;
  responsible: string;
  componentId?: unknown;
  isMadeOfComponents?: boolean;
  stockBefore?: unknown;
  stockAfter?: unknown;
}

/** None for what has no time or moved nothing: a damaged record must not cost the whole report. */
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

/** Null without any. */
export function readFirstNumber(...values: unknown[]): number | null {
  const found = values.find((value) => toText(value).trim() !== "" && Number.isFinite(Number(value)));
  return found === undefined ? null : Number(found);
}

const DAY_ALONE = /^\s*\d{4}-\d\d-\d\d\s*$/;

/**
 * Of the first that is there. Undefined when it can't be read. A day without a time, as invoices have it, is one of this
 * place: read as midnight in Greenwich, it would be the day before.
 */
export function readMovementTime(...values: unknown[]): number | undefined {
  const value = values.find(Boolean);
  if (typeof value === "string" && DAY_ALONE.test(value)) return parseIsoDateAtNoon(value.trim())?.getTime();
  return typeof value === "number" ? value : toTimestampMs(value);
}

/** Who sold, bought or counted. Records name them in many ways. */
export function findResponsible(record: Fields): string {
  const { sellerName, profileNameSnapshot, createdByProfileName, profileName, processedBy, createdByName } = record;
  return firstText(sellerName, profileNameSnapshot, createdByProfileName, profileName, processedBy, createdByName);
}

/** What the rows of a void say: when, by whom and why. */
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

/** The stock of a product before and after, as a record's plan has it. */
export function readPlannedStock({ before, after }: Fields) {
  return {
    stockBefore: readFirstNumber(toFields(before).stock),
    stockAfter: readFirstNumber(toFields(after).stock),
  };
}
