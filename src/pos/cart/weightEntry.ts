import type { CartContext, CartOutcome, CartPrompt } from "./cartOutcome";

export type WeightPrompt = Extract<CartPrompt, { kind: "weight" }>;

/** The weight that was typed, for a new line or for one in the cart. Without a usable weight the question stays. */
export function submitWeightEntry(_context: CartContext, prompt: WeightPrompt): CartOutcome {
  throw new Error(`The cart's rules can't weigh ${prompt.product.name} yet`);
}
