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

/** Units under codes replace the typed figure. Of what was opened with codes, the units without one stay besides. */
export function computeOwnStock(edited: StockedItem, opened?: StockedItem | null): number {
  const entries = getProductBarcodeEntries(edited);
  if (!entries.length) return readStock(edited);
  return roundStock(sumQuantities(entries) + countUncodedUnits(opened, edited));
}

/**
 * Beside units with codes of their own: they came with a delivery, or were there before the first code was linked. All that
 * they can carry is the main code. Once somebody makes it one of the several, they are counted there.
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
