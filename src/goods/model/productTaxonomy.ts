import { asArray, firstText, sanitizePlainText, slugify, toText } from "../../core/rules/text";
import type { InventoryProduct, ProductAttribute } from "./productRecord";

/** The fields that describe a product, with the names that older versions and imports gave them. */
export interface DescribedProduct extends Pick<InventoryProduct, "categoryId" | "subcategoryName"> {
  subcategory?: string;
  subcategoryLabel?: string;
  attributes?: StoredAttribute[];
  productAttributes?: StoredAttribute[];
  specifications?: StoredAttribute[];
}

interface StoredAttribute extends Partial<ProductAttribute> {
  label?: string;
  key?: string;
  displayValue?: string;
}

export const MAX_PRODUCT_ATTRIBUTES = 24;

/** What products are grouped by, once however it is spelled: "Portátiles" and "portatiles" have one id. */
export interface TaxonomyEntry {
  id: string;
  name: string;
}

/** "Camisetas", "Tela", "Algodón", "Tela Algodón". */
export function getProductTaxonomySearchTerms(product: DescribedProduct): string[] {
  const attributes = listStoredAttributes(product).slice(0, MAX_PRODUCT_ATTRIBUTES).map(readAttribute);
  return [
    readSubcategoryName(product),
    ...attributes.flatMap(({ name, value }) => [name, value, `${name} ${value}`]),
  ].filter(Boolean);
}

export function listStoredAttributes(product: DescribedProduct): StoredAttribute[] {
  return asArray(product.attributes ?? product.productAttributes ?? product.specifications);
}

function readAttribute({ name, label, key, value, displayValue }: StoredAttribute) {
  return { name: firstText(name, label, key), value: firstText(value, displayValue) };
}

/** Both empty for a text without letters and digits. */
export function normalizeSubcategory(text: unknown): TaxonomyEntry {
  const name = sanitizePlainText(text, 80);
  const id = slugify(name);
  return { id, name: id && name };
}

/** As they are saved and compared: complete ones, each name once. */
export function normalizeProductAttributes(attributes: readonly StoredAttribute[]): ProductAttribute[] {
  const seen = new Set<string>();
  return attributes.slice(0, MAX_PRODUCT_ATTRIBUTES).flatMap((row, index) => {
    const written = readAttribute(row);
    const [name, value] = [sanitizePlainText(written.name, 60), sanitizePlainText(written.value, 180)];
    const id = slugify(name) || slugify(row.id) || `atributo-${index + 1}`;
    if (!name || !value || seen.has(id)) return [];
    seen.add(id);
    return [{ id, name, value }];
  });
}

/** The subcategories that products of a category have. */
export function listCategorySubcategories(products: readonly DescribedProduct[], categoryId: string): TaxonomyEntry[] {
  const inCategory = products.filter((product) => toText(product.categoryId).trim() === categoryId);
  return listDistinct([...new Set(inCategory.map(readSubcategoryName))].map(normalizeSubcategory));
}

/** The names of all attributes in use. */
export function listAttributeFacets(products: readonly DescribedProduct[]): TaxonomyEntry[] {
  const rows = products.flatMap(({ attributes }) => attributes ?? []).filter(({ value }) => value);
  // Thousands of products share a few names: each is read once.
  const byName = new Map(rows.map((row) => [row.name, row]));
  return listDistinct([...byName.values()].flatMap((row) => normalizeProductAttributes([row])));
}

const spanishOrder = new Intl.Collator("es", { sensitivity: "base" });

function listDistinct(entries: readonly TaxonomyEntry[]): TaxonomyEntry[] {
  const byId = new Map<string, TaxonomyEntry>();
  for (const { id, name } of entries) if (id && !byId.has(id)) byId.set(id, { id, name });
  return [...byId.values()].sort((one, other) => spanishOrder.compare(one.name, other.name));
}

export function readSubcategoryName({ subcategoryName, subcategory, subcategoryLabel }: DescribedProduct): string {
  return subcategoryName || subcategory || subcategoryLabel || "";
}
