/** A sample of an electronic invoice, as Colombian suppliers send it. */
export interface UblInvoiceSample {
  kind: keyof typeof KINDS;
  number: string;
  /** The day of issue as yyyy-mm-dd. */
  issueDate: string;
  /** The document's unique code with 96 hexadecimal digits. An empty text leaves it out. */
  cufe: string;
  supplier: UblPartySample;
  customer: UblPartySample;
  lines: UblLineSample[];
  /** The code of the tax office that says why a note was written: "1" and "2" take goods back, "3" and "4" lower a price. */
  reason?: string;
  /** The tax office's code for how it is paid ("1" at once, "2" later), and until when. */
  payment?: { code: string; dueDate?: string };
  /** A charge in pesos on the whole invoice, such as freight or a tip. */
  charge?: number;
}

interface UblPartySample {
  taxId: string;
  name: string;
}

export interface UblLineSample {
  description: string;
  quantity: number;
  /** The price of a unit without taxes. */
  unitPrice: number;
  /** The code of the unit: "94" is a piece, "KGM" a kilogram, "MTR" a metre. */
  unit?: string;
  /** The supplier's own code for the product. */
  sku?: string;
  barcode?: string;
  /** The tax office's name for the list that the barcode is from: "010" has those of packages. */
  barcodeList?: string;
  /** A discount in pesos on the whole line. */
  discount?: number;
  /** A charge in pesos on the whole line, such as packing or a deposit. */
  charge?: number;
  /** The rates in percent, by kind of tax. */
  taxes?: Partial<Record<TaxKind, number>>;
}

const KINDS = {
  invoice: { element: "Invoice", line: "InvoiceLine", quantity: "InvoicedQuantity", total: "LegalMonetaryTotal" },
  "credit-note": {
    element: "CreditNote",
    line: "CreditNoteLine",
    quantity: "CreditedQuantity",
    total: "LegalMonetaryTotal",
  },
  "debit-note": {
    element: "DebitNote",
    line: "DebitNoteLine",
    quantity: "DebitedQuantity",
    total: "RequestedMonetaryTotal",
  },
} as const;

/** IVA is the sales tax. INC is the tax on meals, drinks and telephones. */
const TAX_CODES = { IVA: "01", INC: "04" };
type TaxKind = keyof typeof TAX_CODES;

export const sampleCufe = "3f9a".repeat(24);

/** Goods for 150.000 less 8.000, with 22.800 of IVA and 1.760 of INC: 166.560 to pay. */
const sampleInvoice: UblInvoiceSample = {
  kind: "invoice",
  number: "FE-1042",
  issueDate: "2026-03-02",
  cufe: sampleCufe,
  supplier: { taxId: "900123456", name: "Distribuidora El Sol S.A.S." },
  customer: { taxId: "1020304050", name: "Tienda La Esquina" },
  lines: [
    {
      description: "Cable dúplex 2x12",
      sku: "CAB-12",
      barcode: "7701234567897",
      unit: "MTR",
      quantity: 40,
      unitPrice: 3_000,
      taxes: { IVA: 19 },
    },
    {
      description: "Café molido 500 g",
      sku: "CAF-5",
      quantity: 2,
      unitPrice: 15_000,
      discount: 8_000,
      taxes: { INC: 8 },
    },
  ],
};

