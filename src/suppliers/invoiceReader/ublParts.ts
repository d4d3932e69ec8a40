import type { InvoiceDocumentType, InvoiceParty } from "./invoiceDraft";
import { findXmlElement, findXmlElements, readXmlAttribute, readXmlElementText, readXmlText } from "./xmlElements";

/** What each kind of electronic invoice calls its lines, the usual kind first. */
export const ublLineNames = ["InvoiceLine", "CreditNoteLine", "DebitNoteLine"];

const DOCUMENT_TYPES: Partial<Record<string, InvoiceDocumentType>> = {
  creditnote: "credit-note",
  debitnote: "debit-note",
};

export function getUblDocumentType({ localName }: Element): InvoiceDocumentType {
  return DOCUMENT_TYPES[localName.toLowerCase()] ?? "invoice";
}

/** What stands before the lines, so that a line's number never passes for the document's. */
export function copyUblHeader(document: Element, firstLine: Element | undefined): ParentNode {
  if (!firstLine) return document;
  const header = document.ownerDocument.createRange();
  header.setStart(document, 0);
  header.setEndBefore(firstLine);
  return header.cloneContents();
}

/** A shop's name stands in the register's part, a person's often only in the party itself. */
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

/** The document's unique code. Other codes stand beside it, and some issuers don't say which is which. */
export function readUblCufe(header: ParentNode): string {
  const codes = findXmlElements(header, ["UUID"]);
  const named = codes.find((code) => {
    const scheme = ["schemeID", "schemeName"].map((name) => readXmlAttribute(code, name)).join(" ");
    return /CUFE|CUDE/i.test(scheme);
  });
  return readXmlText(named ?? codes[0] ?? null, 180);
}

/** Of the first amount that names one. */
export function readXmlCurrency(...amounts: (Element | null)[]): string {
  const currencies = amounts.map((amount) => readXmlAttribute(amount, "currencyID").toUpperCase());
  return currencies.find((currency) => /^[A-Z]{3}$/.test(currency)) ?? "COP";
}
