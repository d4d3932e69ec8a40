import { roundToCents } from "./amounts";
import {
  assertInvoiceLineLimit,
  buildInvoiceFieldReading,
  type InvoiceDraftLine,
  type InvoiceFieldReading,
  normalizeInvoiceDraftLine,
} from "./draftLine";
import { computeInvoiceFingerprint } from "./fingerprint";
import type { ReadingOptions } from "./invoiceAnalyzer";
import { type InvoiceDraft, normalizeInvoiceDraft } from "./invoiceDraft";
import { type InvoiceDirection, invoiceDirections, invoiceReaderLimits } from "./limits";
import { isConsistentLine } from "./lines/lineAmounts";
import {
  detectUblDocumentType,
  readUblCufe,
  readUblParty,
  readXmlCurrency,
  sliceUblHeader,
  ublLineNames,
} from "./ublParts";
import {
  findXmlElement,
  findXmlElements,
  findXmlTag,
  parseXmlNumber,
  readXmlAttribute,
  readXmlElementNumber,
  readXmlElementText,
  type XmlElement,
  xmlSafetyPatterns,
} from "./xmlText";

const SOURCE = "ubl-xml";
const CONFIDENCE = 0.99;
const INCOMPLETE = "El XML no contiene una factura UBL completa con identificación y productos.";

/** Each would hold the others' parts, so the rarer kinds come first. */
const documentNames = ["CreditNote", "DebitNote", "Invoice"];

export async function readUblInvoiceFile(
  file: File,
  { direction }: Pick<ReadingOptions, "direction"> = {},
): Promise<InvoiceDraft> {
  const sourceBytes = new Uint8Array(await file.arrayBuffer());
  const xml = decodeInvoiceXmlBytes(sourceBytes);
  const draft = await parseUblInvoice(xml, { fileName: file.name, direction, originalFile: file, sourceBytes });
  if (draft.lines.length === 0 || !(draft.documentNumber || draft.cufe)) throw new Error(INCOMPLETE);
  return draft;
}

const DECLARED_BYTES = 240;
const WESTERN = "windows-1252";
const ENCODINGS: Partial<Record<string, string>> = {
  "utf-8": "utf-8",
  utf8: "utf-8",
  "iso-8859-1": WESTERN,
  [WESTERN]: WESTERN,
};

function decodeInvoiceXmlBytes(bytes: Uint8Array<ArrayBuffer>): string {
  const beginning = new TextDecoder(WESTERN).decode(bytes.subarray(0, DECLARED_BYTES));
  const [, declared = "utf-8"] = /<\?xml[^>]*?\sencoding\s*=\s*["']([^"']*)["']/i.exec(beginning) ?? [];
  const encoding = ENCODINGS[declared.toLowerCase()];
  if (!encoding) throw new Error(`La codificación XML ${declared.toLowerCase()} no es compatible.`);
  return new TextDecoder(encoding).decode(bytes);
}

/** Refuses whatever could do more than be read, before anything is. */
function assertSafeInvoiceXml(xml: string): string {
  if (!xml.trim()) throw new Error("El XML está vacío.");
  if (xml.length > invoiceReaderLimits.maxTextCharacters) {
    throw new Error("El XML supera el límite seguro de procesamiento.");
  }
  if (xmlSafetyPatterns.declaration.test(xml)) {
    throw new Error("El XML contiene declaraciones externas no permitidas.");
  }
  if (xmlSafetyPatterns.entity.test(xml)) throw new Error("El XML contiene entidades no permitidas.");
  if (findXmlTag(xml, [...documentNames, "AttachedDocument"]) < 0) {
    throw new Error("El XML no corresponde a una factura electrónica UBL compatible.");
  }
  return xml;
}

/**
 * The invoice itself, also out of the container in which it comes to the buyer. One that never ends was cut off on its way,
 * and some of its products with it.
 */
function extractUblDocument(xml: string): string {
  const document = findXmlElement(xml, documentNames);
  if (!document) throw new Error(INCOMPLETE);
  // A literal text inside the container's own had to be split where it ends.
  return document.raw.replaceAll("]]]]><![CDATA[>", "]]>");
}

interface UblSource {
  fileName?: string;
  direction?: InvoiceDirection;
  originalFile?: File | null;
  sourceBytes?: Uint8Array<ArrayBuffer> | null;
}

export async function parseUblInvoice(
  xml: string,
  { fileName = "factura.xml", direction = invoiceDirections.INBOUND, originalFile, sourceBytes }: UblSource = {},
): Promise<InvoiceDraft> {
  const document = extractUblDocument(assertSafeInvoiceXml(xml));
  const head = readHead(sliceUblHeader(document));
  const lineElements = assertInvoiceLineLimit(findXmlElements(document, ublLineNames));
  const lines = readLines(lineElements);
  const { currency, totals } = readTotals(cutOut(document, lineElements));
  const { cufe, documentNumber, issuer, issueDate } = head;
  return normalizeInvoiceDraft({
    ...head,
    source: { kind: SOURCE, fileName, mimeType: "application/xml", pageCount: 1, textMode: "structured" },
    direction,
    fingerprint: await computeInvoiceFingerprint({
      cufe,
      documentNumber,
      issueDate,
      issuerTaxId: issuer.taxId,
      total: totals.total,
      bytes: sourceBytes,
      text: xml,
    }),
    documentType: detectUblDocumentType(document),
    currency,
    lines,
    totals,
    confidence: lines.length > 0 ? CONFIDENCE : 0.8,
    fields: {
      documentNumber: toReading(documentNumber),
      issueDate: toReading(issueDate),
      issuerName: toReading(issuer.name),
      issuerTaxId: toReading(issuer.taxId),
      total: toReading(totals.total),
    },
    warnings: [
      lines.length === 0 && "El XML no contiene líneas de productos reconocibles.",
      !cufe && "No se encontró CUFE/CUDE; la deduplicación usará los demás datos de la factura.",
    ].filter(Boolean),
    originalFile,
  });
}

