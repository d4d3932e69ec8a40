/*
 * Brings a product's links to its component groups up to date against the given inventory. The
 * product's own references are resolved first, because the first id found becomes the fallback for
 * recipe lines, on the product and on its variants, that name no group themselves. Both levels go
 * through one lookup that accepts component groups only. The result is a relinked copy with a
 * patch of the link fields, or the untouched input when nothing changed.
 */
import { isValidDocumentId } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { ComponentRequirement, InventoryProduct } from "../model/productRecord";
import { isComponentGroupRecord, resolveInventoryReference } from "./inventoryReferences";

type Inventory = readonly InventoryProduct[];

/** The fields by which a product names the groups that its components come from. */
type ComponentGroupLinks = Pick<
  InventoryProduct,
  "componentGroupId" | "componentGroupIds" | "componentGroupNameSnapshot" | "componentRequirements" | "variants"
>;

/**
 * Older records name their groups by name or path, and get the groups' ids here. An unknown id stays, since its group
 * may be new to this device. A name counts only where there is no id, since groups are renamed.
 */
export function relinkProductComponentGroups<Record extends ComponentGroupLinks>(
  product: Record,
  inventory: Inventory,
): { product: Record; patch?: ComponentGroupLinks } {
  const groupIds = resolveGroupIds(product, inventory);
  const groupId = groupIds[0] ?? "";
  const relink = (lines: ComponentRequirement[]) => lines.map((line) => relinkRequirement(line, inventory, groupId));
  // A field enters the patch only if there is something to put in it, so without a resolved group
  // the stored group fields of the product stay as they are.
  const patch: ComponentGroupLinks = {
    ...(groupId && { componentGroupId: groupId, componentGroupIds: groupIds }),
    ...(product.componentRequirements && { componentRequirements: relink(product.componentRequirements) }),
    ...(product.variants && {
      variants: product.variants.map((variant) =>
        variant.componentRequirements
          ? { ...variant, componentRequirements: relink(variant.componentRequirements) }
          : variant,
      ),
    }),
  };
  const relinked = { ...product, ...patch };
  // A line that already holds the resolved values keeps its keys in their places under the spread,
  // so both texts are equal and no patch is reported.
  return describeLinks(relinked) === describeLinks(product) ? { product } : { product: relinked, patch };
}

function resolveGroupIds(product: ComponentGroupLinks, inventory: Inventory): string[] {
  const references = [product.componentGroupId, ...(product.componentGroupIds ?? [])].filter(Boolean);
  const ids = references.length
    ? references.map((reference) => resolveComponentGroupId(inventory, reference) || firstText(reference))
    : [resolveComponentGroupId(inventory, product.componentGroupNameSnapshot)];
  // The set keeps the order of first appearance, so a valid componentGroupId stays in front and
  // serves as the fallback for the recipe lines.
  return [...new Set(ids.filter(isValidDocumentId))];
}

function relinkRequirement(
  line: ComponentRequirement & { id?: string; groupName?: string },
  inventory: Inventory,
  productGroupId: string,
): ComponentRequirement {
  const ownId = firstText(line.groupId, line.componentGroupId);
  const ownName = firstText(line.componentGroupNameSnapshot, line.componentGroupName, line.groupName);
  // With "g1" as the product's group, an unknown own id "g9" stays "g9", while a line with only a
  // name that finds nothing gets "g1".
  const groupId = resolveComponentGroupId(inventory, ownId || ownName) || ownId || productGroupId;
  const componentName = firstText(line.componentName, line.name);
  return {
    ...line,
    ...(groupId && { groupId, componentGroupId: groupId }),
    componentId: firstText(line.componentId, line.id, componentName),
    ...(componentName && { componentName, name: componentName }),
  };
}

function resolveComponentGroupId(inventory: Inventory, reference = ""): string {
  if (!reference) return "";
  const { product } = resolveInventoryReference({
    activeInventory: inventory,
    reference,
    preferredType: "componentGroup",
  });
  // A reference that leads to an ordinary product counts as not found, so no recipe is linked to
  // it.
  return product && isComponentGroupRecord(product) ? firstText(product.id) : "";
}

function describeLinks({ componentGroupId, componentGroupIds, componentRequirements, variants }: ComponentGroupLinks) {
  return JSON.stringify([
    componentGroupId ?? "",
    componentGroupIds,
    componentRequirements,
    variants?.map((variant) => variant.componentRequirements),
  ]);
}
