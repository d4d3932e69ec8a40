import { getProductBarcodeEntries, sumQuantities } from "../../core/rules/productCodes";
import { sumStock } from "../../pos/stock/lineMatching";
import { isComponentGroupItem } from "./itemKinds";
import type { InventoryProduct } from "./productRecord";

type StockedItem = Pick<InventoryProduct, "stock" | "barcodes">;

/** The stock that an edited product is saved with. Its variants have theirs already. */
export function computeProductStock(edited: InventoryProduct, opened?: InventoryProduct): number {
  if (isComponentGroupItem(edited)) return sumStock(edited.componentItems ?? []);
  if (edited.variants?.length) return sumStock(edited.variants);
  // What can be sold follows from the components.
  if (edited.componentStockEnabled) return 0;
  return computeOwnStock(edited, opened);
}

/**
 * Units under codes replace the typed figure. Of what was opened with codes, the units without one stay besides: they
 * came with a delivery, and the editor doesn't show them.
 */
export function computeOwnStock(edited: StockedItem, opened: StockedItem = {}): number {
  const entries = getProductBarcodeEntries(edited);
  if (!entries.length) return readStock(edited);
  const openedEntries = getProductBarcodeEntries(opened);
  const uncoded = openedEntries.length ? Math.max(0, readStock(opened) - sumQuantities(openedEntries)) : 0;
  return sumQuantities(entries) + uncoded;
}

function readStock({ stock }: { stock?: number }): number {
  return Number(stock) || 0;
}
