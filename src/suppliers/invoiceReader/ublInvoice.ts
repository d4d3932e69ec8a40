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
  copyUblHeader,
  getUblDocumentType,
  lowersPrice,
  readUblCredit,
  readUblCufe,
  readUblItemCodes,
  readUblParty,
  readXmlCurrency,
  ublLineNames,
} from "./ublParts";
import {
  findXmlElement,
  findXmlElements,
  readXmlAttribute,
  readXmlElementNumber,
  readXmlElementText,
  readXmlNumber,
  readXmlText,
} from "./xmlElements";

const SOURCE = "ubl-xml";
const CONFIDENCE = 0.99;
const TOO_LARGE = "El XML supera el límite seguro de procesamiento.";
/** Suppliers also send other files, such as the tax office's answer. */
export const NO_INVOICE = "El XML no corresponde a una factura electrónica UBL compatible.";
const INCOMPLETE = "El XML no contiene una factura UBL completa con identificación y productos.";
const DAMAGED = `${INCOMPLETE} Pide al proveedor que lo envíe de nuevo, o carga el PDF de la factura.`;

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
  const xml = new TextDecoder(encoding).decode(bytes);
  return UNREADABLE_LETTER.test(xml) && !READABLE_LETTER.test(xml) ? new TextDecoder(WESTERN).decode(bytes) : xml;
}

/**
 * Some programs name one encoding and write in the other. Then none of the letters with accents can be read. A single
 * one was only cut in half.
 */
const UNREADABLE_LETTER = /\ufffd/;
const READABLE_LETTER = /[^\p{ASCII}\ufffd]/u;

/** Either of these makes an invoice unsafe to parse: they can refer to external content, or expand without end. */
const DECLARATION = /<!\s*(?:DOCTYPE|ENTITY)\b/i;
const ENTITY = /&(?!(?:amp|lt|gt|quot|apos);)[a-z][\w.-]*;/i;

/** Refuses unsafe content before anything is parsed. */
function assertSafeInvoiceXml(xml: string): string {
  if (!xml.trim()) throw new Error("El XML está vacío.");
  if (xml.length > invoiceReaderLimits.maxTextCharacters) throw new Error(TOO_LARGE);
  if (DECLARATION.test(xml)) {
    throw new Error("El XML contiene declaraciones externas no permitidas.");
  }
  if (ENTITY.test(xml)) throw new Error("El XML contiene entidades no permitidas.");
  if (!hasXmlTag(xml, [...documentNames, "AttachedDocument"])) {
    throw new Error(NO_INVOICE);
  }
  return xml;
}

function hasXmlTag(xml: string, names: readonly string[]): boolean {
  return new RegExp(String.raw`<(?:[\w.-]+:)?(?:${names.join("|")})(?=[\s/>])`, "i").test(xml);
}

/**
 * Returns the invoice's element. The buyer usually gets the invoice inside a container, as a text that has to be parsed
 * too.
 */
function openUblDocument(xml: string): Element {
  const parsed = parseXml(xml);
  const document =
    findXmlElement(parsed, documentNames) ?? findXmlElement(parseXml(findInnerXml(parsed)), documentNames);
  if (!document) throw new Error(INCOMPLETE);
  return document;
}

/** Ten times as many elements as the largest accepted invoice has. Each is visited some twenty times. */
const MOST_ELEMENTS = 100_000;

/**
 * Parses the text. An invoice without its end is refused, since it was cut off on its way and lacks some of its
 * products.
 */
function parseXml(xml: string): Document {
  // The XML declaration must come first, but some programs write an empty line before it.
  const parsed = new DOMParser().parseFromString(assertSafeInvoiceXml(xml).trim(), "application/xml");
  // Some browsers add the error to the part that they could parse.
  if (parsed.querySelector("parsererror")) throw new Error(DAMAGED);
  if (parsed.querySelectorAll("*").length > MOST_ELEMENTS) throw new Error(TOO_LARGE);
  return parsed;
}

