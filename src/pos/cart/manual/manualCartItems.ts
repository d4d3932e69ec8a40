import { isManualCartItem } from "../../../goods/stock/manualLines";
import type { CartLine } from "../../../sales/records/cartLine";

/** Amounts typed by hand close the cart, whenever they were added. */
export function sortManualCartItemsLast(cart: readonly CartLine[]): CartLine[] {
  return [...excludeManualCartItems(cart), ...cart.filter(isManualCartItem)];
}

/** The lines with a product behind them. */
export function excludeManualCartItems(cart: readonly CartLine[]): CartLine[] {
  return cart.filter((line) => !isManualCartItem(line));
}
