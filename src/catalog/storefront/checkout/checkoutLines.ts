import { toFields } from "../../../core/rules/cloudValues";
import { firstText, toText } from "../../../core/rules/text";
import type { CatalogCartLine } from "../cart/catalogCartLine";
import type { CheckoutLine } from "./checkoutRecords";

/** What the cloud is told of the cart: never a price. */
export function buildCheckoutLines(
  items: readonly CatalogCartLine[],
  catalogMode: CheckoutLine["catalogMode"],
): CheckoutLine[] {
  return items
    .map((item) => ({
      productId: readProductId(item),
      variantId: toText(item.variantId).trim(),
      addonIds: [...item.addonIds],
      quantity: Math.max(1, Math.trunc(item.quantity || 1)),
      catalogMode,
    }))
    .filter(({ productId }) => productId);
}

const readProductId = (item: CatalogCartLine) => firstText(toFields(item).productId, item.id);
