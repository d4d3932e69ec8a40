import { capitalizeWords } from "../../core/rules/text";
import type { ProductEditorInputs } from "./productEditor";
import { blankProductForm, type ProductForm } from "./productForm";
import { isNameTaken } from "./saveChecks";
import { buildCreation } from "./saveProduct";

/** Keeps a restaurant's new supplies on the device, from where it goes to the cloud as products do, and answers its id. */
export async function createSupplyGroup(
  { name, componentItems }: Pick<ProductForm, "name" | "componentItems">,
  inputs: ProductEditorInputs,
): Promise<string> {
  if (!inputs.restaurantMode || !inputs.canEdit || !inputs.storeId) throw new Error("inventory-write-locked");
  if (isNameTaken(name, inputs.inventory)) throw new Error("inventory-duplicate-name");
  const supplies = componentItems.map((item) => ({ ...item, name: capitalizeWords(item.name) }));
  const form = { ...blankProductForm, inventoryItemType: "component_group", name, componentItems: supplies } as const;
  const creation = buildCreation(form, inputs);
  const { queued } = await inputs.queueInventoryProductSync(creation);
  if (!queued) throw new Error("inventory-product-not-queued");
  return creation.product.id;
}
