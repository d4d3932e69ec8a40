/*
 * Lists the components of group records whose stock is at or below a threshold. Each group is
 * spread into one alert per component, then alerts without a component key or above the limit are
 * dropped, and the rest are sorted by stock, group name and component name.
 */
import { isComponentGroupItem } from "../model/itemKinds";
import type { InventoryProduct } from "../model/productRecord";
import { getComponentItemKey, readPlainStock } from "./componentStock";

const DEFAULT_THRESHOLD = 20;

/** A component that runs out, in the form in which products that run out are listed. */
export interface LowComponentAlert {
  id: string;
  alertType: "component";
  componentId: string;
  componentName: string;
  groupId: string;
  groupName: string;
  name: string;
  image: string;
  stock: number;
  /**
   * Same value as stock.
   */
  effectiveStock: number;
}

/** The scarcest first. */
export function getLowComponentAlerts({
  inventoryItems,
  threshold = DEFAULT_THRESHOLD,
}: {
  inventoryItems: readonly InventoryProduct[];
  threshold?: number;
}): LowComponentAlert[] {
  // The default parameter covers only undefined; NaN and Infinity fall back to 20 here.
  const limit = Number.isFinite(threshold) ? threshold : DEFAULT_THRESHOLD;
  // The limit is inclusive: at 20, a stock of 20 is listed and 21 is not. Sorting works on the new
  // array from flatMap, so the caller's inventory keeps its order.
  return inventoryItems
    .filter(isComponentGroupItem)
    .flatMap(listComponents)
    .filter(({ componentId, stock }) => componentId && stock <= limit)
    .sort(
      (a, b) =>
        a.stock - b.stock || a.groupName.localeCompare(b.groupName) || a.componentName.localeCompare(b.componentName),
    );
}

function listComponents(group: InventoryProduct): LowComponentAlert[] {
  return (group.componentItems ?? []).map((item) => {
    const componentId = getComponentItemKey(item);
    const componentName = item.name || "Componente";
    const stock = readPlainStock(item);
    // The group is part of the id, so one component key used in two groups gives two distinct
    // alerts.
    return {
      id: `component-alert:${group.id || group.name}:${componentId}`,
      alertType: "component",
      componentId,
      componentName,
      groupId: group.id,
      groupName: group.name || "Grupo de componentes",
      name: componentName,
      image: item.image || item.images?.[0] || "",
      stock,
      effectiveStock: stock,
    };
  });
}
