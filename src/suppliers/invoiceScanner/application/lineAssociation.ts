import { isComponentGroupItem } from "../../../goods/model/itemKinds";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { InvoiceDraftLine } from "../../invoiceReader/draftLine";
import type { InvoiceDirection } from "../../invoiceReader/limits";
import type { InvoiceLineMapping } from "../scannerPanel";
import { listStockParts } from "./invoiceProducts";
import { readPackageUnits } from "./packagedLines";

/** A change of a line's product. Choosing another product removes what was confirmed for the one before. */
type MappingChange = Partial<InvoiceLineMapping>;

const UNCONFIRMED = { associationConfirmed: false, codesConfirmed: false, matchAmbiguous: false };
const UNPACKED = { unitsPerPackage: "1", wasPackage: false };
const BY_HAND = { matchType: "manual", matchConfidence: 1, matchReason: "Seleccion manual" } as const;
const UNMATCHED = { matchType: "unmatched", matchConfidence: 0, matchReason: "Sin coincidencia" } as const;

export const CREATE_PRODUCT: MappingChange = {
  productId: "",
  variantId: "",
  componentId: "",
  createNewExplicit: true,
  ...UNCONFIRMED,
  ...UNPACKED,
  matchType: "new",
  matchConfidence: 1,
  matchReason: "Producto nuevo",
};

export function chooseProduct(productId: string): MappingChange {
  const place = { productId, variantId: "", componentId: "", createNewExplicit: false };
  return { ...place, ...UNCONFIRMED, ...UNPACKED, ...(productId ? BY_HAND : UNMATCHED) };
}

export function chooseStockPart(product: InventoryProduct, partId: string): MappingChange {
  const place = isComponentGroupItem(product) ? { componentId: partId } : { variantId: partId };
  return { ...place, ...UNCONFIRMED, ...(partId && BY_HAND) };
}

export const confirmAssociation = (associationConfirmed: boolean): MappingChange =>
  associationConfirmed ? { associationConfirmed } : { associationConfirmed, codesConfirmed: false };

export const hasChosenProduct = ({ productId, createNewExplicit }: InvoiceLineMapping): boolean =>
  createNewExplicit || productId !== "";

export const hasCode = ({ sku, barcode }: Pick<InvoiceDraftLine, "sku" | "barcode">): boolean =>
  sku !== "" || barcode !== "";

/** Whether the product gets the line's codes. Those of a package aren't its units'. */
export const givesCodes = (line: InvoiceDraftLine, mapping: InvoiceLineMapping): boolean =>
  hasCode(line) && readPackageUnits(mapping) === 1;

/** The questions about a line, in the order in which they are answered. Nothing is recorded until all of them are. */
export type OpenQuestion = "product" | "part" | "association" | "codes";

export function findOpenQuestion(
  line: InvoiceDraftLine,
  mapping: InvoiceLineMapping,
  product: InventoryProduct | undefined,
  direction: InvoiceDirection,
): OpenQuestion | undefined {
  const { associationConfirmed, codesConfirmed, createNewExplicit, variantId, componentId } = mapping;
  if (!createNewExplicit) {
    // Another device may have deleted the product meanwhile.
    if (!product) return "product";
    const parts = listStockParts(product, direction);
    if (parts.length > 0 && !parts.some(({ id }) => id === variantId || id === componentId)) return "part";
  }
  if (!associationConfirmed) return "association";
  return givesCodes(line, mapping) && !codesConfirmed ? "codes" : undefined;
}