export function buildUblInvoice(changes: Partial<UblInvoiceSample> = {}): string {
  const invoice = { ...sampleInvoice, ...changes };
  const { element, total } = KINDS[invoice.kind];
  const subtotal = sum(invoice.lines.map(getLineTotal));
  const { charge = 0 } = invoice;
  const withTaxes = subtotal + sum(listTaxes(invoice.lines).map(({ amount }) => amount));
  return `<?xml version="1.0" encoding="UTF-8" standalone="no"?>
<${element} xmlns="urn:oasis:names:specification:ubl:schema:xsd:${element}-2" xmlns:cac="urn:oasis:names:specification:ubl:schema:xsd:CommonAggregateComponents-2" xmlns:cbc="urn:oasis:names:specification:ubl:schema:xsd:CommonBasicComponents-2" xmlns:ext="urn:oasis:names:specification:ubl:schema:xsd:CommonExtensionComponents-2">
  <ext:UBLExtensions><ext:UBLExtension><ext:ExtensionContent/></ext:UBLExtension></ext:UBLExtensions>
  <cbc:UBLVersionID>UBL 2.1</cbc:UBLVersionID>
  <cbc:ID>${escapeXml(invoice.number)}</cbc:ID>
  ${invoice.cufe && `<cbc:UUID schemeID="1" schemeName="${invoice.kind === "invoice" ? "CUFE" : "CUDE"}-SHA384">${invoice.cufe}</cbc:UUID>`}
  <cbc:IssueDate>${invoice.issueDate}</cbc:IssueDate>
  <cbc:DocumentCurrencyCode>COP</cbc:DocumentCurrencyCode>
  ${invoice.reason ? `<cac:DiscrepancyResponse><cbc:ReferenceID>FE-1</cbc:ReferenceID><cbc:ResponseCode>${invoice.reason}</cbc:ResponseCode></cac:DiscrepancyResponse>` : ""}
  <cac:AccountingSupplierParty>${writeParty(invoice.supplier)}</cac:AccountingSupplierParty>
  <cac:AccountingCustomerParty>${writeParty(invoice.customer)}</cac:AccountingCustomerParty>
  ${writePayment(invoice.payment)}
  ${writeTaxes(invoice.lines)}
  <cac:${total}>
    ${writeAmount("LineExtensionAmount", subtotal)}
    ${writeAmount("TaxInclusiveAmount", withTaxes)}
    ${charge ? writeAmount("ChargeTotalAmount", charge) : ""}
    ${writeAmount("PayableAmount", withTaxes + charge)}
  </cac:${total}>
  ${invoice.lines.map((line, index) => writeLine(line, index + 1, invoice.kind)).join("\n  ")}
</${element}>`;
}

/**
 * Wraps the signed invoice in the container in which the buyer receives it. The container has a number and parties of
 * its own.
 */
export function buildAttachedDocument(invoiceXml: string): string {
  return `<?xml version="1.0" encoding="utf-8"?>
<AttachedDocument xmlns="urn:oasis:names:specification:ubl:schema:xsd:AttachedDocument-2" xmlns:cac="urn:oasis:names:specification:ubl:schema:xsd:CommonAggregateComponents-2" xmlns:cbc="urn:oasis:names:specification:ubl:schema:xsd:CommonBasicComponents-2">
  <cbc:ID>Contenedor-77</cbc:ID>
  <cbc:IssueDate>2026-03-05</cbc:IssueDate>
  <cac:SenderParty>${writeParty({ taxId: "800999999", name: "Operador de facturación" })}</cac:SenderParty>
  <cac:Attachment><cac:ExternalReference>
    <cbc:Description><![CDATA[${invoiceXml.replaceAll("]]>", "]]]]><![CDATA[>")}]]></cbc:Description>
  </cac:ExternalReference></cac:Attachment>
</AttachedDocument>`;
}

function writeParty({ taxId, name }: UblPartySample): string {
  const text = escapeXml(name);
  return `<cac:Party>
    <cac:PartyName><cbc:Name>${text}</cbc:Name></cac:PartyName>
    <cac:PartyTaxScheme>
      <cbc:RegistrationName>${text}</cbc:RegistrationName>
      <cbc:CompanyID schemeID="4" schemeName="31">${taxId}</cbc:CompanyID>
      <cac:TaxScheme><cbc:ID>01</cbc:ID><cbc:Name>IVA</cbc:Name></cac:TaxScheme>
    </cac:PartyTaxScheme>
    <cac:PartyLegalEntity><cbc:RegistrationName>${text}</cbc:RegistrationName></cac:PartyLegalEntity>
  </cac:Party>`;
}

