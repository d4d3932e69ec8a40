import type { InvoiceDocumentType, InvoiceParty } from "./invoiceDraft";
import {
  extractXmlText,
  findXmlElement,
  findXmlElements,
  findXmlTag,
  readXmlAttribute,
  readXmlElementText,
  type XmlElement,
} from "./xmlText";

/** What each kind of electronic invoice calls its lines, the usual kind first. */
export const ublLineNames = ["InvoiceLine", "CreditNoteLine", "DebitNoteLine"];

export function detectUblDocumentType(xml: string): InvoiceDocumentType {
  if (findXmlTag(xml, ["CreditNote"]) >= 0) return "credit-note";
  return findXmlTag(xml, ["DebitNote"]) >= 0 ? "debit-note" : "invoice";
}

/** What stands before the lines, so that a line's number never passes for the document's. */
export function sliceUblHeader(xml: string): string {
  const firstLine = findXmlTag(xml, ublLineNames);
  return firstLine < 0 ? xml : xml.slice(0, firstLine);
}

/** A shop's name stands in the register's part, a person's often only in the party itself. */
export function readUblParty(xml: string, partyNames: readonly string[]): InvoiceParty {
  const party = findXmlElement(xml, partyNames)?.content ?? "";
  const taxScheme = findXmlElement(party, ["PartyTaxScheme"])?.content ?? party;
  const legalEntity = findXmlElement(party, ["PartyLegalEntity"])?.content ?? party;
  const partyName = findXmlElement(party, ["PartyName"])?.content ?? "";
  const name =
    readXmlElementText(legalEntity, ["RegistrationName"]) ||
    readXmlElementText(partyName, ["Name"]) ||
    readXmlElementText(taxScheme, ["RegistrationName"]);
  return { taxId: readXmlElementText(taxScheme, ["CompanyID", "ID"], 80), name };
}

/** The document's unique code. Other codes stand beside it, and some issuers don't say which is which. */
export function readUblCufe(xml: string): string {
  const codes = findXmlElements(xml, ["UUID"]);
  const named = codes.find(({ attributes }) => {
    const scheme = ["schemeID", "schemeName"].map((name) => readXmlAttribute(attributes, name)).join(" ");
    return /CUFE|CUDE/i.test(scheme);
  });
  return extractXmlText((named ?? codes[0])?.content ?? "", 180);
}

/** Of the first amount that names one. */
export function readXmlCurrency(...amounts: (XmlElement | null | undefined)[]): string {
  const currencies = amounts.map((amount) => readXmlAttribute(amount?.attributes ?? "", "currencyID").toUpperCase());
  return currencies.find((currency) => /^[A-Z]{3}$/.test(currency)) ?? "COP";
}
