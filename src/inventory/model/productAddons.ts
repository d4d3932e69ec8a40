import { toText } from "../../core/rules/text";
import type { ProductAddon } from "./productRecord";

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
