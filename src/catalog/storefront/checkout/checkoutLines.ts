import { toFields } from "../../../core/rules/cloudValues";
import { firstText, toText } from "../../../core/rules/text";
import type { CatalogCartLine } from "../cart/catalogCartLine";
import type { CheckoutLine } from "./checkoutRecords";

/** Returns the lines of the cart as they are sent to the cloud. They never contain a price. */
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
