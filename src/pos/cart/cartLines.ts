import type { CartContext, CartOutcome } from "./cartOutcome";

/** The plus and minus of a line. Minus its whole quantity removes it. */
export function changeCartLineQuantity(_context: CartContext, lineKey: string, _delta: number): CartOutcome {
  throw new Error(`The cart's rules can't change ${lineKey} yet`);
}
