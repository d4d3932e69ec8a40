import { normalizeSearchText } from "../../core/rules/search";
import { firstText } from "../../core/rules/text";
import { renameComponentGroups } from "../../goods/model/componentGroupIds";
import type { ComponentItem, ComponentRequirement, InventoryProduct } from "../../goods/model/productRecord";

/**
 * Recipes of a file name its groups of supplies and what lies in them. Where the store has such a group already, or gives one
 * a new id, they have to name that: else the dishes couldn't be sold.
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
    /** `present` is what the store has in its place. */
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
