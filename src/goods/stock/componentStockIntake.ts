/*
 * Turns received units of a composite product into additions to the component groups behind it.
 * The plan checks the quantity, the variant and each recipe line first, gathers the amounts per
 * group and component, and only then builds the raised groups as copies. Each update carries both
 * the finished group and the bare amounts, so the same amounts can also be added to another state
 * of the group. The inventory passed in is never modified.
 */
import { parseNonNegative } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import type { ComponentItem, InventoryProduct, ProductVariant } from "../model/productRecord";
import { roundStock } from "./availableStock";
import { getPrimaryComponentGroupId, normalizeComponentRequirements } from "./componentRecipes";
import { findComponentGroupById, getComponentItemKey, listItemKeys, readComponentStock } from "./componentStock";

interface ComponentIntake {
  stockDelta: number;
  componentItemDeltas: { componentId: string; delta: number }[];
}

/** What an intake adds to one group of components. */
export interface ComponentStockIntakeUpdate extends ComponentIntake {
  groupId: string;
  /** The group after the intake. */
  group: InventoryProduct;
}

/**
 * Receiving finished units of a composite product raises the components that they are made of. It fails with a message
 * for the person who typed the intake, and then nothing may change.
 */
export function planComponentStockIntake({
  product,
  variantId = "",
  quantity,
  inventoryItems,
  createdAt,
}: {
  product: InventoryProduct;
  variantId?: string;
  quantity: number;
  inventoryItems: readonly InventoryProduct[];
  createdAt?: string;
}): ComponentStockIntakeUpdate[] {
  // The comparison also refuses NaN, infinite and negative quantities, and a product whose units
  // are not made from components.
  if (!(Number.isFinite(quantity) && quantity > 0 && product.componentStockEnabled)) {
    throw new Error("Ingresa una cantidad válida para el producto compuesto.");
  }
  const variant = findReceivedVariant(product, variantId);
  // The keys are the record objects themselves, so lines that lead to the same group or component
  // meet in one entry.
  const received = new Map<InventoryProduct, Map<ComponentItem, number>>();
  for (const line of readIntakeRecipe(product, variant)) {
    const groupId = line.groupId || getPrimaryComponentGroupId(product, variant);
    const group = findComponentGroupById(inventoryItems, groupId);
    // A group of another store counts as missing, even if its id matches.
    if (!group || group.storeId !== product.storeId) {
      throw new Error("Falta un grupo de componentes de este producto. Revisa su receta.");
    }
    const component = findOnlyComponent(group, line.componentId);
    const amount = roundStock(quantity * line.quantity);
    // The check comes after the rounding, since a tiny quantity can round down to 0 and would
    // otherwise be received as nothing.
    if (!(Number.isFinite(amount) && amount > 0)) throw new Error("La cantidad del componente no es válida.");
    const amounts = received.get(group) ?? new Map<ComponentItem, number>();
    // Two lines for the same component add up: with 3 units received, needs of 2 and 1 give 6 + 3
    // = 9.
    received.set(group, amounts.set(component, roundStock((amounts.get(component) ?? 0) + amount)));
  }
  return [...received].map(([group, amounts]) => raiseGroup(group, amounts, createdAt));
}

function findReceivedVariant(product: InventoryProduct, variantId: string): ProductVariant | undefined {
  if (!product.variants?.length) return undefined;
  const wanted = variantId.trim();
  // A blank choice matches no variant, and a name identifies only a variant that has no id.
  const variant = product.variants.find((each) => wanted && firstText(each.id, each.name) === wanted);
  if (!variant) throw new Error("Selecciona una variable válida.");
  // Only an explicit false is refused. A variant without the setting follows the product, which
  // was already checked to use components.
  if (variant.componentStockEnabled === false) {
    throw new Error("Esta variable tiene stock propio; usa el ingreso normal.");
  }
  return variant;
}

function readIntakeRecipe(product: InventoryProduct, variant: ProductVariant | undefined) {
  const ownRecipe = variant?.componentRequirements;
  // The fallback depends on the stored list, not on its usable lines: a variant's recipe in which
  // no line is usable ends in the error below, not in the product's recipe.
  const recipe = normalizeComponentRequirements(ownRecipe?.length ? ownRecipe : product.componentRequirements);
  if (recipe.length === 0) throw new Error("Este producto no tiene componentes configurados para sumar stock.");
  return recipe;
}

function findOnlyComponent(group: InventoryProduct, componentId: string): ComponentItem {
  const [component, ...others] = (group.componentItems ?? []).filter((item) =>
    listItemKeys(item).includes(componentId),
  );
  // A sale may settle for the first match, but an intake writes stock, so a name shared by two
  // items is refused rather than raising the wrong one.
  if (!component || others.length > 0) {
    throw new Error("No se pudo identificar un componente de la receta sin ambigüedad.");
  }
  return component;
}

function raiseGroup(
  group: InventoryProduct,
  amounts: ReadonlyMap<ComponentItem, number>,
  createdAt: string | undefined,
): ComponentStockIntakeUpdate {
  const intake: ComponentIntake = {
    stockDelta: roundStock([...amounts.values()].reduce((total, amount) => total + amount, 0)),
    componentItemDeltas: [...amounts].map(([item, delta]) => ({ componentId: getComponentItemKey(item), delta })),
  };
  const raised = receiveComponents(group, intake);
  return {
    groupId: toText(group.id).trim(),
    group: createdAt ? { ...raised, updatedAt: createdAt } : raised,
    ...intake,
  };
}

/** Adds what came in to a group, on top of whatever it holds by then. */
export function receiveComponents(
  group: InventoryProduct,
  { stockDelta, componentItemDeltas }: ComponentIntake,
): InventoryProduct {
  // The ids must come from getComponentItemKey, because the items are looked up by that same key
  // below.
  const amounts = new Map(componentItemDeltas.map(({ componentId, delta }) => [componentId, delta]));
  return {
    ...group,
    stock: roundStock(parseNonNegative(group.stock) + stockDelta),
    componentItems: (group.componentItems ?? []).map((item) => {
      const amount = amounts.get(getComponentItemKey(item));
      // An old item with only a quantity of 12 that receives 6 gets a stock of 18. Its quantity
      // stays at 12 but no longer counts, since stock is read first.
      return amount ? { ...item, stock: roundStock(readComponentStock(item) + amount) } : item;
    }),
  };
}
