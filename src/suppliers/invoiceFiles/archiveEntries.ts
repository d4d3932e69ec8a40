import { writeCsv } from "../../core/rules/csv";
import { roundMoney } from "../../core/rules/money";
import { firstText, toText } from "../../core/rules/text";
import { toIsoDateText } from "../../ui/controls/calendarDates";
import type { SupplierPurchaseRecord } from "../purchases";
import { normalizeSupplierText, noSupplierFolderName } from "../supplierRecord";

/** An invoice's row in the index of the archive. */
export interface InvoiceIndexRow {
  proveedor: string;
  compraId: string;
  valor: number;
  producto: string;
  fecha: string;
  estadoPago: string;
  archivo: string;
}

/**
 * Builds the index row of a purchase, with the path of its file in the archive. `taken` holds the paths that are in
 * use, and a path that is among them gets a number.
 */
export function buildIndexRow(purchase: SupplierPurchaseRecord, taken: ReadonlySet<string>): InvoiceIndexRow {
  const { id, standaloneInvoice, supplierNameSnapshot, items, total = 0, invoiceAsset } = purchase;
  const date = purchase.invoiceDate || purchase.createdAt;
  const product = standaloneInvoice
    ? firstText(purchase.contains, purchase.notes) || "factura"
    : firstText(items[0]?.productName) || "compra";
  const supplierFolder = standaloneInvoice
    ? noSupplierFolderName
    : toFolderName(normalizeSupplierText(supplierNameSnapshot || "Proveedor"), "Proveedor");
  const purchaseFolder = `${describeTime(date)}_${roundMoney(total)}_${toFolderName(product, "compra")}`;
  // The name was written by another device. A path in it could lead out of the folder when somebody unpacks the
  // archive.
  const fileName = firstText(invoiceAsset?.fileName, invoiceAsset?.originalName).replace(/[\\/]/g, "-");
  return {
    proveedor: standaloneInvoice ? "Sin proveedor" : toText(supplierNameSnapshot),
    compraId: id,
    valor: total,
    producto: product,
    fecha: toText(date),
    estadoPago: standaloneInvoice ? "Factura sin proveedor" : toText(purchase.paymentStatus),
    archivo: numberPath(`${supplierFolder}/${purchaseFolder}/${fileName || "factura.pdf"}`, taken),
  };
}

/** Formats a time by the device's clock, such as "2026-12-31193000", or a day without a time, such as "2026-12-31". */
function describeTime(date: string | undefined): string {
  const time = date || new Date().toISOString();
  const day = toIsoDateText(time);
  if (day === time) return day;
  const clock = new Date(time);
  const parts = [clock.getHours(), clock.getMinutes(), clock.getSeconds()];
  return day + parts.map((part) => String(part).padStart(2, "0")).join("");
}

function toFolderName(text: string, fallback: string): string {
  const name = text
    .replace(/[^\w\s-]/g, "")
    .trim()
    .replace(/\s+/g, "-");
  return name || fallback;
}

/**
 * Numbers a path that is taken: "image.jpg", "image-2.jpg" and so on. Capital letters make no difference, since some
 * systems ignore them.
 */
function numberPath(path: string, taken: ReadonlySet<string>): string {
  const [, name = path, extension = ""] = /^(.*?)(\.[^./]*)?$/s.exec(path) ?? [];
  let numbered = path;
  for (let number = 2; taken.has(numbered.toLowerCase()); number++) numbered = `${name}-${number}${extension}`;
  return numbered;
}

const COLUMNS = ["proveedor", "compraId", "valor", "producto", "fecha", "estadoPago", "archivo"] as const;

/**
 * Builds the archive's index, as a table for people and as data for programs. A Colombian spreadsheet takes "10.4" for a
 * text and leaves it out of its sums, so the table has whole pesos.
 */
export function buildIndexFiles(rows: readonly InvoiceIndexRow[]): { name: string; data: string }[] {
  const table = rows.map((row) => ({ ...row, valor: Math.round(row.valor) }));
  const lines = writeCsv(table.map((row) => COLUMNS.map((column) => row[column])));
  return [
    { name: "indice.csv", data: `${COLUMNS.join(",")}\n${lines}` },
    { name: "indice.json", data: JSON.stringify(rows, null, 2) },
  ];
}
