import { generateShortId } from "../../core/rules/codes";
import { withoutDust } from "../../core/rules/recordAmounts";
import { capitalizeWords, toText } from "../../core/rules/text";
import { PHOTO_LIMITS } from "./photoLimits";
import { listPhotos } from "./productPhotos";
import type { ProductAddon } from "./productRecord";

export const CUSTOM_ADDON_NAME = "Personalizado";

export function getAddonKey(addon: ProductAddon): string {
  return toText(addon.id || addon.name).trim();
}

/** Older add-ons keep what they cost and what they earn, and no price. */
export function getAddonPrice({ price, capital, profit }: ProductAddon): number {
  return Number(price) || (Number(capital) || 0) + (Number(profit) || 0);
}

export function getAddonCost({ cost, capital }: ProductAddon): number {
  return Number(cost) || Number(capital) || 0;
}

/** Extras as they are saved with their product. A custom one gets its description and price at each sale. */
export function normalizeProductAddons(addons: readonly ProductAddon[]): ProductAddon[] {
  return addons
    .filter(({ name, type }) => type === "custom" || toText(name).trim())
    .map((addon) => {
      const images = listPhotos(addon).slice(0, PHOTO_LIMITS.addon);
      const photos = { image: images[0] ?? "", images };
      // Carts know an old extra by its name.
      const id = getAddonKey(addon) || generateShortId();
      if (addon.type === "custom") {
        return { id, name: CUSTOM_ADDON_NAME, type: "custom", capital: 0, cost: 0, profit: 0, price: 0, ...photos };
      }
      const capital = Number(addon.capital ?? addon.cost) || 0;
      const price = readSalePrice(addon.price) ?? withoutDust(capital + (Number(addon.profit) || 0));
      return {
        id,
        name: capitalizeWords(addon.name),
        type: "fixed",
        capital,
        cost: capital,
        profit: withoutDust(price - capital),
        price,
        ...photos,
      };
    });
}

/** An extra may be free, which differs from one that never got a price. */
function readSalePrice(price: unknown): number | undefined {
  const text = toText(price).trim();
  return text && Number.isFinite(Number(text)) ? Number(text) : undefined;
}