const writePayment = (payment: UblInvoiceSample["payment"]) =>
  payment
    ? `<cac:PaymentMeans><cbc:ID>${payment.code}</cbc:ID><cbc:PaymentMeansCode>10</cbc:PaymentMeansCode>${payment.dueDate ? `<cbc:PaymentDueDate>${payment.dueDate}</cbc:PaymentDueDate>` : ""}</cac:PaymentMeans>`
    : "";

function writeLine(line: UblLineSample, number: number, kind: UblInvoiceSample["kind"]): string {
  const { line: element, quantity } = KINDS[kind];
  const { sku, barcode, barcodeList, unit = "94" } = line;
  return `<cac:${element}>
    <cbc:ID>${number}</cbc:ID>
    <cbc:${quantity} unitCode="${unit}">${line.quantity.toFixed(6)}</cbc:${quantity}>
    ${writeAmount("LineExtensionAmount", getLineTotal(line))}
    ${writeAllowance(false, line.discount)}
    ${writeAllowance(true, line.charge)}
    ${writeTaxes([line])}
    <cac:Item>
      <cbc:Description>${escapeXml(line.description)}</cbc:Description>
      ${writeCode("SellersItemIdentification", sku)}
      ${writeCode("StandardItemIdentification", barcode, barcodeList)}
    </cac:Item>
    <cac:Price>${writeAmount("PriceAmount", line.unitPrice)}<cbc:BaseQuantity unitCode="${unit}">1.000000</cbc:BaseQuantity></cac:Price>
  </cac:${element}>`;
}

const writeAllowance = (isCharge: boolean, amount?: number) =>
  amount
    ? `<cac:AllowanceCharge><cbc:ID>1</cbc:ID><cbc:ChargeIndicator>${isCharge}</cbc:ChargeIndicator>${writeAmount("Amount", amount)}</cac:AllowanceCharge>`
    : "";

const writeCode = (element: string, code?: string, list?: string) =>
  code
    ? `<cac:${element}><cbc:ID${list ? ` schemeID="${list}"` : ""}>${escapeXml(code)}</cbc:ID></cac:${element}>`
    : "";

/** Writes the total of each kind of tax, for the document or for a line. */
function writeTaxes(lines: readonly UblLineSample[]): string {
  return listTaxes(lines)
    .map(({ kind, amount }) => {
      const written = writeAmount("TaxAmount", amount);
      const scheme = `<cac:TaxScheme><cbc:ID>${TAX_CODES[kind]}</cbc:ID><cbc:Name>${kind}</cbc:Name></cac:TaxScheme>`;
      const category = `<cac:TaxCategory>${scheme}</cac:TaxCategory>`;
      return `<cac:TaxTotal>${written}<cac:TaxSubtotal>${written}${category}</cac:TaxSubtotal></cac:TaxTotal>`;
    })
    .join("\n  ");
}

function listTaxes(lines: readonly UblLineSample[]) {
  const kinds = Object.keys(TAX_CODES) as TaxKind[];
  const taxes = kinds.map((kind) => {
    const amounts = lines.map((line) => (getLineTotal(line) * (line.taxes?.[kind] ?? 0)) / 100);
    return { kind, amount: sum(amounts) };
  });
  return taxes.filter(({ amount }) => amount > 0);
}

const getLineTotal = ({ quantity, unitPrice, discount = 0, charge = 0 }: UblLineSample) =>
  quantity * unitPrice - discount + charge;
const sum = (amounts: readonly number[]) => amounts.reduce((total, amount) => total + amount, 0);
const writeAmount = (element: string, amount: number) =>
  `<cbc:${element} currencyID="COP">${amount.toFixed(2)}</cbc:${element}>`;
const escapeXml = (text: string) => text.replaceAll("&", "&amp;").replaceAll("<", "&lt;");
