import { type Fields, toFields } from "../../core/rules/cloudValues";
import { writeCsv } from "../../core/rules/csv";
import { asArray, toText } from "../../core/rules/text";

/** What the cloud has prepared of a restaurant's collections. Everything else in it goes into the file as it came. */
export interface RestaurantAccountingExport {
  rows?: readonly Fields[];
  totals?: Fields;
  coverage?: Fields;
  [member: string]: unknown;
}

const COLUMNS = [
  ...["saleId", "occurredAt", "orderReference", "checkReference", "channel", "currency"],
  ...["subtotal", "discountAmount", "serviceChargeAmount", "tipAmount", "total", "refundedAmount", "netCollected"],
  ...["paymentMethods", "fiscalStatus", "taxTreatment"],
];

/** One line for each collection, for programs that read plain tables. */
export function buildRestaurantAccountingCsv({ rows }: RestaurantAccountingExport): string {
  const lines = asArray(rows)
    .map(toFields)
    .map((row) => {
      const paymentMethods = asArray(row.payments)
        .map(toFields)
        .map(({ method, amount }) => `${toText(method)}:${toText(amount)}`)
        .join("|");
      const cells: Fields = { ...row, paymentMethods, fiscalStatus: toFields(row.fiscal).status };
      return COLUMNS.map((name) => cells[name]);
    });
  return writeCsv([COLUMNS, ...lines], { lineBreak: "\r\n" });
}
