/*
 * Decides whether a set of lines can be sold from the current stock, and which goods fall short.
 * Each line is resolved to the places it draws from, and the demand of all lines is added up per
 * place before it is compared with what is there, so two lines that fit alone can still fail
 * together. The addable quantity for a cart is found by running that same check on trial
 * quantities, which keeps both answers consistent.
 */
import { firstText } from "../../core/rules/text";
import type { InventoryProduct } from "../model/productRecord";
import { getVariantKey } from "../model/selectableVariants";
import { getProductAvailableStock, getVariantAvailableStock, roundStock, UNLIMITED_STOCK } from "./availableStock";
import { usesComponentStock } from "./componentRecipes";
import { getComponentItemKey, readComponentStock } from "./componentStock";
import { getLineAvailableStock, sellsWithoutStock } from "./lineAvailability";
import { findLineSource, type LineSource, nameLineGoods, type StockLine } from "./lineMatching";
import { findLinePlace, type LineComponent } from "./linePlace";
import { isManualCartItem } from "./manualLines";
import { getLineStockQuantity } from "./productWeightPricing";

/**
 * Also serves as the running tally of a place while lines are added up, so requested grows until
 * all lines have been read.
 */
export interface StockConflict {
  productId: string;
  name: string;
  requested: number;
  available: number;
  /** The product, its variant or its component isn't there at all. */
  isGone?: true;
  /** The code under which too few units are counted. The rest of the product may have enough. */
  code?: string;
}

/** How many units all lines together want from each place. */
type Demand = Map<string, StockConflict>;

/** Whether the lines fit the stock together. */
export function findStockConflicts({
  itemsToSell,
  activeInventory,
}: {
  itemsToSell: readonly StockLine[];
  activeInventory: readonly InventoryProduct[];
}): { ok: boolean; conflicts: StockConflict[] } {
  // What isn't found has no stock to share, so it is reported line by line and not added up per
  // place.
  const unsellable: StockConflict[] = [];
  const productDemand: Demand = new Map();
  const componentDemand: Demand = new Map();
  for (const line of itemsToSell) {
    const requested = getLineStockQuantity(line);
    // A line that takes nothing from the stock can't cause a shortage, even if its product is
    // gone.
    if (requested === 0 || isManualCartItem(line)) continue;
    const { product, source, isKnown, components } = findLinePlace(activeInventory, line);
    const wanted = { productId: product.id, name: nameLineGoods(line, product), requested };
    if (!isKnown) unsellable.push({ ...wanted, available: 0, isGone: true });
    // Goods with components are limited by those alone, also when they are made to order. This
    // branch doesn't depend on isKnown, so a line that was just reported as gone can still add
    // demand for components.
    if (components) addComponentDemand(componentDemand, components, wanted);
    else if (isKnown && !sellsWithoutStock(product, line)) addProductDemand(productDemand, product, source, wanted);
  }
  // Rounding the difference keeps sums such as 0.1 + 0.2 against 0.3 from counting as a shortage.
  const shortages = [...productDemand.values(), ...componentDemand.values()].filter(
    ({ requested, available }) => roundStock(requested - available) > 0,
  );
  const conflicts = [...unsellable, ...shortages];
  return { ok: conflicts.length === 0, conflicts };
}

/** Leaves out what is gone, as long as no more of it is wanted than there was before: that has been sold already. */
export function dropKnownGaps(conflicts: readonly StockConflict[], before: readonly StockConflict[]): StockConflict[] {
  // If 2 units of a missing product were wanted before, 2 now are dropped, but with 3 its
  // conflicts all stay, with their full quantities.
  return conflicts.filter(
    (conflict) => !conflict.isGone || countGone(conflicts, conflict) > countGone(before, conflict),
  );
}

/**
 * The name is compared too, because a missing variant or component shares its product's id.
 */
const countGone = (conflicts: readonly StockConflict[], { productId, name }: StockConflict): number =>
  conflicts
    .filter((other) => other.isGone && other.productId === productId && other.name === name)
    .reduce((units, { requested }) => roundStock(units + requested), 0);

/** A line that sells from a code needs room there, and in the variant or product as a whole. */
function addProductDemand(
  demand: Demand,
  product: InventoryProduct,
  { variant, variantCode, productCode }: LineSource,
  wanted: Omit<StockConflict, "available">,
): void {
  const variantKey = variant ? getVariantKey(variant) : "";
  const available = variant ? getVariantAvailableStock(variant) : getProductAvailableStock(product);
  addDemand(demand, [wanted.productId, variantKey], { ...wanted, available });
  const code = variantCode ?? productCode;
  if (!code) return;
  // A copy of its own, since addDemand changes the stored object. Sharing one would add each later
  // line twice.
  const ofCode = { ...wanted, available: code.quantity, code: code.code };
  // The code as a third part keeps this tally apart from the whole. Selling 4 under a code with 3
  // units fails here, even if the product has 8.
  addDemand(demand, [wanted.productId, variantKey, code.code], ofCode);
}

function addComponentDemand(
  demand: Demand,
  components: readonly LineComponent[],
  wanted: Omit<StockConflict, "available">,
): void {
  for (const { groupId, group, componentId, component, quantity } of components) {
    const componentName = firstText(component?.name);
    // The key leaves out the product, so different products that use the same component compete
    // for it. Three kits with 4 screws each want 12.
    addDemand(demand, [group?.id ?? groupId, component ? getComponentItemKey(component) : componentId], {
      productId: wanted.productId,
      name: componentName ? `Componente ${componentName}` : wanted.name,
      requested: quantity * wanted.requested,
      ...(component ? { available: readComponentStock(component) } : { available: 0, isGone: true }),
    });
  }
}

function addDemand(demand: Demand, place: string[], conflict: StockConflict): void {
  const key = place.join("\n");
  const known = demand.get(key);
  // Just the requested units grow. The name, product id and available stock stay those of the
  // first line that reached this place.
  if (known) known.requested += conflict.requested;
  else demand.set(key, conflict);
}

/** How many more units fit beside what is in the cart. */
export function getMaxAddableQuantity({
  product,
  item,
  itemsInCart,
  activeInventory,
}: {
  product: InventoryProduct;
  item: StockLine;
  itemsInCart: readonly StockLine[];
  activeInventory: readonly InventoryProduct[];
}): number {
  const { variant } = findLineSource(product, item);
  // What is made to order has no limit of its own, but its components can still set one.
  if (sellsWithoutStock(product, item) && !usesComponentStock(product, item, variant)) return UNLIMITED_STOCK;
  const id = firstText(product.id, item.productId, item.id);
  // The trial line needs an id and a name even where the item brings none, so that the check can
  // find its product.
  const candidate = { ...item, id, productId: id, name: firstText(item.name, product.name) || "Producto" };
  let fitting = 0;
  // What the line could get without the cart is the upper bound, in whole units.
  let limit = Math.floor(getLineAvailableStock(product, item, activeInventory));
  // Halves the range between a quantity that fits and the highest that still might. With 3 of 5 in
  // the cart, it tries 3, which fails, then 1 and 2, which fit. A cart that already has a conflict
  // in any line fails each trial, so the result is 0.
  while (fitting < limit) {
    // Rounding up makes each trial larger than fitting. Rounded down, a range from 1 to 2 would
    // try 1 forever.
    const quantity = Math.ceil((fitting + limit) / 2);
    const itemsToSell = [...itemsInCart, { ...candidate, quantity }];
    if (findStockConflicts({ itemsToSell, activeInventory }).ok) fitting = quantity;
    else limit = quantity - 1;
  }
  return fitting;
}
