import { isRecord } from "../../core/rules/cloudValues";
import { asArray, firstText } from "../../core/rules/text";

/** A product that a buyer asks for in the store's form. Its price is calculated at the till. */
export interface SelectedFormProduct {
  productId: string;
  /** The id of the variant. Empty for a product without variants. */
  variantId: string;
  quantity: number;
}

/** A product that buyers can ask for in the form. */
export interface FormProduct {
  id: string;
  name: string;
  /** The address of the photo. Empty without one. */
  photo: string;
  /** Other texts by which the product can be found. */
  details: string;
  /** The number of available units. For a product with variants, it only says whether there are any. */
  available: number;
  /** The variants that aren't sold out. */
  variants: FormVariant[];
}

export interface FormVariant {
  id: string;
  name: string;
  available: number;
}

export const MOST_UNITS = 99;
const MOST_SUBMITTED = 80;
const LONGEST_ID = 160;

const getFormProductKey = ({ productId, variantId }: Omit<SelectedFormProduct, "quantity">) =>
  `${productId.trim()}::${variantId.trim()}`;

/**
 * Returns the products in the form that the cloud accepts and stores: each one once, in the order in which they were
 * first chosen.
 */
export function normalizeSubmittedFormProducts(products: unknown): SelectedFormProduct[] {
  const selected = new Map<string, SelectedFormProduct>();
  for (const { productId, id, variantId, quantity } of asArray(products).slice(0, MOST_SUBMITTED).filter(isRecord)) {
    const chosen = {
      productId: firstText(productId, id).slice(0, LONGEST_ID),
      variantId: firstText(variantId).slice(0, LONGEST_ID),
    };
    if (!chosen.productId) continue;
    const key = getFormProductKey(chosen);
    const units = Math.max(1, Math.trunc(Number(quantity)) || 1);
    selected.set(key, { ...chosen, quantity: Math.min(MOST_UNITS, (selected.get(key)?.quantity ?? 0) + units) });
  }
  return [...selected.values()];
}

interface QuantityChange {
  product: FormProduct;
  variant?: FormVariant;
  /** The change of the quantity, which can be negative. */
  step: number;
}

/** Changes the quantity of a product, up to what is available. At 0 it is removed. */
export function changeFormProductQuantity(
  selected: readonly SelectedFormProduct[],
  { product, variant, step }: QuantityChange,
): SelectedFormProduct[] {
  const chosen = { productId: product.id, variantId: variant?.id ?? "" };
  const before = selected.find((entry) => getFormProductKey(entry) === getFormProductKey(chosen));
  const { available } = variant ?? product;
  const changed = { ...chosen, quantity: Math.min(available, Math.max(0, (before?.quantity ?? 0) + step)) };
  const entries = before ? selected.map((entry) => (entry === before ? changed : entry)) : [...selected, changed];
  return entries.filter(({ quantity }) => quantity > 0);
}

/** Removes what is no longer available since an earlier visit, and reduces quantities that are too large. */
export function keepOfferedProducts(
  selected: readonly SelectedFormProduct[],
  products: readonly FormProduct[],
): SelectedFormProduct[] {
  return selected.flatMap((entry) => {
    const product = products.find(({ id }) => id === entry.productId);
    const offered = entry.variantId || product?.variants.length ? findVariant(product, entry.variantId) : product;
    const quantity = Math.min(entry.quantity, offered?.available ?? 0);
    return quantity > 0 ? [{ ...entry, quantity }] : [];
  });
}

const findVariant = (product: FormProduct | undefined, variantId: string) =>
  product?.variants.find(({ id }) => id === variantId);

/** Counts the units of one product with all its variants, or of all products. */
export function countSelectedUnits(selected: readonly SelectedFormProduct[], productId?: string): number {
  const counted = selected.filter((entry) => productId === undefined || entry.productId === productId);
  return counted.reduce((sum, { quantity }) => sum + quantity, 0);
}
