/*
 * Turns the barcodes and internal QR codes of a product and its variants into rows with a number
 * of units, and searches these rows for a typed text. The list and the suggestions both rest on
 * listProductCodesWithStock, so a code without units appears in neither. A search first finds the
 * products, then tests each of their rows by itself.
 */
import { getProductBarcodeEntries, getProductInternalQrCode } from "../../core/rules/productCodes";
import { createRecordSearch } from "../../core/rules/recordSearch";
import { createSearchMatcher } from "../../core/rules/search";
import type { InventoryProduct, ProductVariant } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { getLineAvailableStock } from "../../goods/stock/lineAvailability";
import type { ProductSelection } from "../../sales/records/cartLine";
import type { CodeSuggestion } from "../../ui/scanner/CodeSuggestions";

type Inventory = readonly InventoryProduct[];

/** A code that stands on some units of a product. */
interface ProductCode {
  code: string;
  quantity: number;
  /**
   * Also decides how a code is sold, in selectCode. "QR interno" is used for products and variants
   * alike; variantId tells them apart.
   */
  scope: "Producto" | "QR interno" | "Variable";
  variantId?: string;
  variantName?: string;
}

/** Codes that have units to sell. An internal QR code stands for all units of its product or variant. */
export function listProductCodesWithStock(product: InventoryProduct, activeInventory: Inventory): ProductCode[] {
  // Without a variant's id it counts for the product as a whole.
  const countUnits = (variantId?: string) => getLineAvailableStock(product, { variantId }, activeInventory);
  // Barcodes bring their own quantity, while a QR code gets all available units. The rows overlap
  // and must not be added up: a shirt can show 6 for its own QR code and 4 for that of a size
  // within those 6.
  const codes: ProductCode[] = [
    ...getProductBarcodeEntries(product).map((entry) => ({ ...entry, scope: "Producto" as const })),
    { code: getProductInternalQrCode(product), quantity: countUnits(), scope: "QR interno" },
    ...getSelectableVariants(product).flatMap((variant): ProductCode[] => [
      {
        code: getProductInternalQrCode(variant),
        quantity: countUnits(getVariantKey(variant)),
        scope: "QR interno",
        variantId: getVariantKey(variant),
        variantName: variant.name,
      },
      ...getProductBarcodeEntries(variant).map((entry) => ({
        ...entry,
        scope: "Variable" as const,
        variantId: getVariantKey(variant),
        variantName: variant.name,
      })),
    ]),
  ];
  // Also drops the rows of products and variants that have no internal QR code, whose code is
  // empty.
  return codes.filter(({ code, quantity }) => code && quantity > 0);
}

/** The internal QR code is no code of single units: it sells any of them. */
export function selectCode({ code, scope }: ProductCode): Pick<ProductSelection, "barcodeCode" | "allowGeneralStock"> {
  return scope === "QR interno" ? { allowGeneralStock: true } : { barcodeCode: code };
}

const SHORTEST_SEARCH = 2;
const MOST_SUGGESTIONS = 8;

/** Suggestions while somebody types a code, or the name of its product. */
export function findCodeSuggestions(activeInventory: Inventory, typed: string): CodeSuggestion[] {
  const search = typed.trim();
  // Measured without the spaces around the text, so a letter and a space are still too short.
  if (search.length < SHORTEST_SEARCH) return [];
  const matches = createSearchMatcher(search);
  const suggestions: CodeSuggestion[] = [];
  for (const product of searchCodedProducts(activeInventory, search)) {
    for (const { code, variantName, quantity } of listProductCodesWithStock(product, activeInventory)) {
      // The product was found by all its texts together, so single rows may still not match. Each
      // must do so with its own code, the product's name and its variant's name.
      if (!matches([code, product.name, variantName])) continue;
      suggestions.push({ productId: product.id, productName: product.name, code, variantName, quantity });
      // Checked right after each addition, so the list never exceeds the limit and no further
      // product is looked through.
      if (suggestions.length === MOST_SUGGESTIONS) return suggestions;
    }
  }
  return suggestions;
}

/**
 * A product without any code gives no text to search. Codes without units do count here; their
 * rows are dropped later, when the codes are listed.
 */
const searchCodedProducts = createRecordSearch<InventoryProduct>((product) => {
  const variants = getSelectableVariants(product);
  const codes = [product, ...variants].flatMap(listCodes);
  return codes.length > 0 ? [[...codes, product.name, ...variants.map(({ name }) => name)]] : [];
});

function listCodes(item: InventoryProduct | ProductVariant): string[] {
  const codes = getProductBarcodeEntries(item).map(({ code }) => code);
  return [...codes, getProductInternalQrCode(item)].filter(Boolean);
}
