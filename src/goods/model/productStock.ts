import { getProductBarcodeEntries, sumQuantities } from "../../core/rules/productCodes";
import { roundStock, sumStock } from "../stock/availableStock";
import { isComponentGroupItem } from "./itemKinds";
import type { InventoryProduct, ProductCodeEntry } from "./productRecord";

/** A product or variant. */
export interface StockedItem {
  barcode?: string;
  stock?: number;
  barcodes?: readonly ProductCodeEntry[];
}

/** The stock that an edited product is saved with. Its variants have theirs already. */
export function computeProductStock(edited: InventoryProduct, opened?: InventoryProduct): number {
  if (isComponentGroupItem(edited)) return sumStock(edited.componentItems ?? []);
  if (edited.variants?.length) return sumStock(edited.variants);
  // What can be sold follows from the components.
  if (edited.componentStockEnabled) return 0;
  return computeOwnStock(edited, opened);
}

/**
 * Units under codes replace the typed figure. If the product was opened with codes, its units without a code are added.
 */
export function computeOwnStock(edited: StockedItem, opened?: StockedItem | null): number {
  const entries = getProductBarcodeEntries(edited);
  if (!entries.length) return readStock(edited);
  return roundStock(sumQuantities(entries) + countUncodedUnits(opened, edited));
}

/**
 * How many units have no code of their own, although others have: they came with a delivery, or were there before the
 * first code was linked. At most they carry the main code. Once somebody makes that one of the several codes, they are
 * counted under it.
 */
export function countUncodedUnits(opened: StockedItem | null | undefined, edited: StockedItem): number {
  const entries = opened ? getProductBarcodeEntries(opened) : [];
  if (!opened || entries.length === 0) return 0;
  const hasMainCode = ({ code }: { code: string }) => code === opened.barcode?.trim();
  const isCounted = !entries.some(hasMainCode) && getProductBarcodeEntries(edited).some(hasMainCode);
  return isCounted ? 0 : Math.max(0, roundStock(readStock(opened) - sumQuantities(entries)));
}

function readStock({ stock }: { stock?: number }): number {
  return Number(stock) || 0;
}
