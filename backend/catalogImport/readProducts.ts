import type { CatalogImportReviewItem } from "../../src/inventory/import/importResult";
import { normalizeMatchText } from "../../src/inventory/import/importText";
import { isRecord } from "../exchange";
import { resolveAddress, type SchemaRecord, type WebPage } from "./readPage";
import { type EvidenceSource, readProduct } from "./readProduct";
import { isOfType, listValues, readLine } from "./schemaValues";

/** The products that a page describes, and the addresses of those that have pages of their own. */
export interface DescribedProducts {
  products: CatalogImportReviewItem[];
  pageUrls: string[];
}

const PRODUCTS = new Set([
  "Product",
  "ProductGroup",
  "IndividualProduct",
  "ProductModel",
  "Vehicle",
  "Book",
  "MenuItem",
]);
const OFFERS = new Set(["Offer", "AggregateOffer"]);
const SECTIONS = new Set(["MenuSection", "OfferCatalog"]);
const BREADCRUMBS = new Set(["BreadcrumbList"]);
const LIST_ENTRIES = new Set(["ListItem"]);
const DEEPEST_LEVEL = 24;
/** More products than any page shows a person. */
const MOST_PRODUCTS = 2_000;

export function readProducts(page: WebPage): DescribedProducts {
  const fromData = collectProducts(page, page.described.jsonLd, "json-ld");
  const fromMarks = collectProducts(page, page.described.microdata, "microdata");
  const products = joinReadings(fromData.products, fromMarks.products);
  return {
    products: products.length ? products : readOpenGraph(page),
    pageUrls: [...new Set([...fromData.pageUrls, ...fromMarks.pageUrls])],
  };
}

function collectProducts(page: WebPage, described: unknown[], source: EvidenceSource): DescribedProducts {
  const found: DescribedProducts = { products: [], pageUrls: [] };
  /**
   * Things that were looked at before. One thing can appear under several names, and so can the things in it: the ways
   * to them would soon outnumber everything else.
   */
  const visited = new Set<unknown>();
  let trail = "";

  const visit = (value: unknown, category: string, level: number): void => {
    if (level > DEEPEST_LEVEL || found.products.length >= MOST_PRODUCTS) return;
    if (Array.isArray(value)) {
      for (const inner of value) visit(inner, category, level + 1);
      return;
    }
    if (!isRecord(value) || visited.has(value)) return;
    visited.add(value);
    if (isOfType(value, PRODUCTS)) {
      const product = readProduct(value, { pageUrl: page.url, source, category });
      if (product) found.products.push(product);
    } else if (isOfType(value, BREADCRUMBS)) {
      trail ||= readTrail(value);
    } else if (isOfType(value, OFFERS) && isRecord(value.itemOffered)) {
      visit({ offers: value, ...value.itemOffered }, category, level + 1);
    } else if (isOfType(value, LIST_ENTRIES) && !(isRecord(value.item) && isOfType(value.item, PRODUCTS))) {
      const item = isRecord(value.item) ? (value.item.url ?? value.item["@id"]) : value.item;
      const url = resolveAddress(value.url ?? item, page.url);
      if (url) found.pageUrls.push(url);
    } else {
      const section = isOfType(value, SECTIONS) ? readLine(value.name) : "";
      const inner = [category, section].filter(Boolean).join(" > ");
      for (const member of Object.values(value)) visit(member, inner, level + 1);
    }
  };
  visit(described, "", 0);
  return { ...found, products: found.products.map((product) => ({ ...product, category: product.category || trail })) };
}

/** Returns the sections that lead to the page, without the page itself. */
function readTrail({ itemListElement }: SchemaRecord): string {
  const names = listValues(itemListElement).map((entry) =>
    isRecord(entry) ? readLine(entry.name) || readLine(entry.item) : "",
  );
  return names.filter(Boolean).slice(0, -1).join(" > ");
}

/**
 * Joins two readings of the same products, since many pages describe a product twice. Where the prices differ, a person
 * decides.
 */
function joinReadings(
  products: CatalogImportReviewItem[],
  repeated: CatalogImportReviewItem[],
): CatalogImportReviewItem[] {
  const joined = [...products];
  const places = new Map(products.map(({ name }, place) => [normalizeMatchText(name), place]));
  for (const reading of repeated) {
    const place = places.get(normalizeMatchText(reading.name)) ?? joined.length;
    const known = joined[place];
    joined[place] = known ? joinReading(known, reading) : reading;
  }
  return joined;
}

function joinReading(known: CatalogImportReviewItem, reading: CatalogImportReviewItem): CatalogImportReviewItem {
  const prices = [...new Set([known.price, reading.price].filter(Boolean))];
  const hasConflict = prices.length > 1 && known.variants.length === 0;
  return { ...fillGaps(known, reading), ...(hasConflict && { priceConflicts: prices, requiresReview: true }) };
}

/** Completes the first description of a product with what only the second one says. */
export function fillGaps(
  product: CatalogImportReviewItem,
  { price, currency, confidence, requiresReview, ...other }: CatalogImportReviewItem,
): CatalogImportReviewItem {
  return {
    ...product,
    ...(!product.price && { price, currency, confidence, requiresReview }),
    description: product.description || other.description,
    category: product.category || other.category,
    ...(product.images.length === 0 && { image: other.image, images: other.images }),
  };
}

/** Reads what a page says about itself for when it is shared. Only a product has a price there. */
function readOpenGraph({ url, meta }: WebPage): CatalogImportReviewItem[] {
  const price = meta["product:price:amount"] ?? meta["og:price:amount"];
  if (!price && !/product/i.test(meta["og:type"] ?? "")) return [];
  const product = readProduct(
    {
      name: meta["og:title"],
      description: meta["og:description"],
      image: meta["og:image"],
      url: meta["og:url"],
      sku: meta["product:retailer_item_id"],
      offers: { price, priceCurrency: meta["product:price:currency"] ?? meta["og:price:currency"] },
    },
    { pageUrl: url, source: "open-graph", category: "" },
  );
  return product ? [product] : [];
}
