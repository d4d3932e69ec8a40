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
import { filterComponentGroups } from "../../goods/model/itemKinds";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { isPublicProduct } from "../../goods/model/publicProduct";
import { buildPremiumStoreProductUrl, isPremiumStoreLive } from "../../store-design/storeLinks";
import { getOnlineStoreUrl, getStoreProductUrl } from "../buyerLinks";
import { indexCatalogProducts } from "../catalogTokens";
import { rankProductsBySales } from "../salesRanking";
import { applyComponentStock } from "../snapshot/componentStock";
import { type CatalogProduct, getPublishedSlug } from "../snapshot/snapshotProducts";
import { buildMetaCatalogFeedRow, type FeedBaseRow } from "./feedRows";

interface FeedSource {
  store: StoreRecord;
  ownerUid: string;
  /** The store's whole inventory: some products are made of what no catalog shows. */
  products: readonly InventoryProduct[];
  sales: readonly Fields[];
}

/** What buyers may see in the store's catalog, as feeds have it: what sells best comes first. */
export function* buildCatalogFeedBaseRows({ store, ownerUid, products, sales }: FeedSource): SlicedWork<FeedBaseRow[]> {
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
  const componentGroups = filterComponentGroups(products);
  const shared = { storeName: firstText(store.name), currency: readStoreCurrency(store) };
  return yield* mapInSlices(named, (entry) => {
    const product: CatalogProduct = applyComponentStock(entry.product, componentGroups);
    const category = findCategory(product);
    const categoryName = firstText(category?.name, product.categoryName, product.category, product.categoryId);
    const link = buildLink(getToken(entry), category);
    return { product, row: buildMetaCatalogFeedRow(product, { ...shared, categoryName, link }) };
  });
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
