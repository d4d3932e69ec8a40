/*
 * Turns a settled ProductChoice and the stock read for it into a cart line. chooseAddons runs
 * first, while the choice is being read, and writes typed amounts into custom extras, from which
 * the price and the cost are summed later. buildCartLine then lays price, recipe and parcel over a
 * copy of the product, so later fields win over the product's own. readRecipe also feeds the stock
 * check before the line exists, which keeps both on the same supplies.
 */
import { generateShortId } from "../../core/rules/codes";
import { parseMoneyInput } from "../../core/rules/money";
import { withoutDust } from "../../core/rules/recordAmounts";
import { sum } from "../../core/rules/rounding";
import { toText } from "../../core/rules/text";
import { getAddonCost, getAddonKey, getAddonPrice } from "../../goods/model/productAddons";
import { normalizeProductShippingPackage } from "../../goods/model/productPackage";
import type { InventoryProduct, ProductCodeEntry, ProductVariant } from "../../goods/model/productRecord";
import { getVariantKey } from "../../goods/model/selectableVariants";
import { getVariantAmount } from "../../goods/model/variantAmount";
import { UNLIMITED_STOCK } from "../../goods/stock/availableStock";
import {
  collectComponentGroupIds,
  isComponentStockEnabled,
  normalizeComponentRequirements,
} from "../../goods/stock/componentRecipes";
import { computeWeightPricing, isWeightPricedProduct, weightToKilograms } from "../../goods/stock/productWeightPricing";
import type { CartLine, ProductSelection, SelectedAddon } from "../../sales/records/cartLine";

/** What exactly is sold: everything that was chosen, or follows from it. */
export interface ProductChoice {
  product: InventoryProduct;
  /**
   * Undefined if the product has no variants, and also while none has been chosen.
   */
  variant?: ProductVariant;
  addons: SelectedAddon[];
  /** The code that the unit is taken from, as it was asked for. */
  code: string;
  /** True for one of the units without a code. */
  isUncoded: boolean;
  /**
   * The entry whose code equals the choice's code; undefined if the product has no such entry,
   * even when a code was requested.
   */
  productCode?: ProductCodeEntry;
  variantCode?: ProductCodeEntry;
  /** 0 for what isn't weighed. */
  weight: number;
}

interface LineStock {
  /**
   * Can be zero or less when the product sells without stock.
   */
  available: number;
  soldWithoutStock: boolean;
  restaurantMode: boolean;
}

/** A line for one unit, or one weighing. It keeps a copy of the product, which may change or vanish before the sale. */
export function buildCartLine(choice: ProductChoice, stock: LineStock): CartLine {
  const { product, variant, addons, productCode, variantCode, weight } = choice;
  const { available, soldWithoutStock, restaurantMode } = stock;
  const isCookedToOrder = restaurantMode && soldWithoutStock;
  // Taken from the matched entry, not from the requested text. A code that matches nothing leaves
  // the line without one, and barcodeStockManaged is false.
  const code = (productCode ?? variantCode)?.code ?? "";
  // For a sale without stock, the stock field is the unlimited figure while availableStockSnapshot
  // keeps the real one for the backorder. Negative stock is treated as 0: one unit at -3 gives a
  // backorder of 1, not 4, and a weighing of 2 with 0.5 available gives 1.5.
  return {
    ...product,
    ...priceChoice(choice),
    ...readRecipe(product, variant),
    ...packChoice(choice),
    quantity: 1,
    stock: soldWithoutStock ? UNLIMITED_STOCK : available,
    availableStockSnapshot: available,
    backorderQuantity: soldWithoutStock ? Math.max(0, (weight || 1) - Math.max(0, available)) : 0,
    image: variant?.image || product.image,
    madeToOrder: isCookedToOrder || product.madeToOrder,
    allowSaleWithoutStock: isCookedToOrder || product.allowSaleWithoutStock,
    variantId: variant ? getVariantKey(variant) : "",
    variantName: variant?.name ?? "",
    barcodeCode: code,
    scannedBarcode: code,
    barcodeStockManaged: Boolean(code),
    barcodeScope: variantCode ? "variant" : productCode ? "product" : "",
    addonIds: addons.map(getAddonKey),
    addonsSelected: addons,
    customOptions: addons.filter(isCustomAddon).map((addon) => ({
      id: getAddonKey(addon),
      name: addon.name || "Personalizado",
      description: addon.customDescription ?? "",
      cost: getAddonCost(addon),
      price: getAddonPrice(addon),
    })),
  };
}

