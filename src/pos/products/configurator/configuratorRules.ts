import { getAddonKey, getAddonPrice } from "../../../goods/model/productAddons";
import type { InventoryProduct, ProductAddon } from "../../../goods/model/productRecord";
import { findVariantByKey } from "../../../goods/model/selectableVariants";
import { getVariantAmount } from "../../../goods/model/variantAmount";
import { chooseAddons, isCustomAddon } from "../../cart/buildCartLine";
import type { CartPrompt } from "../../cart/cartOutcome";

export type ConfiguratorPrompt = Extract<CartPrompt, { kind: "configurator" }>;

/** The options chosen so far. */
export type ProductOptions = Pick<ConfiguratorPrompt, "variantId" | "addonIds" | "customOptions">;

export function computeTotal(product: InventoryProduct, options: ProductOptions): number {
  return chooseAddons(product, options)
    .map((addon) => (isCustomAddon(addon) ? (addon.price ?? 0) : getAddonPrice(addon)))
    .reduce(
      (total, price) => total + price,
      getVariantAmount("price", product, findVariantByKey(product, options.variantId)),
    );
}

/**
 * Chooses an add-on or takes it back. It replaces the former one, unless the product allows several. What was typed for
 * a custom one is removed with it.
 */
export function toggleConfiguratorAddon(
  { allowMultipleAddons }: InventoryProduct,
  { addonIds, customOptions }: ProductOptions,
  addon: ProductAddon,
): Pick<ProductOptions, "addonIds" | "customOptions"> {
  const key = getAddonKey(addon);
  if (!key) return { addonIds, customOptions };
  const { [key]: typed, ...others } = customOptions;
  if (addonIds.includes(key)) return { addonIds: addonIds.filter((id) => id !== key), customOptions: others };
  const kept = allowMultipleAddons ? others : {};
  return {
    addonIds: allowMultipleAddons ? [...addonIds, key] : [key],
    customOptions: isCustomAddon(addon) ? { ...kept, [key]: typed ?? { description: "", cost: "0", price: "" } } : kept,
  };
}

/** The first custom add-on that has no price yet: it can't be sold. */
export function findUnpricedAddon(product: InventoryProduct, options: ProductOptions): ProductAddon | undefined {
  return chooseAddons(product, options).find((addon) => isCustomAddon(addon) && !(Number(addon.price) > 0));
}
