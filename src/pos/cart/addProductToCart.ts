import type { InventoryProduct } from "../../inventory/model/productRecord";
import type { ProductSelection } from "./cartLine";
import type { CartContext, CartOutcome } from "./cartOutcome";

/** A tap on a product, a scanned code or the answer to a question: a line more, a unit more, a question, or a refusal. */
export function addProductToCart(
  _context: CartContext,
  product: InventoryProduct,
  _selection?: ProductSelection,
): CartOutcome {
  throw new Error(`The cart's rules can't add ${product.name} yet`);
}
