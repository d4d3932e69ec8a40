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
  /** The store's whole inventory: some products are made of what no catalog shows. */
  products: readonly InventoryProduct[];
  sales: readonly Fields[];
  /** Of an earlier time: whoever counts again after each sale keeps them. */
  knownRows?: KnownFeedRows;
}

/** What the feeds said of each product, and what besides its record it came from. */
export type KnownFeedRows = WeakMap<InventoryProduct, { surroundings: string; baseRow: FeedBaseRow }>;

/** All its texts are cleaned: on a cheap phone so many take a few milliseconds. */
const ROWS_AT_ONCE = 5;

/** What buyers may see in the store's catalog, as feeds have it: what sells best comes first. */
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
    // What is made of others, or stands on a menu, comes out as a new record each time.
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

/** A catalog that was read back has marked copies, and knows the photos behind them. */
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

/** The token is what the catalog knows the product by. A store with an online store sends buyers there. */
function createLinkBuilder(store: StoreRecord, ownerUid: string) {
  const onlineStore = isPremiumStoreLive({ ...store }) ? getOnlineStoreUrl(store, ownerUid) : "";
  return (token: string, category?: CatalogCategory): string => {
    if (!onlineStore) return getStoreProductUrl(store, ownerUid, token, { preferStoreSubdomain: false });
    const address = new URL(onlineStore);
    if (category) address.searchParams.set("categoria", category.slug);
    return buildPremiumStoreProductUrl(address.href, token);
  };
}
