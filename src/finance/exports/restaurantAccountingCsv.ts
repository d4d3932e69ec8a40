import { type Fields, toFields } from "../../core/rules/cloudValues";
import { writeCsv } from "../../core/rules/csv";
import { asArray, toText } from "../../core/rules/text";

/** What the cloud has prepared. Fields that aren't listed here go into the file unchanged. */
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

/** Writes one line for each payment that was collected. */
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