function findInnerXml(container: Document): string {
  const texts = [...container.querySelectorAll("*")].filter((element) => !element.firstElementChild);
  const inner = texts.find(({ textContent }) => hasXmlTag(textContent, documentNames));
  if (!inner) throw new Error(INCOMPLETE);
  return inner.textContent;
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
  const document = openUblDocument(xml);
  const lineElements = assertInvoiceLineLimit(findXmlElements(document, ublLineNames));
  const header = copyUblHeader(document, lineElements[0]);
  const head = readHead(header);
  const documentType = getUblDocumentType(document);
  const lines = readLines(lineElements);
  // The lines are removed first, because their amounts have the same names as those of the document.
  for (const line of lineElements) line.remove();
  const { currency, totals } = readTotals(document);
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
    documentType,
    lowersPrice: documentType === "credit-note" && lowersPrice(header),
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

function readHead(header: ParentNode) {
  // The extensions come first, and can have ids and days of their own.
  const readOwn = (name: string, maxLength: number) =>
    readXmlText([...header.children].find(({ localName }) => localName.toLowerCase() === name) ?? null, maxLength);
  return {
    documentNumber: readOwn("id", 120),
    issueDate: readOwn("issuedate", 20),
    ...readUblCredit(header),
    cufe: readUblCufe(header),
    issuer: readUblParty(header, ["AccountingSupplierParty", "SellerSupplierParty"]),
    customer: readUblParty(header, ["AccountingCustomerParty", "BuyerCustomerParty"]),
  };
}

function readTotals(document: Element) {
  const monetary = findXmlElement(document, ["LegalMonetaryTotal", "RequestedMonetaryTotal"]) ?? document;
  const subtotal = findXmlElement(monetary, ["LineExtensionAmount", "TaxExclusiveAmount"]);
  const total = findXmlElement(monetary, ["PayableAmount", "TaxInclusiveAmount"]);
  const taxes = listTaxAmounts(document);
  return {
    currency: readXmlCurrency(total, subtotal, ...taxes),
    totals: {
      subtotal: readXmlNumber(subtotal),
      discount: readXmlElementNumber(monetary, ["AllowanceTotalAmount"]) ?? 0,
      tax: sumAmounts(taxes),
      charges: readXmlElementNumber(monetary, ["ChargeTotalAmount"]) ?? 0,
      total: readXmlNumber(total),
    },
  };
}

/**
 * Lists the total of each kind of tax, such as IVA and INC. The first amount in each element is the total, and its
 * parts follow.
 */
function listTaxAmounts(scope: ParentNode): Element[] {
  return findXmlElements(scope, ["TaxTotal"]).flatMap((total) => findXmlElement(total, ["TaxAmount"]) ?? []);
}

function sumAmounts(amounts: readonly Element[]): number {
  return roundToCents(amounts.reduce((sum, amount) => sum + (readXmlNumber(amount) ?? 0), 0));
}

/** Reads the lines and gives each a unique id, which the review needs. Some issuers give all lines the same number. */
function readLines(elements: readonly Element[]): InvoiceDraftLine[] {
  const taken = new Set<string>();
  return elements.map((element, index) => {
    const line = readUblInvoiceLine(element, index + 1);
    const id = taken.has(line.id) ? nameLine(index + 1) : line.id;
    taken.add(id);
    return { ...line, id };
  });
}

const nameLine = (number: number) => `xml-line-${number}`;

function readUblInvoiceLine(line: Element, number: number): InvoiceDraftLine {
  const item = findXmlElement(line, ["Item"]) ?? line;
  const quantity = findXmlElement(line, ["InvoicedQuantity", "CreditedQuantity", "DebitedQuantity"]);
  const { discounts, charges } = readAllowances(line);
  const read = normalizeInvoiceDraftLine({
    id: readXmlElementText(line, ["ID"], 120) || nameLine(number),
    ...readUblItemCodes(item),
    description: readXmlElementText(item, ["Description"]) || readXmlElementText(item, ["Name"]),
    quantity: readXmlNumber(quantity),
    unit: readXmlAttribute(quantity, "unitCode"),
    unitPrice: readXmlElementNumber(findXmlElement(line, ["Price"]), ["PriceAmount"]),
    discount: discounts,
    tax: sumAmounts(listTaxAmounts(line)),
    lineTotal: readXmlElementNumber(line, ["LineExtensionAmount"]),
    confidence: CONFIDENCE,
    source: SOURCE,
  });
  return spreadCharges(read, charges);
}

/** Adds up the discounts and the charges of a line. Both are in the same list. */
function readAllowances(line: Element): { discounts: number; charges: number } {
  const sumUp = (isCharge: boolean) =>
    sumAmounts(
      findXmlElements(line, ["AllowanceCharge"])
        .filter((entry) => isCharge === /^true$/i.test(readXmlElementText(entry, ["ChargeIndicator"])))
        .flatMap((entry) => findXmlElement(entry, ["Amount"]) ?? []),
    );
  return { discounts: sumUp(false), charges: sumUp(true) };
}

/** Adds the extra charges of a line to the price of its units, if the line's total includes them. */
function spreadCharges(line: InvoiceDraftLine, charges: number): InvoiceDraftLine {
  const { quantity, unitPrice } = line;
  if (!charges || !quantity || unitPrice === null) return line;
  const charged = { ...line, unitPrice: Math.round((unitPrice + charges / quantity) * 10_000) / 10_000 };
  return isConsistentLine(charged) ? charged : line;
}
