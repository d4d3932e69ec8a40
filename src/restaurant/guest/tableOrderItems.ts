import { toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, sanitizePlainText } from "../../core/rules/text";
import { MOST_OF_A_DISH } from "../../sales/records/restaurantOrder";

/** A dish as somebody orders it at a table: what it costs is the restaurant's to say. */
export interface TableOrderItem {
  productId: string;
  variantId: string;
  addonIds: string[];
  quantity: number;
  /** True if all guests of the table eat from it. */
  sharedItem: boolean;
}

const MOST_ADDONS = 30;

export const toRequestId = (value: unknown, maxLength = 180): string =>
  sanitizePlainText(value, maxLength).replace(/[^A-Za-z0-9_-]/g, "");

/** The items of an order, without those that name no product. */
export function normalizeTableOrderItems(items: unknown): TableOrderItem[] {
  return asArray(items)
    .map(toFields)
    .map((item) => ({
      productId: toRequestId(firstText(item.productId, item.id, item.inventoryId), 160),
      variantId: toRequestId(item.variantId, 120),
      addonIds: asArray(item.addonIds)
        .map((id) => toRequestId(id, 120))
        .filter(Boolean)
        .slice(0, MOST_ADDONS),
      quantity: readQuantity(item.quantity),
      sharedItem: item.sharedItem === true,
    }))
    .filter(({ productId }) => productId);
}

function readQuantity(value: unknown): number {
  const quantity = Math.floor(Number(value || 1));
  return Number.isNaN(quantity) ? 1 : Math.min(MOST_OF_A_DISH, Math.max(1, quantity));
}
