import { writeCsv } from "../../core/rules/csv";
import { roundMoney } from "../../core/rules/money";
import { firstText, toText } from "../../core/rules/text";
import { toIsoDateText } from "../../ui/controls/calendarDates";
import type { SupplierPurchaseRecord } from "../purchases";
import { normalizeSupplierText, noSupplierFolderName } from "../supplierRecord";

/** What the archive's index says of an invoice. */
export interface InvoiceIndexRow {
  proveedor: string;
  compraId: string;
  valor: number;
  producto: string;
  fecha: string;
  estadoPago: string;
  archivo: string;
}

/** Where the file of a purchase stands in the archive. `taken` are the paths before it: another one gets a number. */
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
  // Other devices wrote the name: a path in it would lead out of its folder when somebody unpacks.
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

/** By the shop's own clock: "2026-12-31193000", or the day alone. */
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

/** "image.jpg", "image-2.jpg" … Some systems take capital letters for the same. */
function numberPath(path: string, taken: ReadonlySet<string>): string {
  const [, name = path, extension = ""] = /^(.*?)(\.[^./]*)?$/s.exec(path) ?? [];
  let numbered = path;
  for (let number = 2; taken.has(numbered.toLowerCase()); number++) numbered = `${name}-${number}${extension}`;
  return numbered;
}

const COLUMNS = ["proveedor", "compraId", "valor", "producto", "fecha", "estadoPago", "archivo"] as const;

/** The archive's table of contents, for a spreadsheet and for programs. */
export function buildIndexFiles(rows: readonly InvoiceIndexRow[]): { name: string; data: string }[] {
  const lines = writeCsv(rows.map((row) => COLUMNS.map((column) => row[column])));
  return [
    { name: "indice.csv", data: `${COLUMNS.join(",")}\n${lines}` },
    { name: "indice.json", data: JSON.stringify(rows, null, 2) },
  ];
}