const toReading = (value: InvoiceFieldReading["value"]) =>
  buildInvoiceFieldReading(value, { confidence: CONFIDENCE, source: SOURCE });

function readHead(header: string) {
  return {
    documentNumber: readXmlElementText(header, ["ID"], 120),
    issueDate: readXmlElementText(header, ["IssueDate"], 20),
    cufe: readUblCufe(header),
    issuer: readUblParty(header, ["AccountingSupplierParty", "SellerSupplierParty"]),
    customer: readUblParty(header, ["AccountingCustomerParty", "BuyerCustomerParty"]),
  };
}

/** Of the document without its lines, whose amounts have the same names. */
function readTotals(rest: string) {
  const monetary = findXmlElement(rest, ["LegalMonetaryTotal", "RequestedMonetaryTotal"])?.content ?? rest;
  const subtotal = findXmlElement(monetary, ["LineExtensionAmount", "TaxExclusiveAmount"]);
  const total = findXmlElement(monetary, ["PayableAmount", "TaxInclusiveAmount"]);
  const taxes = listTaxAmounts(rest);
  return {
    currency: readXmlCurrency(total, subtotal, ...taxes),
    totals: {
      subtotal: subtotal && parseXmlNumber(subtotal.content),
      discount: readXmlElementNumber(monetary, ["AllowanceTotalAmount"]) ?? 0,
      tax: sumAmounts(taxes),
      charges: readXmlElementNumber(monetary, ["ChargeTotalAmount"]) ?? 0,
      total: total && parseXmlNumber(total.content),
    },
  };
}

/** Each kind of tax, such as IVA and INC, has a total of its own. Its first amount is the whole; its parts follow. */
function listTaxAmounts(xml: string): XmlElement[] {
  const totals = findXmlElements(xml, ["TaxTotal"]);
  return totals.flatMap(({ content }) => findXmlElement(content, ["TaxAmount"]) ?? []);
}

function sumAmounts(amounts: readonly XmlElement[]): number {
  return roundToCents(amounts.reduce((sum, { content }) => sum + (parseXmlNumber(content) ?? 0), 0));
}

/** Some issuers give all lines one number; the review tells lines apart by it. */
function readLines(elements: readonly XmlElement[]): InvoiceDraftLine[] {
  const taken = new Set<string>();
  return elements.map(({ content }, index) => {
    const line = readUblInvoiceLine(content, index + 1);
    const id = taken.has(line.id) ? nameLine(index + 1) : line.id;
    taken.add(id);
    return { ...line, id };
  });
}

const nameLine = (number: number) => `xml-line-${number}`;

function readUblInvoiceLine(line: string, number: number): InvoiceDraftLine {
  const item = findXmlElement(line, ["Item"])?.content ?? line;
  const readCode = (name: string) => readXmlElementText(findXmlElement(item, [name])?.content ?? "", ["ID"], 120);
  const quantity = findXmlElement(line, ["InvoicedQuantity", "CreditedQuantity", "DebitedQuantity"]);
  const { discounts, charges } = readAllowances(line);
  const read = normalizeInvoiceDraftLine({
    id: readXmlElementText(line, ["ID"], 120) || nameLine(number),
    sku: readCode("SellersItemIdentification"),
    barcode: readCode("StandardItemIdentification"),
    description: readXmlElementText(item, ["Description"]) || readXmlElementText(item, ["Name"]),
    quantity: quantity && parseXmlNumber(quantity.content),
    unit: quantity && readXmlAttribute(quantity.attributes, "unitCode"),
    unitPrice: readXmlElementNumber(findXmlElement(line, ["Price"])?.content ?? "", ["PriceAmount"]),
    discount: discounts,
    tax: sumAmounts(listTaxAmounts(line)),
    lineTotal: readXmlElementNumber(line, ["LineExtensionAmount"]),
    confidence: CONFIDENCE,
    source: SOURCE,
  });
  return spreadCharges(read, charges);
}

/** Both stand among each other. */
function readAllowances(line: string): { discounts: number; charges: number } {
  const sumUp = (isCharge: boolean) =>
    sumAmounts(
      findXmlElements(line, ["AllowanceCharge"])
        .filter(({ content }) => isCharge === /^true$/i.test(readXmlElementText(content, ["ChargeIndicator"])))
        .flatMap(({ content }) => findXmlElement(content, ["Amount"]) ?? []),
    );
  return { discounts: sumUp(false), charges: sumUp(true) };
}

/** What a line charges besides its price is paid for its units, where its total has it. */
function spreadCharges(line: InvoiceDraftLine, charges: number): InvoiceDraftLine {
  const { quantity, unitPrice } = line;
  if (!charges || !quantity || unitPrice === null) return line;
  const charged = { ...line, unitPrice: Math.round((unitPrice + charges / quantity) * 10_000) / 10_000 };
  return isConsistentLine(charged) ? charged : line;
}

function cutOut(text: string, elements: readonly XmlElement[]): string {
  let place = 0;
  const kept = elements.map(({ start, raw }) => {
    const before = text.slice(place, start);
    place = start + raw.length;
    return before;
  });
  return kept.join(" ") + text.slice(place);
}
