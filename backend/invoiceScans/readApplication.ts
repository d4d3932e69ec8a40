import { asArray, toText } from "../../src/core/rules/text";
import { invoiceReaderLimits } from "../../src/suppliers/invoiceReader/limits";
import type { InvoiceApplyLine, InvoiceApplyRequest } from "../../src/suppliers/invoiceScanner/scanRequests";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import type { PlainRecord } from "../firestore/values";
import { readText, requireRecords } from "../plainData";
import { readScanId } from "./scannedInvoices";

/** A reviewed invoice whose numbers, days and choices have been checked. */
export type InvoiceApplication = Pick<
  InvoiceApplyRequest,
  "scanId" | "mode" | "totals" | "invoice" | "supplierId" | "accountingAction" | "dueDate"
> &
  Pick<InvoiceApplyRequest, "reconcileTargetType" | "reconcileTargetId"> & { lines: ApplicationLine[] };

export type ApplicationLine = Pick<
  InvoiceApplyLine,
  | "lineId"
  | "productId"
  | "variantId"
  | "componentId"
  | "createNewExplicit"
  | "productName"
  | "sku"
  | "barcode"
  | "quantity"
  | "unitPrice"
  | "discount"
  | "taxAmount"
  | "unitsPerPackage"
  | "packageCodes"
>;

export function readApplication(request: PlainRecord): InvoiceApplication {
  const scanId = readScanId(request);
  if (request.confirmed !== true) throw refuse("Confirma la factura antes de aplicarla.");
  const mode = readChoice(request, "mode", ["inbound", "inventory_only", "prepare_pos", "reconcile"]);
  const direction = readChoice(request, "direction", ["inbound", "outbound"]);
  if ((mode === "inbound") !== (direction === "inbound")) {
    throw refuse("Lo que se hace con la factura no corresponde a su dirección.");
  }
  const lines = requireRecords(request, "lines");
  if (lines.length === 0) throw refuse("La factura no tiene productos.");
  if (lines.length > invoiceReaderLimits.maxLines) {
    throw refuse(`La factura supera ${invoiceReaderLimits.maxLines} lineas y no puede truncarse.`);
  }
  const accountingAction = readChoice(request, "accountingAction", ["payable", "finance", "none"]);
  const dueDate = readText(request, "dueDate");
  if (accountingAction === "payable" && !isDay(dueDate)) throw refuse("Escribe la fecha de vencimiento de la deuda.");
  return {
    scanId,
    mode,
    dueDate,
    lines: lines.map(readLine),
    accountingAction: mode === "inbound" ? accountingAction : "none",
    totals: readTotals(readMember(request, "totals")),
    invoice: readInvoice(readMember(request, "invoice")),
    supplierId: readText(request, "supplierId"),
    reconcileTargetType: readChoice(request, "reconcileTargetType", ["sale", "order"]),
    reconcileTargetId: readText(request, "reconcileTargetId"),
  };
}

function readLine(line: PlainRecord, position: number): ApplicationLine {
  const where = `la línea ${position + 1}`;
  const [sku, barcode] = [readText(line, "sku"), readText(line, "barcode")];
  const read = {
    lineId: readText(line, "lineId"),
    productName: readText(line, "productName"),
    sku,
    barcode,
    productId: readText(line, "productId"),
    variantId: readText(line, "variantId"),
    componentId: readText(line, "componentId"),
    createNewExplicit: line.createNewExplicit === true,
    quantity: readAmount(line, "quantity", where),
    unitPrice: readAmount(line, "unitPrice", where),
    discount: readAmount(line, "discount", where),
    taxAmount: readAmount(line, "taxAmount", where),
    ...(line.unitsPerPackage !== undefined && readPackage(line, where)),
  };
  if (read.quantity === 0) throw refuse(`La cantidad de ${where} debe ser mayor que cero.`);
  if (read.discount > read.quantity * read.unitPrice + TOLERANCE)
    throw refuse(`El descuento de ${where} no es válido.`);
  const isNamed = read.createNewExplicit ? !read.productId && read.productName !== "" : read.productId !== "";
  if (line.associationConfirmed !== true || !isNamed) throw refuse(`Confirma a qué producto corresponde ${where}.`);
  if ((sku || barcode) && line.codesConfirmed !== true) throw refuse(`Confirma el código de ${where}.`);
  return read;
}

function readPackage(line: PlainRecord, where: string): Pick<ApplicationLine, "unitsPerPackage" | "packageCodes"> {
  const unitsPerPackage = readAmount(line, "unitsPerPackage", where);
  if (unitsPerPackage < 1) throw refuse(`Escribe cuántas unidades trae ${where}.`);
  return { unitsPerPackage, packageCodes: asArray(line.packageCodes).map(toText) };
}

/** The difference in pesos that is accepted, since printed amounts are rounded. */
const TOLERANCE = 2;

function readTotals(totals: PlainRecord): InvoiceApplication["totals"] {
  const read = (name: string) => readAmount(totals, name, "los totales");
  return { subtotal: read("subtotal"), discount: read("discount"), tax: read("tax"), total: read("total") };
}

function readInvoice(invoice: PlainRecord): InvoiceApplication["invoice"] {
  const issuer = readMember(invoice, "issuer");
  return {
    documentType: readChoice(invoice, "documentType", ["invoice", "credit-note", "debit-note"]),
    documentNumber: readText(invoice, "documentNumber"),
    issueDate: readText(invoice, "issueDate"),
    currency: readText(invoice, "currency"),
    cufe: readText(invoice, "cufe"),
    issuer: { name: readText(issuer, "name"), taxId: readText(issuer, "taxId") },
  };
}

function readMember(record: PlainRecord, name: string): PlainRecord {
  const value = record[name];
  if (isRecord(value)) return value;
  throw refuse("La factura llegó incompleta. Vuelve a capturarla.");
}

function readAmount(record: PlainRecord, name: string, where: string): number {
  const value = record[name];
  if (typeof value === "number" && Number.isFinite(value) && value >= 0) return value;
  throw refuse(`Hay un valor que no es válido en ${where}.`);
}

function readChoice<Choice extends string>(record: PlainRecord, name: string, choices: readonly Choice[]): Choice {
  const choice = choices.find((each) => each === record[name]);
  if (choice) return choice;
  throw refuse("La factura llegó incompleta. Vuelve a capturarla.");
}

export const isDay = (text: string) => /^\d{4}-\d\d-\d\d$/.test(text) && !Number.isNaN(Date.parse(text));

const refuse = (message: string) => new ServiceError("INVALID_ARGUMENT", message);
