import { asArray } from "../../core/rules/text";
import type { InventoryProduct } from "../model/productRecord";

const MOST_MODIFIERS = 30;

export interface ModifierSelectionCheck {
  /** How many different ones were chosen. */
  selected: number;
  minimum: number;
  maximum: number;
  valid: boolean;
  missing: number;
  excess: number;
}

/** A product of the inventory or of a catalog. */
interface Customizable extends Pick<InventoryProduct, "restaurantMenu" | "allowMultipleAddons"> {
  addons?: readonly unknown[];
}

/**
 * Whether as many add-ons were chosen as the product allows and asks for. It never asks for more than it has, since
 * nobody could sell it any more once its last add-on is deleted.
 */
export function evaluateModifierSelection(
  { restaurantMenu, allowMultipleAddons, addons }: Customizable,
  selectedKeys: readonly string[],
): ModifierSelectionCheck {
  const selected = new Set(selectedKeys.map((key) => key.trim()).filter(Boolean)).size;
  const count = asArray(addons).length;
  const minimum = Math.min(count, readLimit(restaurantMenu?.modifierMinimum));
  const maximum = restaurantMenu?.modifierMaximum
    ? Math.max(minimum, readLimit(restaurantMenu.modifierMaximum))
    : Math.max(1, minimum, allowMultipleAddons === true ? count : 0);
  const missing = Math.max(0, minimum - selected);
  const excess = Math.max(0, selected - maximum);
  return { selected, minimum, maximum, valid: missing === 0 && excess === 0, missing, excess };
}

function readLimit(value: unknown): number {
  return Math.min(MOST_MODIFIERS, Math.max(0, Math.floor(Number(value) || 0)));
}
