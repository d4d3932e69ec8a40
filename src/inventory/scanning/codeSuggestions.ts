import {
  getProductBarcodeEntries,
  getProductInternalQrCode,
  getVariantInternalQrCode,
} from "../../core/rules/productCodes";
import { createSearchMatcher } from "../../core/rules/search";
import { searchInventoryItems } from "../../goods/model/inventoryList";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getSelectableVariants } from "../../goods/model/selectableVariants";
import { getEffectiveProductStock } from "../../goods/stock/componentStock";

/** A code that is already taken, and the product that has it. */
interface TakenCode {
  product: InventoryProduct;
  code: string;
  quantity: number;
  variantName?: string;
}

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
    if (product.id === excludedProductId) continue;
    for (const taken of listTakenCodes(product, inventory)) {
      if (!matches([taken.code, product.name, taken.variantName])) continue;
      suggestions.push({ product, ...taken });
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
  const entries = getProductBarcodeEntries(product).map(({ code, quantity }) => ({ code, quantity }));
  const barcode = product.barcode?.trim() ?? "";
  const codes = [
    ...entries,
    {
      code: getProductInternalQrCode(product),
      quantity: getEffectiveProductStock(product, inventory),
      variantName: INTERNAL_QR,
    },
    ...getSelectableVariants(product).flatMap((variant) => {
      const variantName = variant.name || INTERNAL_QR;
      return [
        { code: getVariantInternalQrCode(variant), quantity: Number(variant.stock) || 0, variantName },
        ...getProductBarcodeEntries(variant).map(({ code, quantity }) => ({ code, quantity, variantName })),
      ];
    }),
  ];
  if (!entries.some(({ code }) => code === barcode))
    codes.push({ code: barcode, quantity: Number(product.stock) || 0 });
  return codes.filter(({ code }) => code);
}
