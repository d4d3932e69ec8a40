import type { InvoiceDocumentType, InvoiceParty } from "./invoiceDraft";
import { findXmlElement, findXmlElements, readXmlAttribute, readXmlElementText, readXmlText } from "./xmlElements";

/** The names of a line's element in each kind of electronic invoice, the usual kind first. */
export const ublLineNames = ["InvoiceLine", "CreditNoteLine", "DebitNoteLine"];

const DOCUMENT_TYPES: Partial<Record<string, InvoiceDocumentType>> = {
  creditnote: "credit-note",
  debitnote: "debit-note",
};

export function getUblDocumentType({ localName }: Element): InvoiceDocumentType {
  return DOCUMENT_TYPES[localName.toLowerCase()] ?? "invoice";
}

/** The tax office's codes for a discount and for a corrected price. The others take goods back, or the whole invoice. */
const PRICE_CORRECTIONS = ["3", "4"];

/** Returns true for a credit note that says that it only lowers a price. */
export function lowersPrice(header: ParentNode): boolean {
  const reasons = findXmlElements(header, ["DiscrepancyResponse"]);
  return (
    reasons.length > 0 &&
    reasons.every((reason) => PRICE_CORRECTIONS.includes(readXmlElementText(reason, ["ResponseCode"])))
  );
}

/** The tax office's code for what is paid later. */
const ON_CREDIT = "2";

/** Reads whether the invoice is to be paid later, and until which day. */
export function readUblCredit(header: ParentNode): { isOnCredit: boolean; dueDate: string } {
  const means = findXmlElements(header, ["PaymentMeans"]);
  const credit = means.find((each) => readXmlElementText(each, ["ID"]) === ON_CREDIT) ?? null;
  const [dueDate = ""] = /^\d{4}-\d\d-\d\d/.exec(readXmlElementText(credit, ["PaymentDueDate"])) ?? [];
  return { isOnCredit: credit !== null, dueDate };
}

/** Copies the part of the document before its lines, so that a line's number can't be read as the document's. */
export function copyUblHeader(document: Element, firstLine: Element | undefined): ParentNode {
  if (!firstLine) return document;
  const header = document.ownerDocument.createRange();
  header.setStart(document, 0);
  header.setEndBefore(firstLine);
  return header.cloneContents();
}

/**
 * Reads a party's name and tax id. A company's name stands in the register's element, and a person's often only in the
 * party itself.
 */
export function readUblParty(header: ParentNode, partyNames: readonly string[]): InvoiceParty {
  const party = findXmlElement(header, partyNames);
  const taxScheme = findXmlElement(party, ["PartyTaxScheme"]) ?? party;
  const legalEntity = findXmlElement(party, ["PartyLegalEntity"]) ?? party;
  const name =
    readXmlElementText(legalEntity, ["RegistrationName"]) ||
    readXmlElementText(findXmlElement(party, ["PartyName"]), ["Name"]) ||
    readXmlElementText(taxScheme, ["RegistrationName"]);
  return { taxId: readXmlElementText(taxScheme, ["CompanyID", "ID"], 80), name };
}

/**
 * Reads the document's unique code. It can have other codes beside it, and some issuers don't tell which is which, so
 * the first one is used then.
 */
export function readUblCufe(header: ParentNode): string {
  const codes = findXmlElements(header, ["UUID"]);
  const named = codes.find((code) => {
    const scheme = ["schemeID", "schemeName"].map((name) => readXmlAttribute(code, name)).join(" ");
    return /CUFE|CUDE/i.test(scheme);
  });
  return readXmlText(named ?? codes[0] ?? null, 180);
}

/** The tax office's name for the issuer's own list of codes. They stand on no package. */
const ISSUERS_LIST = "999";
/** Lists whose codes name a class of goods, and not one product. */
const LISTS_OF_CLASSES = ["001", "020"];

/** Reads the supplier's own code for a product, and the barcode on its package. */
export function readUblItemCodes(item: Element): { sku: string; barcode: string } {
  const findCode = (name: string) => findXmlElement(findXmlElement(item, [name]), ["ID"]);
  const sku = readXmlText(findCode("SellersItemIdentification"), 120);
  const standard = findCode("StandardItemIdentification");
  const list = readXmlAttribute(standard, "schemeID");
  const code = LISTS_OF_CLASSES.includes(list) ? "" : readXmlText(standard, 120);
  return list === ISSUERS_LIST ? { sku: sku || code, barcode: "" } : { sku, barcode: code };
}

/** Returns the currency of the first amount that names one. */
export function readXmlCurrency(...amounts: (Element | null)[]): string {
  const currencies = amounts.map((amount) => readXmlAttribute(amount, "currencyID").toUpperCase());
  return currencies.find((currency) => /^[A-Z]{3}$/.test(currency)) ?? "COP";
}
