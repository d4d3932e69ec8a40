import type { PosSaleState } from "../../sale/posSaleState";
import type { CartLine } from "../cartLine";
import { getCartLineKey } from "../cartLines";
import type { DiscountRequest } from "./discountRequest";

/** What is in the cart because an administrator has agreed to it. */
export function findApprovedRequest(
  { loadedDiscountRequestId }: Pick<PosSaleState, "loadedDiscountRequestId">,
  requests: readonly DiscountRequest[],
): DiscountRequest | undefined {
  if (!loadedDiscountRequestId) return undefined;
  return requests.find(({ id, status }) => id === loadedDiscountRequestId && status === "approved");
}

/** An agreement covers the lines that it was made on, at their price then, and no unit more. */
export function isLineAgreed(line: CartLine, request: DiscountRequest | undefined): boolean {
  const agreed = request?.cartItems.find((item) => getCartLineKey(item) === getCartLineKey(line));
  return agreed !== undefined && line.price >= agreed.price && line.quantity <= agreed.quantity;
}

/** What was agreed on for the whole cart, in percent; 0 once there is more in it. */
export function findApprovedDiscount(
  sale: Pick<PosSaleState, "cart" | "loadedDiscountRequestId">,
  requests: readonly DiscountRequest[],
): number {
  const request = findApprovedRequest(sale, requests);
  const isAsAgreed = sale.cart.every((line) => isLineAgreed(line, request));
  return isAsAgreed ? Number(request?.approvedDiscount) || 0 : 0;
}
