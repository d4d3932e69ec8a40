import type { InventoryPlanEntry } from "./inventoryPlan";
import type { StockPatch } from "./stockFields";

/**
 * What left with an order or came back with a void, as their records keep it. The parts of a product carry their pictures,
 * which together can be larger than a document may be: the change would be refused.
 */
export function describeMovedStock(inventoryPlan: readonly InventoryPlanEntry[]): InventoryPlanEntry[] {
  return inventoryPlan.map(({ productId, before, after }) => ({
    productId,
    before: leaveOutPictures(before),
    after: leaveOutPictures(after),
  }));
}

function leaveOutPictures({ variants, componentItems, ...patch }: StockPatch): StockPatch {
  return {
    ...patch,
    ...(variants && { variants: variants.map(({ image: _, images: __, ...variant }) => variant) }),
    ...(componentItems && { componentItems: componentItems.map(({ image: _, images: __, ...item }) => item) }),
  };
}
