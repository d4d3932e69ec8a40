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

/** Whether as many add-ons were chosen as the product allows and asks for. */
export function evaluateModifierSelection(
  { restaurantMenu, allowMultipleAddons, addons }: InventoryProduct,
  selectedKeys: readonly string[],
): ModifierSelectionCheck {
  const selected = new Set(selectedKeys.map((key) => key.trim()).filter(Boolean)).size;
  const minimum = readLimit(restaurantMenu?.modifierMinimum);
  const maximum = restaurantMenu?.modifierMaximum
    ? Math.max(minimum, readLimit(restaurantMenu.modifierMaximum))
    : Math.max(1, minimum, allowMultipleAddons === true ? (addons?.length ?? 0) : 0);
  const missing = Math.max(0, minimum - selected);
  const excess = Math.max(0, selected - maximum);
  return { selected, minimum, maximum, valid: missing === 0 && excess === 0, missing, excess };
}

function readLimit(value: unknown): number {
  return Math.min(MOST_MODIFIERS, Math.max(0, Math.floor(Number(value) || 0)));
}
