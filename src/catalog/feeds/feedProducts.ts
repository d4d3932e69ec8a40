import type { StoreRecord } from "../../core/rules/accountRecords";
import type { Fields } from "../../core/rules/cloudValues";
import { readStoreCurrency } from "../../core/rules/storeCurrency";
import { firstText } from "../../core/rules/text";
import { filterInSlices, mapInSlices, type SlicedWork, sortInSlices } from "../../core/runtime/slices";
import {
  type CatalogCategory,
  createCategoryResolver,
  normalizeCatalogCategories,
} from "../../goods/model/catalogCategories";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { isPublicProduct } from "../../goods/model/publicProduct";
import { normalizeCatalogWatermark } from "../../inventory/media/watermark/watermarkSettings";
import { buildPremiumStoreProductUrl, isPremiumStoreLive } from "../../store-design/storeLinks";
import { getOnlineStoreUrl, getStoreProductUrl } from "../buyerLinks";
import { indexCatalogProducts } from "../catalogTokens";
import { rankProductsBySales } from "../salesRanking";
import { createProductPreparer } from "../snapshot/offeredProducts";
import { type CatalogProduct, getPublishedSlug, readOriginalImages } from "../snapshot/snapshotProducts";
import { buildMetaCatalogFeedRow, type FeedBaseRow, listFeedImages } from "./feedRows";

interface FeedSource {
  store: StoreRecord;
  ownerUid: string;
  /** The store's whole inventory, because some products are made of others that no catalog shows. */
  products: readonly InventoryProduct[];
  sales: readonly Fields[];
  /** The rows from an earlier calculation. Pass them to calculate again after each sale. */
  knownRows?: KnownFeedRows;
}

/** The calculated rows of products, with everything besides the product's record that they depend on. */
export type KnownFeedRows = WeakMap<InventoryProduct, { surroundings: string; baseRow: FeedBaseRow }>;

/** The number of rows between pauses. Cleaning their texts takes a cheap phone a few milliseconds. */
const ROWS_AT_ONCE = 5;

/** Calculates the feeds' rows for the products that buyers see in the store's catalog, the best-selling ones first. */
export function* buildCatalogFeedBaseRows(source: FeedSource): SlicedWork<FeedBaseRow[]> {
  const { store, ownerUid, products, sales, knownRows } = source;
  const offered = yield* filterInSlices(products, isPublicProduct);
  const ranks = yield* rankProductsBySales(offered, sales);
  const getRank = ({ id }: InventoryProduct) => ranks.get(id) ?? Number.MAX_VALUE;
  const ranked = yield* sortInSlices(offered, (one, other) => getRank(one) - getRank(other));

  const named = yield* mapInSlices(ranked, (product) => ({
    product,
    id: product.id,
    slug: getPublishedSlug(product),
  }));
  const { getToken } = indexCatalogProducts(named);
  const buildLink = createLinkBuilder(store, ownerUid);
  const findCategory = createCategoryFinder(store);
  const prepareProduct = createProductPreparer({ record: { ...store }, items: products });
  const sendsUnmarked = normalizeCatalogWatermark(store).merchantEnabled === false;
  const shared = { storeName: firstText(store.name), currency: readStoreCurrency(store) };
  const describe = (entry: (typeof named)[number]): FeedBaseRow => {
    // Products that are made of others, or are part of a menu, are new records each time.
    const product: CatalogProduct = prepareProduct(entry.product);
    const category = findCategory(product);
    const categoryName = firstText(category?.name, product.categoryName, product.category, product.categoryId);
    const link = buildLink(getToken(entry), category);
    const surroundings = JSON.stringify([shared, categoryName, link, sendsUnmarked]);
    const known = knownRows?.get(product);
    if (known?.surroundings === surroundings) return known.baseRow;
    const images = listFeedImages(product);
    const isMadeToOrder = entry.product.madeToOrder === true;
    const baseRow = {
      product,
      ...buildMetaCatalogFeedRow(product, { ...shared, categoryName, link, images, isMadeToOrder }),
      googleImages: sendsUnmarked ? removeMarks(images, product) : images,
    };
    knownRows?.set(product, { surroundings, baseRow });
    return baseRow;
  };
  return yield* mapInSlices(named, describe, ROWS_AT_ONCE);
}

/**
 * Replaces watermarked copies with the original photos. Only a published catalog that was read again contains such
 * copies.
 */
function removeMarks(images: readonly string[], { catalogOriginalImages }: CatalogProduct): string[] {
  const originals = new Map(
    readOriginalImages(catalogOriginalImages).map(({ imageUrl, originalUrl }) => [imageUrl, originalUrl]),
  );
  return images.map((image) => originals.get(image) ?? image);
}

function createCategoryFinder(store: StoreRecord): (product: CatalogProduct) => CatalogCategory | undefined {
  const categories = normalizeCatalogCategories(store.catalogCategories);
  const byId = new Map(categories.map((category) => [category.id, category]));
  const resolveId = createCategoryResolver(categories);
  return (product) => byId.get(resolveId(product));
}

/**
 * Returns the function that builds a product's link. The token is the product's name in the catalog's addresses. If the
 * store has an online store, the links lead there.
 */
function createLinkBuilder(store: StoreRecord, ownerUid: string) {
  const onlineStore = isPremiumStoreLive({ ...store }) ? getOnlineStoreUrl(store, ownerUid) : "";
  return (token: string, category?: CatalogCategory): string => {
    if (!onlineStore) return getStoreProductUrl(store, ownerUid, token, { preferStoreSubdomain: false });
    const address = new URL(onlineStore);
    if (category) address.searchParams.set("categoria", category.slug);
    return buildPremiumStoreProductUrl(address.href, token);
  };
}
