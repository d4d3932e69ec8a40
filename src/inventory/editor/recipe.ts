import { toText } from "../../core/rules/text";
import type { ComponentRequirement, ProductVariant } from "../../goods/model/productRecord";
import type { ProductForm } from "./productForm";

type Requirements = readonly ComponentRequirement[];

/**
 * The groups that a product and all of its variants take from. What a recipe took from a group that isn't chosen any more
 * goes with it, and without any group each has a stock of its own again.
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

/** A line of an old recipe that names no group can only mean the one that there is. */
export function keepGroups(requirements: Requirements = [], groupIds: readonly string[]): ComponentRequirement[] {
  return requirements.filter((line) => {
    const groupId = readGroupId(line);
    return groupId ? groupIds.includes(groupId) : groupIds.length === 1;
  });
}

export function toggleGroup(groupIds: readonly string[], id: string): string[] {
  return groupIds.includes(id) ? groupIds.filter((other) => other !== id) : [...groupIds, id];
}

/** Where a recipe takes something from. */
interface ComponentPlace {
  groupId: string;
  componentId: string;
}

/** How much of a component goes into each unit sold; 0 for none. */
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
