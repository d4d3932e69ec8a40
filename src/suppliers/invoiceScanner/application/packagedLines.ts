import { roundStock } from "../../../goods/stock/availableStock";
import type { InvoiceDraftLine } from "../../invoiceReader/draftLine";
import type { InvoiceDraft } from "../../invoiceReader/invoiceDraft";
import { getPurchasePlaceKey, type PurchasePlace } from "../../purchaseChoices";
import type { LearnedProductAssociation } from "../matchProducts";
import { normalizeMatchText } from "../matchText";
import { recallPackageUnits } from "../packageUnits";
import type { InvoiceLineMapping } from "../scannerPanel";
import type { InvoiceApplyLine } from "../scanRequests";

type Document = Pick<InvoiceDraft, "direction" | "documentType" | "lowersPrice">;

/** Suppliers write of packages, also in the notes for what goes back to them. A store's own invoices name what it sells. */
export const mayNamePackages = ({ direction, documentType, lowersPrice }: Document): boolean =>
  direction === "inbound" || (documentType === "credit-note" && !lowersPrice);

/** Returns the lines' products with the units that such a line has brought before. */
export function recallPackages(
  draft: Document & Pick<InvoiceDraft, "lines">,
  mappings: readonly InvoiceLineMapping[],
  learned: readonly LearnedProductAssociation[],
): readonly InvoiceLineMapping[] {
  if (!mayNamePackages(draft)) return mappings;
  const packed = learned.filter(({ unitsPerPackage = 1 }) => unitsPerPackage > 1);
  const answers = new Map(packed.map((association) => [describeGoods(association.alias, association), association]));
  return mappings.map((mapping, index) => {
    const line = draft.lines[index];
    const answer = line && answers.get(describeGoods(line.description, mapping));
    if (!answer) return mapping;
    const units = recallPackageUnits(answer, line.unitPrice ?? 0);
    return { ...mapping, wasPackage: true, unitsPerPackage: String(units) };
  });
}

const describeGoods = (name: string, place: PurchasePlace) =>
  `${normalizeMatchText(name)}\n${getPurchasePlaceKey(place)}`;

/** Notes the units that a line's package brings. One answer is enough for packages that stand on several lines, or come free. */
export function notePackageUnits(
  lines: readonly InvoiceDraftLine[],
  mappings: readonly InvoiceLineMapping[],
  { index, unitsPerPackage }: { index: number; unitsPerPackage: string },
): readonly InvoiceLineMapping[] {
  const describe = (place: number) => describeGoods(lines[place]?.description ?? "", mappings[place] ?? NOWHERE);
  const isSame = (place: number) =>
    describe(place) === describe(index) && [lines[index]?.unitPrice, 0, null].includes(lines[place]?.unitPrice);
  return mappings.map((mapping, place) =>
    place === index || isSame(place) ? { ...mapping, unitsPerPackage, wasPackage: true } : mapping,
  );
}

const NOWHERE: PurchasePlace = { productId: "" };

export const readPackageUnits = ({ unitsPerPackage }: Pick<InvoiceLineMapping, "unitsPerPackage">): number =>
  Math.max(1, Number(unitsPerPackage) || 1);

/** Counts a line in the store's units. Its total stays, and its codes remain the package's. */
export function unpackLine(line: InvoiceApplyLine, unitsPerPackage: number): InvoiceApplyLine {
  if (line.createNewExplicit) return line;
  if (unitsPerPackage === 1) return { ...line, unitsPerPackage };
  const unitPrice = line.unitPrice / unitsPerPackage;
  return {
    ...line,
    unitsPerPackage,
    packageCodes: [line.sku, line.barcode].filter(Boolean),
    sku: "",
    barcode: "",
    applyCodesExplicit: false,
    quantity: roundStock(line.quantity * unitsPerPackage),
    unitPrice,
    unitCost: unitPrice,
  };
}
