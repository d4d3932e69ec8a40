import { formatPercent } from "../../../core/rules/money";
import type { CartLine } from "../../../sales/records/cartLine";
import type { PosSaleState, PosStores } from "../../sale/posSaleState";
import { getCartLineKey } from "../cartLines";
import { type DiscountRequest, getApprovedPercent } from "./discountRequest";

/**
 * A discount up to this percentage stays when the cart changes. A larger one holds only for the cart that it was given
 * to.
 */
const KEPT_DISCOUNT_PERCENT = 5;

/** A changed cart, without the discount that was for another one. */
export function describeCartChange(
  { cart: previousCart, discountPercent, editingLayaway }: PosSaleState,
  cart: CartLine[],
): Partial<PosSaleState> {
  const endsDiscount = cart !== previousCart && discountPercent > KEPT_DISCOUNT_PERCENT && !editingLayaway;
  return { cart, ...(endsDiscount && { discountPercent: 0 }) };
}

/** Changes the cart, and says so when that ends its discount: the customer was told another price. */
export function changeCart(
  { sale, shell }: PosStores,
  describeChange: (state: PosSaleState) => Partial<PosSaleState>,
): void {
  const state = sale.getState();
  const change = describeChange(state);
  sale.setState(change);
  // The price of free shipping comes off the changed cart again.
  if (change.discountPercent !== 0 || state.freeShippingDiscount) return;
  const { settings, actions } = shell.getState();
  const changed = settings.restaurantMode ? "el pedido" : "el carrito";
  const ended = `El descuento del ${formatPercent(state.discountPercent)} se quitó porque cambió ${changed}.`;
  actions.showNotification(ended, "warning");
}

type Loaded = Pick<PosSaleState, "loadedDiscountRequestId" | "loadedSavedCartId">;

/** The approved request that the cart was loaded from, or the one that lies beside it among the saved carts. */
export function findApprovedRequest(
  { loadedDiscountRequestId, loadedSavedCartId }: Loaded,
  requests: readonly DiscountRequest[],
): DiscountRequest | undefined {
  if (!loadedDiscountRequestId) return findCartApproval(loadedSavedCartId, requests);
  return requests.find(({ id, status }) => id === loadedDiscountRequestId && status === "approved");
}

/** The request with which somebody has agreed to a cart's prices by putting it aside. It is as much the cart's as its lines. */
export const nameCartApproval = (savedCartId: string) => `${savedCartId}-prices`;

export function findCartApproval(
  savedCartId: string,
  requests: readonly DiscountRequest[],
): DiscountRequest | undefined {
  if (!savedCartId) return undefined;
  const approvalId = nameCartApproval(savedCartId);
  return requests.find(({ id, status }) => id === approvalId && status === "approved");
}

/** An agreement covers the lines that it was made on, at their price then, and no unit more. */
export function isLineAgreed(line: CartLine, request: DiscountRequest | undefined): boolean {
  const agreed = request?.cartItems.find((item) => getCartLineKey(item) === getCartLineKey(line));
  return agreed !== undefined && line.price >= agreed.price && line.quantity <= agreed.quantity;
}

/** The percentage that needs no further approval. */
export function findApprovedDiscount(
  sale: Loaded & Pick<PosSaleState, "cart">,
  requests: readonly DiscountRequest[],
): number {
  const request = findApprovedRequest(sale, requests);
  if (!request) return 0;
  const isAsAgreed = sale.cart.every((line) => isLineAgreed(line, request));
  return Math.min(getApprovedPercent(request), isAsAgreed ? 100 : KEPT_DISCOUNT_PERCENT);
}
