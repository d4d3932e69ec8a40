import { capitalizeWords } from "../../core/rules/text";
import type { ProductEditorInputs } from "./productEditor";
import { blankProductForm, type SupplyGroup } from "./productForm";
import { findNamesake } from "./saveChecks";
import { buildCreation, buildEdit } from "./saveProduct";

/**
 * Saves a restaurant's new supplies on the device, even without a network. From there they go to the cloud like
 * products. An attempt that failed may have saved them already, and then the next one corrects them.
 */
export async function createSupplyGroup(
  { id, name, componentItems }: SupplyGroup,
  inputs: ProductEditorInputs,
): Promise<void> {
  if (!inputs.restaurantMode || !inputs.canEdit || !inputs.storeId) throw new Error("inventory-write-locked");
  if (findNamesake(name, inputs.inventory, id)) throw new Error("inventory-duplicate-name");
  const supplies = componentItems.map((item) => ({ ...item, name: capitalizeWords(item.name) }));
  const form = { ...blankProductForm, inventoryItemType: "component_group", name, componentItems: supplies } as const;
  const kept = inputs.inventory.find((product) => product.id === id);
  const change = kept ? buildEdit(form, kept, inputs) : buildCreation(form, inputs, id);
  const { queued } = await inputs.queueInventoryProductSync(change);
  if (!queued) throw new Error("inventory-product-not-queued");
}
