import type { InventoryPlanEntry } from "./inventoryPlan";
import type { StockPatch } from "./stockFields";

/**
 * What came back with a void, as its records keep it. The parts of a product carry their pictures, which together can be
 * larger than a document may be: the void would be refused.
 */
export function describeReturnedStock(inventoryPlan: readonly InventoryPlanEntry[]): InventoryPlanEntry[] {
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
