import { toText } from "../../core/rules/text";
import type { ComponentRequirement, ProductVariant } from "../../goods/model/productRecord";
import type { ProductForm } from "./productForm";

type Requirements = readonly ComponentRequirement[];

/**
 * Sets the groups from which a product and all its variants are made. What a recipe took from other groups is removed.
 * Without any group, the product and each variant have their own stock again.
 */
export function selectComponentGroups(form: ProductForm, groupIds: readonly string[]) {
  const componentGroupIds = [...new Set(groupIds.map((id) => id.trim()).filter(Boolean))];
  const componentStockEnabled = componentGroupIds.length > 0;
  const takeFrom = (variant: ProductVariant): ProductVariant => {
    const takesComponents = componentStockEnabled && (variant.componentStockEnabled ?? form.componentStockEnabled);
    if (!takesComponents) return { ...variant, componentStockEnabled: false, componentRequirements: [] };
    const componentRequirements = keepGroups(variant.componentRequirements, componentGroupIds);
    return { ...variant, componentStockEnabled: true, stock: 0, componentRequirements };
  };
  return {
    componentStockEnabled,
    componentGroupIds,
    componentRequirements: keepGroups(form.componentRequirements, componentGroupIds),
    variants: form.variants.map(takeFrom),
  } satisfies Partial<ProductForm>;
}

/**
 * Keeps the recipe lines of these groups. A line of an old recipe may name no group. It can only be meant for the
 * single one there is.
 */
export function keepGroups(requirements: Requirements = [], groupIds: readonly string[]): ComponentRequirement[] {
  return requirements.filter((line) => {
    const groupId = readGroupId(line);
    return groupId ? groupIds.includes(groupId) : groupIds.length === 1;
  });
}

export function toggleGroup(groupIds: readonly string[], id: string): string[] {
  return groupIds.includes(id) ? groupIds.filter((other) => other !== id) : [...groupIds, id];
}

/** A component and its group, from which a recipe takes something. */
interface ComponentPlace {
  groupId: string;
  componentId: string;
}

/** Returns how much of a component goes into each sold unit. Returns 0 if it isn't used. */
export function getConsumption(requirements: Requirements, place: ComponentPlace): number {
  return Number(requirements.find((line) => isAt(line, place))?.quantity) || 0;
}

export function setConsumption(
  requirements: Requirements,
  place: ComponentPlace,
  quantity: number,
): ComponentRequirement[] {
  const line = { ...place, componentGroupId: place.groupId, quantity };
  const others = requirements.filter((other) => !isAt(other, place));
  return quantity > 0 ? [...others, line] : others;
}

function isAt(line: ComponentRequirement & { id?: string }, { groupId, componentId }: ComponentPlace): boolean {
  return toText(line.componentId || line.id).trim() === componentId && (readGroupId(line) || groupId) === groupId;
}

function readGroupId({ groupId, componentGroupId }: ComponentRequirement): string {
  return toText(groupId || componentGroupId).trim();
}
