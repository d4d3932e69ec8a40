import { isRecord, toFields } from "../../core/rules/cloudValues";
import { canSellWithoutStock } from "../../core/rules/productCodes";
import { asArray, firstText } from "../../core/rules/text";
import type { ProductVariant } from "../../inventory/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../pos/stock/lineMatching";

/** What a buyer asks for in the store's form. The till prices it. */
export interface SelectedFormProduct {
  productId: string;
  /** Empty for a product without variants. */
  variantId: string;
  quantity: number;
}

/** One of the store's catalog, as whichever document has it. */
export interface FormProduct {
  id?: string;
  productId?: string;
  inventoryId?: string;
  name?: string;
  title?: string;
  stock?: number;
  variants?: ProductVariant[];
  hidden?: boolean;
  active?: boolean;
  published?: boolean;
  restaurantSoldOut?: boolean;
  madeToOrder?: boolean;
  allowSaleWithoutStock?: boolean;
}

const MOST_UNITS = 99;
const MOST_SUBMITTED = 80;
const LONGEST_ID = 160;

export const getFormProductKey = ({ productId, variantId }: Pick<SelectedFormProduct, "productId" | "variantId">) =>
  `${productId.trim()}::${variantId.trim()}`;

/** Each once, in the order in which they were first chosen. */
export function normalizeSelectedFormProducts(products: unknown): SelectedFormProduct[] {
  const selected = new Map<string, SelectedFormProduct>();
  for (const { productId, id, variantId, quantity } of asArray(products).filter(isRecord)) {
    const product = { productId: firstText(productId, id), variantId: firstText(variantId) };
    if (!product.productId) continue;
    const key = getFormProductKey(product);
    const units = Math.max(1, Math.trunc(Number(quantity)) || 1);
    selected.set(key, { ...product, quantity: Math.min(MOST_UNITS, (selected.get(key)?.quantity ?? 0) + units) });
  }
  return [...selected.values()];
}

/** As the cloud takes it. */
export function normalizeSubmittedFormProducts(products: unknown): SelectedFormProduct[] {
  const cut = asArray(products)
    .slice(0, MOST_SUBMITTED)
    .map((product) => {
      const { productId, id, variantId, quantity } = toFields(product);
      const [ownId, ownVariantId] = [firstText(productId, id), firstText(variantId)];
      return { productId: ownId.slice(0, LONGEST_ID), variantId: ownVariantId.slice(0, LONGEST_ID), quantity };
    });
  return normalizeSelectedFormProducts(cut);
}

export const getFormProductId = ({ id, productId, inventoryId }: FormProduct) => firstText(id, productId, inventoryId);

export function isPublicFormProductListed(product: FormProduct): boolean {
  const { hidden, active, published } = product;
  return hidden !== true && active !== false && published !== false && getFormProductId(product) !== "";
}

/** How many units of it, or of one of its variants, somebody can ask for. */
export function getFormProductAvailability(product: FormProduct, variant?: Pick<ProductVariant, "stock">): number {
  if (product.restaurantSoldOut === true) return 0;
  if (canSellWithoutStock(product)) return MOST_UNITS;
  return Math.min(MOST_UNITS, Math.max(0, Math.floor(Number(variant?.stock ?? product.stock) || 0)));
}

/** The variants that there are to choose from. Without any left the product itself can't be had, whatever its record says. */
export function listOfferedVariants(product: FormProduct): ProductVariant[] {
  return getSelectableVariants(product).filter((variant) => getFormProductAvailability(product, variant) > 0);
}

export function isFormProductOffered(product: FormProduct): boolean {
  if (!isPublicFormProductListed(product)) return false;
  if (getSelectableVariants(product).length > 0) return listOfferedVariants(product).length > 0;
  return getFormProductAvailability(product) > 0;
}

interface QuantityChange {
  product: FormProduct;
  variant?: ProductVariant;
  /** How many more, or fewer. */
  step: number;
}

/** Never more than there are, and nothing of which no unit is left. */
export function changeFormProductQuantity(
  selected: readonly SelectedFormProduct[],
  { product, variant, step }: QuantityChange,
): SelectedFormProduct[] {
  const chosen = { productId: getFormProductId(product), variantId: variant ? getVariantKey(variant) : "" };
  const key = getFormProductKey(chosen);
  const before = selected.find((entry) => getFormProductKey(entry) === key);
  const available = getFormProductAvailability(product, variant);
  const quantity = Math.min(available, Math.max(0, (before?.quantity ?? 0) + step));
  const changed = { ...chosen, quantity };
  const entries = before ? selected.map((entry) => (entry === before ? changed : entry)) : [...selected, changed];
  return entries.filter((entry) => entry.productId && entry.quantity > 0);
}

/** What was chosen on an earlier visit may be gone since, or nearly. */
export function keepOfferedProducts(
  selected: readonly SelectedFormProduct[],
  products: readonly FormProduct[],
): SelectedFormProduct[] {
  const byId = new Map(products.filter(isFormProductOffered).map((product) => [getFormProductId(product), product]));
  return selected.flatMap((entry) => {
    const product = byId.get(entry.productId);
    if (!product) return [];
    const variants = getSelectableVariants(product);
    const variant = variants.find((candidate) => getVariantKey(candidate) === entry.variantId);
    if (!variant && (variants.length > 0 || entry.variantId)) return [];
    const quantity = Math.min(entry.quantity, getFormProductAvailability(product, variant));
    return quantity > 0 ? [{ ...entry, quantity }] : [];
  });
}

export const countUnits = (selected: readonly SelectedFormProduct[]) =>
  selected.reduce((sum, { quantity }) => sum + quantity, 0);
