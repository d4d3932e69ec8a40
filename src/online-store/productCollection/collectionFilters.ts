import { toFields } from "../../core/rules/cloudValues";
import { toggleListValue } from "../../core/rules/listValues";
import { asArray, cutText, toText } from "../../core/rules/text";

/** The filters that a buyer has chosen beside a list of products. */
export interface ProductCollectionFilters {
  subcategoryIds: string[];
  /** The chosen values by attribute id, such as "talla" with "m" and "l". */
  attributeFilters: Record<string, string[]>;
  /** The price as it was typed; empty for no limit. */
  minimumPrice: string;
  maximumPrice: string;
  availability: ProductAvailability[];
  offerOnly: boolean;
  brandIds: string[];
  tagIds: string[];
}

export const productCollectionAvailabilityOptions = [
  { value: "available", label: "Disponibles" },
  { value: "made-to-order", label: "Por encargo" },
  { value: "sold-out", label: "Agotados" },
] as const;

export type ProductAvailability = (typeof productCollectionAvailabilityOptions)[number]["value"];

const isAvailability = (value: string): value is ProductAvailability =>
  productCollectionAvailabilityOptions.some((option) => option.value === value);

const listTexts = (stored: unknown) =>
  [...new Set(asArray(stored).map((value) => toText(value).trim()))].filter(Boolean);

const readTypedPrice = (stored: unknown) => cutText(toText(stored).trim(), 20);

/** Reads filters from any source, such as a link. */
export function normalizeProductCollectionFilters(stored?: unknown): ProductCollectionFilters {
  const filters = toFields(stored);
  const attributes = Object.entries(toFields(filters.attributeFilters))
    .map(([id, values]) => [id.trim(), listTexts(values)] as const)
    .filter(([id, values]) => id && values.length > 0);
  return {
    subcategoryIds: listTexts(filters.subcategoryIds),
    attributeFilters: Object.fromEntries(attributes),
    minimumPrice: readTypedPrice(filters.minimumPrice),
    maximumPrice: readTypedPrice(filters.maximumPrice),
    availability: listTexts(filters.availability).filter(isAvailability),
    offerOnly: filters.offerOnly === true,
    brandIds: listTexts(filters.brandIds),
    tagIds: listTexts(filters.tagIds),
  };
}

export const noProductCollectionFilters = normalizeProductCollectionFilters();

/** The filters that can have several values. */
export type ProductListFilter = "subcategoryIds" | "availability" | "brandIds" | "tagIds";

export const toggleFilterValue = (
  filters: ProductCollectionFilters,
  name: ProductListFilter,
  value: string,
): ProductCollectionFilters => ({ ...filters, [name]: toggleListValue(filters[name], value) });

/** Adds or removes one value of an attribute, such as "m" of "talla". */
export function toggleAttributeValue(
  { attributeFilters, ...filters }: ProductCollectionFilters,
  attributeId: string,
  value: string,
): ProductCollectionFilters {
  const { [attributeId]: chosen = [], ...others } = attributeFilters;
  const values = toggleListValue(chosen, value);
  return { ...filters, attributeFilters: values.length > 0 ? { ...others, [attributeId]: values } : others };
}
