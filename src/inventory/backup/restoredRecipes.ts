import { normalizeSearchText } from "../../core/rules/search";
import { firstText } from "../../core/rules/text";
import { renameComponentGroups } from "../../goods/model/componentGroupIds";
import type { ComponentItem, ComponentRequirement, InventoryProduct } from "../../goods/model/productRecord";

/**
 * Adapts restored recipes to the store. Recipes refer to component groups and to the components in them. If the store
 * already has such a group, or if the group gets a new id, the recipes must refer to that one. Otherwise the dishes
 * couldn't be sold.
 */
export function createRecipeLinks() {
  const groupIds = new Map<unknown, string>();
  const componentIds = new Map<string, string>();
  const getKey = (groupId: unknown, componentId: unknown) => `${firstText(groupId)}/${firstText(componentId)}`;

  function renameComponents(product: InventoryProduct, requirements: readonly ComponentRequirement[]) {
    return requirements.map((requirement) => {
      const groupId = firstText(requirement.groupId, requirement.componentGroupId, product.componentGroupId);
      const componentId = componentIds.get(getKey(groupId, requirement.componentId));
      return componentId ? { ...requirement, componentId } : requirement;
    });
  }

  return {
    hasId: (id: string) => groupIds.has(id),
    /** `present` is the store's own product that takes the place of the one in the file. */
    link(product: InventoryProduct, targetId: string, present?: InventoryProduct): void {
      groupIds.set(product.id, targetId);
      const byName = new Map((present?.componentItems ?? []).map((item) => [normalizeSearchText(item.name), item]));
      for (const item of product.componentItems ?? []) {
        const namesake = byName.get(normalizeSearchText(item.name));
        if (namesake) componentIds.set(getKey(product.id, getComponentId(item)), getComponentId(namesake));
      }
    },
    relink(product: InventoryProduct): InventoryProduct {
      const rename = <Holder extends { componentRequirements?: ComponentRequirement[] }>(holder: Holder): Holder => {
        const { componentRequirements } = holder;
        if (!componentRequirements) return holder;
        return { ...holder, componentRequirements: renameComponents(product, componentRequirements) };
      };
      const { variants } = product;
      return renameComponentGroups(
        { ...rename(product), ...(variants && { variants: variants.map(rename) }) },
        groupIds,
      );
    },
  };
}

const getComponentId = ({ id, componentId, name }: ComponentItem) => firstText(id, componentId, name);
