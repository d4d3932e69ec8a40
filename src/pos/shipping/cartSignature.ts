import { stableStringify } from "../../core/rules/fingerprint";
import type { CartLine } from "../../sales/records/cartLine";

/** A text that tells whether the goods are still those that a carrier has quoted. */
export function getCartLinesSignature(cart: readonly CartLine[]): string {
  return stableStringify({
    items: cart.map((line) => ({
      id: line.id,
      productId: line.productId || line.id,
      cartKey: line.cartKey ?? "",
      variantId: line.variantId ?? "",
      addonIds: line.addonIds ?? [],
      customOptions: (line.customOptions ?? []).map(({ name, description, price }) => ({ name, description, price })),
      quantity: line.quantity,
      price: line.price,
      shippingPackageEnabled: line.shippingPackageEnabled === true,
      shippingWeightKg: line.shippingWeightKg ?? 0,
      shippingLengthCm: line.shippingLengthCm ?? 0,
      shippingWidthCm: line.shippingWidthCm ?? 0,
      shippingHeightCm: line.shippingHeightCm ?? 0,
    })),
  });
}

/** A signature of the whole cart: its total and its payment method also influence the price. */
export function getCartSignature(cart: readonly CartLine[], totalToPay: number, paymentMethod: string): string {
  return stableStringify({ products: getCartLinesSignature(cart), totalToPay, paymentMethod });
}
