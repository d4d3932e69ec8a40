/*
 * Counts, in one pass over the products of a category, how many have each subcategory, brand, tag,
 * attribute value and availability. Each kind of value has a counter of its own, which merges
 * equal ids and later returns them sorted by name. Prices and offers are gathered from the same
 * products afterwards. The buyer's other filters play no part in the numbers.
 */
import type { StorefrontProduct } from "../../catalog/storefront/storefrontProps";
import {
  getCollectionFacets,
  getProductCollectionPrice,
  isProductOnSale,
  listProductAvailability,
} from "./collectionProducts";

/** What buyers can filter a list by, and how many products have each value. */
export interface ProductCollectionFacets {
  subcategories: CountedFacet[];
  attributes: AttributeFacet[];
  brands: CountedFacet[];
  tags: CountedFacet[];
  price: { min: number; max: number };
  /**
   * The numbers can add up to more than the products, since one made to order also counts as
   * available or sold out.
   */
  availability: Record<"available" | "sold-out" | "made-to-order", number>;
  offerCount: number;
}

export interface CountedFacet {
  id: string;
  name: string;
  count: number;
}

interface AttributeFacet {
  id: string;
  name: string;
  values: CountedFacet[];
}

/** How many filters have room beside the products. */
export const productCollectionFacetLimits = { attributes: 8, attributeValues: 20, brands: 30, tags: 40 };

export function buildProductCollectionFacets(
  products: readonly StorefrontProduct[],
  { categoryId = "" } = {},
): ProductCollectionFacets {
  const category = categoryId.trim();
  const inCategory = products.filter(
    (product) => !category || (product.categoryId || product.categoryName) === category,
  );
  const [subcategories, brands, tags] = [createCounter(), createCounter(), createCounter()];
  // A Map keeps the order of insertion, so the limit on attributes keeps those met first in the
  // list.
  const attributes = new Map<string, { name: string; values: ReturnType<typeof createCounter> }>();
  const availability = { available: 0, "sold-out": 0, "made-to-order": 0 };
  for (const product of inCategory) {
    const facets = getCollectionFacets(product);
    subcategories.count(facets.subcategory);
    brands.count(facets.brand);
    for (const tag of facets.tags) tags.count(tag);
    for (const { id, name, value } of facets.attributes) {
      // The first product with this id decides the name that is shown.
      const attribute = attributes.get(id) ?? { name, values: createCounter() };
      attributes.set(id, attribute);
      attribute.values.count(value);
    }
    for (const state of listProductAvailability(product)) availability[state]++;
  }
  // The minimum starts from the first price, because a start of 0 would beat every positive price.
  // Without products, both limits are 0.
  const prices = inCategory.map(getProductCollectionPrice);
  const limits = productCollectionFacetLimits;
  return {
    subcategories: subcategories.list(),
    attributes: [...attributes]
      .slice(0, limits.attributes)
      .map(([id, { name, values }]) => ({ id, name, values: values.list(limits.attributeValues) })),
    brands: brands.list(limits.brands),
    tags: tags.list(limits.tags),
    price: {
      min: prices.reduce((least, price) => Math.min(least, price), prices[0] ?? 0),
      max: prices.reduce((most, price) => Math.max(most, price), 0),
    },
    availability,
    offerCount: inCategory.filter(isProductOnSale).length,
  };
}

/** Sorts numbers by value, so that "talla 9" comes before "talla 10". */
const spanishOrder = new Intl.Collator("es", { sensitivity: "base", numeric: true });

/**
 * Keeps its Map private, so counts change only through `count`. The spelling met first becomes the
 * name.
 */
function createCounter() {
  const known = new Map<string, CountedFacet>();
  return {
    count({ id, name }: { id: string; name: string }) {
      // An empty id means that the product has no such value.
      if (!id) return;
      const facet = known.get(id) ?? { id, name, count: 0 };
      known.set(id, facet);
      facet.count++;
    },
    // Cuts after sorting by name, so a limit keeps the first names of the alphabet and not the
    // most frequent values.
    list: (most = Number.POSITIVE_INFINITY) =>
      [...known.values()].sort((one, other) => spanishOrder.compare(one.name, other.name)).slice(0, most),
  };
}
