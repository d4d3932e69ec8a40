import { getSellableInventory } from "../sale/editedTransaction";
import type { PosData } from "../sale/posShell";
import { usePosSale, usePosShell } from "./PosSaleProvider";

/** Selects from what can be sold now: the store's own list, with the units that the sale on the screen has taken before. */
export function useSellableInventory<Selected>(select: (inventory: PosData["activeInventory"]) => Selected): Selected {
  const editingLayaway = usePosSale((sale) => sale.editingLayaway);
  const loadedCatalogOrder = usePosSale((sale) => sale.loadedCatalogOrder);
  const loadedCatalogOrderId = usePosSale((sale) => sale.loadedCatalogOrderId);
  const takers = { editingLayaway, loadedCatalogOrder, loadedCatalogOrderId };
  return usePosShell(({ data }) => select(getSellableInventory(takers, data)));
}

export const everything = (inventory: PosData["activeInventory"]) => inventory;
