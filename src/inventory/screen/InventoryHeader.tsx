import { useDeferredValue } from "react";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import type { DishNotes } from "../../goods/menu/dishRecipe";
import { isProductHiddenInAnyChannel } from "../../goods/model/productChannelVisibility";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { CategoryFilterBar } from "./CategoryFilterBar";
import { type InventoryTasks, InventoryToolbar } from "./InventoryToolbar";
import { summarizeInventoryAlerts } from "./inventoryAlerts";
import { getInventoryTexts } from "./inventoryTexts";
import { useAlertBump } from "./useAlertBump";
import type { InventoryView } from "./useInventoryView";

interface InventoryHeaderProps extends InventoryTasks, DishNotes {
  restaurantMode: boolean;
  canEdit: boolean;
  inventory: readonly InventoryProduct[];
  /** All products except component groups. */
  products: readonly InventoryProduct[];
  stockAlertThreshold: number;
  view: InventoryView;
  onOpenAlerts: () => void;
  onOpenComponentGroups: () => void;
  onOpenCreate: () => void;
}

/** Shows what can be done with the inventory, and which part of it is listed. */
export function InventoryHeader({
  inventory,
  restaurant,
  products,
  stockAlertThreshold,
  view,
  ...toolbar
}: InventoryHeaderProps) {
  // The alerts are calculated after the list is drawn, because it must not wait for them.
  const alerts = summarizeInventoryAlerts({ inventory: useDeferredValue(inventory), restaurant }, stockAlertThreshold);
  return (
    <div className="border-line border-b bg-surface">
      <InventoryToolbar
        {...toolbar}
        searchTerm={view.searchTerm}
        setSearchTerm={view.setSearchTerm}
        inventoryAlertsCount={alerts.count}
        inventoryAlertBump={useAlertBump(alerts.signature)}
        componentGroupsCount={inventory.length - products.length}
        hiddenProductsCount={useHiddenCount(products)}
      />
      <CategoryFilterBar
        texts={getInventoryTexts(toolbar.restaurantMode)}
        filter={view.categoryFilter}
        sortMode={view.sortMode}
        chooseSortMode={view.chooseSortMode}
      />
    </div>
  );
}

/** Counts hidden products after the list is drawn, because it must not wait for them. */
function useHiddenCount(products: readonly InventoryProduct[]): number {
  return countHidden(useDeferredValue(products));
}

const countHidden = rememberPerRecord(
  (products: readonly InventoryProduct[]) => products.filter(isProductHiddenInAnyChannel).length,
);
