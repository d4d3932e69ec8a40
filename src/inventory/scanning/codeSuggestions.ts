/*
 * Finds codes in the inventory that fit what is being typed, with the units behind each. The
 * inventory search first narrows down the products; then the codes of each one are listed and
 * tested one by one, until the limit is reached. Codes come from the product and from its
 * selectable variants.
 */
import {
  getProductBarcodeEntries,
  getProductInternalQrCode,
  getVariantInternalQrCode,
} from "../../core/rules/productCodes";
import { createSearchMatcher } from "../../core/rules/search";
import { toText } from "../../core/rules/text";
import { searchInventoryItems } from "../../goods/model/inventoryList";
import type { InventoryProduct, ProductVariant } from "../../goods/model/productRecord";
import { getSelectableVariants } from "../../goods/model/selectableVariants";
import { getEffectiveProductStock } from "../../goods/stock/componentStock";

/** A code that is already taken, and the product that has it. */
interface TakenCode {
  product: InventoryProduct;
  code: string;
  /**
   * The units noted for this code, or the whole stock of the product or variant if the code has no
   * count of its own.
   */
  quantity: number;
  variantName?: string;
}

/**
 * Counted after trimming, so " 7 " is still too short.
 */
const SHORTEST_SEARCH = 2;
const MOST_SUGGESTIONS = 8;

/** Lists the products that match a typed code: they have this code or a longer one, or the text is in their name. */
export function listCodeSuggestions(
  inventory: readonly InventoryProduct[],
  typed: string,
  excludedProductId?: string,
): TakenCode[] {
  const search = typed.trim();
  if (search.length < SHORTEST_SEARCH) return [];
  const matches = createSearchMatcher(search);
  const suggestions: TakenCode[] = [];
  for (const product of searchInventoryItems(inventory, search)) {
    // A product that is being edited may keep its own codes. Without an id to exclude, none is
    // skipped.
    if (product.id === excludedProductId) continue;
    for (const taken of listTakenCodes(product, inventory)) {
      // The product was found as a whole, perhaps by another of its codes, so each code is tested
      // again. A match in the product's name lets all its codes through.
      if (!matches([taken.code, product.name, taken.variantName])) continue;
      suggestions.push({ product, ...taken });
      // Leaves both loops, even in the middle of a product.
      if (suggestions.length === MOST_SUGGESTIONS) return suggestions;
    }
  }
  return suggestions;
}

const INTERNAL_QR = "QR interno";

function listTakenCodes(
  product: InventoryProduct,
  inventory: readonly InventoryProduct[],
): Omit<TakenCode, "product">[] {
  // The order is the order on screen, and it decides what is cut off at the limit: codes with
  // their own count come first, the plain barcode last.
  const codes = [
    ...listCountedCodes(product),
    {
      code: getProductInternalQrCode(product),
      quantity: getEffectiveProductStock(product, inventory),
      variantName: INTERNAL_QR,
    },
    ...getSelectableVariants(product).flatMap((variant) => {
      const variantName = variant.name || INTERNAL_QR;
      return [
        { code: getVariantInternalQrCode(variant), quantity: Number(variant.stock) || 0, variantName },
        ...[...listCountedCodes(variant), ...listPlainCode(variant)].map((code) => ({ ...code, variantName })),
      ];
    }),
    ...listPlainCode(product),
  ];
  // Products without a barcode or QR code leave empty entries above.
  return codes.filter(({ code }) => code);
}

const listCountedCodes = (item: InventoryProduct | ProductVariant) =>
  getProductBarcodeEntries(item).map(({ code, quantity }) => ({ code, quantity }));

/** Lists the code of all units, unless it is also among those with units of their own. */
function listPlainCode(item: InventoryProduct | ProductVariant): { code: string; quantity: number }[] {
  const code = toText(item.barcode).trim();
  const isCounted = listCountedCodes(item).some((counted) => counted.code === code);
  // With barcode "77-1" also listed with 3 units, only the entry with 3 remains, so the code isn't
  // suggested twice with different numbers.
  return isCounted ? [] : [{ code, quantity: Number(item.stock) || 0 }];
}
