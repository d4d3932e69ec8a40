import { type Fields, toFields } from "../../core/rules/cloudValues";
import { createRecordSearch } from "../../core/rules/recordSearch";
import { normalizeSearchText } from "../../core/rules/search";
import { asArray, toValidDate } from "../../core/rules/text";
import { joinOrderNotes } from "../../sales/records/orderAgreement";
import { getOperationalDate, toOrderDateKey } from "../../sales/records/orderDates";
import {
  getOrderCarrierName,
  getOrderCashierLabel,
  getOrderPaymentLabel,
  type NamedProfile,
} from "../../sales/records/orderLabels";
import { createOrderFilter, listPossibleRows, type OrderFilters } from "./orderFilters";
import { type OrderRow, readModifiedDate } from "./orderRow";

/** What somebody looks for in the list. */
export interface OrderQuery {
  text: string;
  profiles: readonly NamedProfile[];
  filters?: OrderFilters;
}

/**
 * Searches the whole list at every keystroke. A row's texts are read once, and again when a profile is renamed. `read`
 * prepares them beforehand.
 */
export function createOrderSearch() {
  let knownNames: string | undefined;
  let search: ReturnType<typeof createRecordSearch<OrderRow>>;

  /** Profiles also change whenever somebody opens the application: that concerns no row. */
  function followNames(profiles: readonly NamedProfile[]) {
    const names = JSON.stringify(profiles.map(({ id, name }) => [id, name]));
    if (names !== knownNames) search = createRecordSearch((row) => [listOrderTexts(row.record, row, profiles)]);
    knownNames = names;
    return search;
  }

  return {
    /** Finds the rows that match. With a `limit` it returns the first ones, which takes no longer than a frame. */
    find(rows: readonly OrderRow[], { text, filters, profiles }: OrderQuery, limit?: number): readonly OrderRow[] {
      const isWanted = filters ? createOrderFilter(filters, profiles) : () => true;
      // Most often nothing was typed, and no text needs to be read.
      if (!normalizeSearchText(text))
        return takeWanted(filters ? listPossibleRows(rows, filters) : rows, isWanted, limit);
      return followNames(profiles)(rows, text, limit, isWanted);
    },
    read: (rows: readonly OrderRow[], profiles: readonly NamedProfile[]) => followNames(profiles).read(rows),
  };
}

function takeWanted(
  rows: readonly OrderRow[],
  isWanted: (row: OrderRow) => boolean,
  limit = Number.POSITIVE_INFINITY,
): readonly OrderRow[] {
  const wanted: OrderRow[] = [];
  for (const row of rows) {
    if (wanted.length >= limit) break;
    if (isWanted(row)) wanted.push(row);
  }
  return wanted;
}

/**
 * The texts to search. The fields that make an order of the record are passed beside it: copying the record would take
 * longer than all else.
 */
function listOrderTexts(
  order: Fields,
  { id, status, sourceType }: Fields | OrderRow,
  profiles: readonly NamedProfile[],
): unknown[] {
  const { name, phone, document } = toFields(order.customerSnapshot);
  const operationalDate = getOperationalDate(order);
  return [
    ...[order.orderNumber, order.buyerOrderNumber, id, order.customerName, name, phone, document],
    ...[
      getOrderPaymentLabel({ sourceType, status, paymentMethod: order.paymentMethod }),
      order.paymentMethod,
      getOrderCarrierName(order),
    ],
    ...[getOrderCashierLabel(order, profiles), status, joinOrderNotes(order), order.note],
    toOrderDateKey(operationalDate),
    ...listDateTexts(operationalDate, order.enteredAt || order.createdAt, readModifiedDate(order)),
    ...asArray(order.items)
      .map(toFields)
      .flatMap((line) => [line.name, line.variantName, line.barcode, line.sku]),
  ];
}

/** When it was sold and recorded, to the second, and the day of its last change. Most often it is one moment. */
function listDateTexts(soldAt: unknown, enteredAt: unknown, modifiedAt: unknown): string[] {
  const moments = [...new Set([soldAt, enteredAt])].filter(Boolean).map(toValidDate);
  const isSameDay = modifiedAt === soldAt || modifiedAt === enteredAt;
  return [...moments.map(writeMoment), isSameDay || !modifiedAt ? "" : writeDay(toValidDate(modifiedAt))];
}

const writeDay = (date: Date) => `${date.getDate()}/${date.getMonth() + 1}/${date.getFullYear()}`;

/**
 * Writes the date as `toLocaleString("es-CO")` does, which takes ten times as long: too much for tens of thousands of
 * rows.
 */
export function writeMoment(date: Date): string {
  const hours = date.getHours();
  const [minutes, seconds] = [date.getMinutes(), date.getSeconds()].map((part) => String(part).padStart(2, "0"));
  return `${writeDay(date)}, ${hours % 12 || 12}:${minutes}:${seconds} ${hours < 12 ? "a. m." : "p. m."}`;
}
