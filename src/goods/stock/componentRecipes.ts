import { parseNonNegative } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray, firstText, toText } from "../../core/rules/text";
import type { ComponentRequirement, InventoryProduct, ProductVariant } from "../model/productRecord";
import { readId } from "./inventoryReferences";
import type { StockLine } from "./lineMatching";

/** A recipe's line as any version has written it. */
interface StoredRequirement extends Partial<ComponentRequirement> {
  id?: string;
  groupName?: string;
}

/** What a line of the cart needs, as it is kept with the sale. */
interface RecipeLine extends ComponentRequirement {
  groupId: string;
}

/** The recipe as the inventory shows and saves it. */
export function normalizeComponentRequirements(requirements: unknown): ComponentRequirement[] {
  return readRequirements(requirements, toAmount).map(
    ({ groupId, groupName, componentId, componentName, quantity }) => ({
      ...(groupId && { groupId, componentGroupId: groupId }),
      ...(groupName && { componentGroupNameSnapshot: groupName, componentGroupName: groupName }),
      componentId,
      ...(componentName && { componentName, name: componentName }),
      quantity,
    }),
  );
}

/** The recipe as a sale reads it: it also takes quantities that were stored as they were typed ("1,5"). */
export function normalizeRecipeLines(requirements: unknown): RecipeLine[] {
  return readRequirements(requirements, parseNonNegative).map(
    ({ groupId, groupName, componentId, componentName, quantity }) => ({
      groupId,
      componentGroupId: groupId,
      componentGroupNameSnapshot: groupName,
      componentId,
      componentName,
      name: componentName,
      quantity,
    }),
  );
}

function readRequirements(requirements: unknown, readQuantity: (quantity: unknown) => number) {
  return (asArray(requirements) as StoredRequirement[])
    .map((stored) => {
      const componentName = firstText(stored.componentName, stored.name);
      return {
        groupId: firstText(stored.groupId, stored.componentGroupId),
        groupName: firstText(stored.componentGroupNameSnapshot, stored.componentGroupName, stored.groupName),
        componentId: firstText(stored.componentId, stored.id, componentName),
        componentName,
        quantity: readQuantity(stored.quantity),
      };
    })
    .filter(({ componentId, quantity }) => componentId && quantity > 0);
}

type ComponentFields = Pick<
  StockLine,
  "componentStockEnabled" | "componentGroupId" | "componentGroupIds" | "componentRequirements"
>;

export function isComponentStockEnabled(record: ComponentFields, otherwise?: boolean): boolean {
  return record.componentStockEnabled ?? otherwise === true;
}

export function collectComponentGroupIds(product: InventoryProduct, line: ComponentFields): string[] {
  const ids = [
    ...listGroupIds(line),
    ...listGroupIds(product),
    ...(product.variants ?? []).flatMap((variant) => listRecipeGroupIds(variant.componentRequirements)),
  ];
  return [...new Set(ids.map((id) => toText(id).trim()).filter(Boolean))];
}

function listGroupIds(record: ComponentFields & { componentGroup?: unknown }): (string | undefined)[] {
  return [
    ...(record.componentGroupIds ?? []),
    record.componentGroupId,
    readId(record.componentGroup),
    ...listRecipeGroupIds(record.componentRequirements),
  ];
}

function listRecipeGroupIds(requirements: readonly ComponentRequirement[] | undefined): (string | undefined)[] {
  return (requirements ?? []).map((requirement) => requirement.groupId || requirement.componentGroupId);
}

/** The group for recipe lines that name none of their own. */
export function getPrimaryComponentGroupId(
  product: InventoryProduct,
  line: ComponentFields & { componentGroup?: unknown } = {},
): string {
  return firstText(
    line.componentGroupId,
    readId(line.componentGroup),
    line.componentGroupIds?.[0],
    product.componentGroupId,
    product.componentGroupIds?.[0],
    readId(product.componentGroup),
  );
}

/** Whether selling the line takes from components, and not from the product's own units. */
export function usesComponentStock(product: InventoryProduct, line: StockLine, variant?: ProductVariant): boolean {
  const isEnabled = line.componentStockEnabled ?? isComponentStockEnabled(variant ?? {}, product.componentStockEnabled);
  return isEnabled && collectComponentGroupIds(product, line).length > 0;
}

/** The recipe that was agreed with the line comes first, then the variant's, then the product's. */
export function getRecipeLinesForLine(
  product: InventoryProduct,
  line: ComponentFields,
  variant?: ProductVariant,
): RecipeLine[] {
  return normalizeRecipeLines(
    line.componentRequirements ?? variant?.componentRequirements ?? product.componentRequirements,
  );
}

/** Whether somebody decided that nothing is needed. That differs from a recipe that was never written. */
export function hasExplicitEmptyRecipe(line: ComponentFields, variant?: ProductVariant): boolean {
  return [line.componentRequirements, variant?.componentRequirements].some(
    (requirements) => Array.isArray(requirements) && normalizeRecipeLines(requirements).length === 0,
  );
}