/** The chosen extras in the product's order; a custom one is worth what was typed for it. */
export function chooseAddons(
  product: InventoryProduct,
  { addonIds, customOptions }: ProductSelection,
): SelectedAddon[] {
  // A set makes repeated ids count once, and missing ids select nothing. Ids that the product no
  // longer has drop out in the filter.
  const keys = new Set(addonIds?.map((key) => key.trim()));
  return (product.addons ?? [])
    .filter((addon) => keys.has(getAddonKey(addon)))
    .map((addon) => {
      if (!isCustomAddon(addon)) return addon;
      const typed = customOptions?.[getAddonKey(addon)];
      const cost = parseMoneyInput(typed?.cost);
      const price = parseMoneyInput(typed?.price);
      const customDescription = toText(typed?.description).trim();
      // The typed amounts go into all of the cost and price fields here, so none of them keeps a
      // figure from the product's record.
      return { ...addon, cost, capital: cost, customCost: cost, price, customValue: price, customDescription };
    });
}

export function isCustomAddon({ type }: SelectedAddon): boolean {
  return type === "custom";
}

/** The supplies that a unit takes; none where the product's own stock counts. */
export function readRecipe(product: InventoryProduct, variant: ProductVariant | undefined) {
  // Narrowed to the chosen variant, or to none, so that supplies of the other variants aren't
  // collected.
  const componentGroupIds = collectComponentGroupIds({ ...product, variants: variant ? [variant] : [] }, {});
  const isSwitchedOn = isComponentStockEnabled(variant ?? product, product.componentStockEnabled === true);
  if (!isSwitchedOn || !componentGroupIds.length) {
    // Blank fields are returned instead of nothing because buildCartLine spreads them over the
    // product. Without them the product's own recipe would remain on the line.
    return {
      componentStockEnabled: false,
      componentGroupId: "",
      componentGroupIds: [],
      componentGroupNameSnapshot: "",
      componentRequirements: [],
    };
  }
  return {
    componentStockEnabled: true,
    componentGroupId: componentGroupIds[0],
    componentGroupIds,
    componentGroupNameSnapshot: product.componentGroupNameSnapshot ?? "",
    componentRequirements: normalizeComponentRequirements(
      variant?.componentRequirements ?? product.componentRequirements,
    ),
  };
}

/** Extras are charged once for a unit, and once for a weighing. */
function priceChoice({ product, variant, addons, weight }: ProductChoice) {
  const unitPrice = getVariantAmount("price", product, variant);
  const unitCost = getVariantAmount("cost", product, variant);
  const addonPrice = sum(addons.map(getAddonPrice));
  const addonCost = sum(addons.map(getAddonCost));
  if (!isWeightPricedProduct(product)) {
    // The weight fields are reset explicitly, since the copied product may bring values of its
    // own.
    return {
      price: withoutDust(unitPrice + addonPrice),
      cost: unitCost + addonCost,
      weightPricingEnabled: false,
      weightPricingUnit: "",
      weightQuantity: 0,
      weightUnitPrice: 0,
      weightUnitCost: 0,
      stockQuantity: 0,
      weightSaleId: "",
    };
  }
  // Extras are passed apart from the unit price, as they don't grow with the weight. The line's
  // quantity stays 1 and stockQuantity holds the amount: a weighing of 0.75 is quantity 1 with
  // 0.75 taken. Each weighing gets its own id.
  return {
    ...computeWeightPricing({ weightQuantity: weight, unitPrice, unitCost, addonPrice, addonCost }),
    weightPricingEnabled: true,
    weightPricingUnit: product.weightPricingUnit ?? "kg",
    weightUnitPrice: unitPrice,
    weightUnitCost: unitCost,
    stockQuantity: weight,
    weightSaleId: generateShortId(),
  };
}

function packChoice({ product, variant, weight }: ProductChoice) {
  const parcel = normalizeProductShippingPackage(product, variant);
  // A weighed parcel ships at the weight actually sold, in kilograms, instead of the recorded one.
  // With weight 0 or shipping details switched off, the parcel stays as it was normalized.
  return weight && parcel.shippingPackageEnabled
    ? { ...parcel, shippingWeightKg: weightToKilograms(weight, product.weightPricingUnit) }
    : parcel;
}
