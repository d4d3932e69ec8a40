import type { CartLine } from "../../sales/records/cartLine";

const counts = new WeakMap<readonly CartLine[], ReadonlyMap<string, number>>();

/** Units in the cart by product, counted once for each cart, as every card in sight asks. A weighing is one unit. */
export function countCartUnits(cart: readonly CartLine[]): ReadonlyMap<string, number> {
  const known = counts.get(cart);
  if (known) return known;
  const units = new Map<string, number>();
  for (const { productId, id, quantity } of cart) {
    if (!Number.isFinite(quantity) || quantity <= 0) continue;
    const key = productId || id;
    units.set(key, (units.get(key) ?? 0) + quantity);
  }
  counts.set(cart, units);
  return units;
}
