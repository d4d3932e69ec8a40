/*
 * Turns a store's record and inventory, or a published catalog that was read again, into the
 * snapshot that buyers read. `readCatalogSource` brings both kinds of input into one shape, then
 * the visible products are ranked, sorted and mapped. `describeCatalog` adds the rest and has to
 * come last, because it needs the finished products for the counts of the categories and for
 * settings that refer to products. The long steps are generators that work in slices, so that a
 * caller can spread the work or run it in one go.
 */
import type { StoreRecord } from "../../core/rules/accountRecords";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { buildPublicCatalogId } from "../../core/rules/codes";
import { isOpenedPremiumStore } from "../../core/rules/publicDesign";
import { toPlainTextExcerpt } from "../../core/rules/richText/plainTextExcerpt";
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { asArray, firstText, sanitizePlainText } from "../../core/rules/text";
import { filterInSlices, mapInSlices, type SlicedWork, workAtOnce } from "../../core/runtime/slices";
import {
  type CatalogCategory,
  createCategoryResolver,
  normalizeCatalogCategories,
} from "../../goods/model/catalogCategories";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { isPublicProduct } from "../../goods/model/publicProduct";
import { buildPublicPremiumStoreConfig } from "../../store-design/publicConfig";
import { getPremiumStoreProfile } from "../../store-design/storeLinks";
import { getCatalogProductKey, sortProductsByManualOrder } from "../publicProducts";
import type { PublicationInput } from "../publish/publication";
import { rankProducts } from "../salesRanking";
import { publishCampaignAmounts } from "./campaignAmounts";
import { createProductPreparer } from "./offeredProducts";
import { omitUnpublishedProducts } from "./publishedReferences";
import { type CategoryFinder, mapSnapshotProduct } from "./snapshotProducts";
import type { PublicCatalogSnapshot, SnapshotProduct } from "./snapshotRecord";
import { mapSnapshotCategory, mapSnapshotStore } from "./snapshotStore";
import { compactRecord, firstSet } from "./snapshotValues";
import { buildCatalogStoreSettings } from "./storeSettings";

/** The source of a snapshot: a store with its inventory, or a published catalog that was read again. */
export interface SnapshotInput extends Partial<Omit<PublicationInput, "store">> {
  store?: StoreRecord | null;
  /** A published catalog. If it is given, it replaces the store's record and its inventory. */
  catalog?: Fields | null;
  /**
   * When it is missing, the record's `publishedAt` is used, then its `updatedAt`, and finally the
   * time of building.
   */
  publishedAt?: string;
}

/** Builds the snapshot in one go, for callers that can't continue without it. */
export function buildPublicCatalogSnapshot(input: SnapshotInput = {}): PublicCatalogSnapshot {
  // Runs the same generator to its end, so both ways of building share one set of rules.
  return workAtOnce(buildSnapshotInSlices(input));
}

/**
 * Builds what buyers may read about a store, and nothing else. It never fails: whatever can't be published is left out.
 */
export function* buildSnapshotInSlices(input: SnapshotInput): SlicedWork<PublicCatalogSnapshot> {
  const source = readCatalogSource(input);
  const visible = yield* filterInSlices(source.items, isPublicProduct);
  // Only visible products are ranked, so that hidden ones don't take up a rank. The sales in
  // `input` replace the empty default.
  const ranks = yield* rankProducts(visible, { sales: [], ...input });
  // The order can be stored in the record itself or in its `settings`; the record's own comes
  // first.
  const order = firstSet(source.record.catalogProductOrder, toFields(source.record.settings).catalogProductOrder);
  // Gets the whole source and not just the visible products, because the stock of a product can
  // depend on a component group that isn't for sale.
  const prepareProduct = createProductPreparer(source);
  const traits = { findCategory: createCategoryFinder(source.categories), hasOnlineStore: source.hasOnlineStore };
  // The rank is looked up with the product as it was when it was ranked, not with the prepared
  // one.
  const products = yield* mapInSlices(sortProductsByManualOrder(visible, order), (product) =>
    mapSnapshotProduct(prepareProduct(product), traits, ranks.get(getCatalogProductKey(product))),
  );
  return { ...describeCatalog(source, products), products };
}

/**
 * The common shape of both inputs. The steps after `readCatalogSource` take the record, the
 * products and the categories from here, so they needn't know which input was given.
 */
interface CatalogSource {
  /** The record of the store, or of the catalog. */
  record: Fields;
  /** All products, including those that no catalog shows, because other products are made of them. */
  items: readonly InventoryProduct[];
  categories: readonly CatalogCategory[];
  hasOnlineStore: boolean;
  catalogId: string;
  orderTarget: PublicCatalogSnapshot["orderTarget"];
  publishedAt: string;
}

export function readCatalogSource({
  catalog,
  store,
  uid = "",
  inventoryItems = [],
  publishedAt,
}: SnapshotInput): CatalogSource {
  // The catalog replaces the record as a whole; the two are never merged. With neither, an empty
  // record leads to a snapshot without products.
  const record: Fields = catalog ?? store ?? {};
  const storeId = store?.id ?? "";
  // Empty unless both parts are known, so that the choice below moves on to the record's own id.
  const builtId = uid && storeId ? buildPublicCatalogId(uid, storeId, store?.name) : "";
  // An id that already exists comes before a built one. The built one contains the store's name,
  // so it would change after a renaming and the catalog would lose its place.
  const catalogId = firstText(record.catalogId, record.publicCatalogId, catalog?.id, builtId, record.id);
  return {
    record,
    items: catalog
      ? (asArray(firstSet(catalog.items, catalog.products)) as InventoryProduct[])
      : inventoryItems.filter((item) => item.storeId === storeId),
    categories: normalizeCatalogCategories(firstSet(record.catalogCategories, record.categories)),
    hasOnlineStore: isOpenedPremiumStore(getPremiumStoreProfile(record)),
    catalogId: sanitizePlainText(catalogId, 180),
    orderTarget: compactRecord({
      ownerUid: sanitizePlainText(firstText(record.ownerUid, uid), 160),
      storeId: sanitizePlainText(firstText(record.storeId, storeId), 160),
    }),
    publishedAt: firstText(publishedAt, record.publishedAt, record.updatedAt),
  };
}

/** Returns the function that finds a product's category among the published ones. */
export function createCategoryFinder(
  categories: readonly Pick<CatalogCategory, "id" | "name" | "slug">[],
): CategoryFinder {
  // The resolver only returns an id, which this map turns into the category. A product whose id
  // isn't among the categories gets undefined.
  const byId = new Map(categories.map((category) => [category.id, category]));
  const resolve = createCategoryResolver(categories);
  return (product) => byId.get(resolve(product));
}

function countByCategory(products: readonly { categoryId?: string }[]): ReadonlyMap<string, number> {
  const counts = new Map<string, number>();
  // Products without a category are collected under the empty text.
  for (const { categoryId = "" } of products) counts.set(categoryId, (counts.get(categoryId) ?? 0) + 1);
  return counts;
}

/** Returns everything in a snapshot except its products. */
export function describeCatalog(
  { record, categories, catalogId, orderTarget, publishedAt }: CatalogSource,
  products: readonly Pick<SnapshotProduct, "id" | "categoryId">[],
): Omit<PublicCatalogSnapshot, "products"> {
  // Taken once, so that the version, the time of building and, for a first publication,
  // `publishedAt` are identical.
  const builtAt = new Date().toISOString();
  // Counts the finished products, so hidden ones aren't included. A category without products
  // stays in the snapshot with a count of 0.
  const productCounts = countByCategory(products);
  const seo = toFields(record.seo);
  const onlineStore = firstSet(record.premiumStoreConfig, toFields(record.settings).premiumStoreConfig);
  const premiumStoreConfig = buildPublicPremiumStoreConfig(onlineStore, record);
  // A text written for search engines comes first, then the one in `about`, then the store's
  // description. Below, its markup is removed: `<p>Pan &amp; <b>queso</b></p>` becomes `Pan &
  // queso`.
  const description = firstSet(seo.description, toFields(record.about).description, record.catalogAboutDescription);
  return {
    schemaVersion: 1,
    snapshotVersion: builtAt,
    generatedAt: builtAt,
    publishedAt: publishedAt || builtAt,
    catalogId,
    status: isCatalogBlocked(record) ? "blocked" : "ready",
    store: mapSnapshotStore(record),
    settings: publishCampaignAmounts(
      omitUnpublishedProducts({ ...buildCatalogStoreSettings(record), premiumStoreConfig }, products),
    ),
    categories: categories.map((category) => mapSnapshotCategory(category, productCounts.get(category.id) ?? 0)),
    seo: compactRecord({
      title: sanitizePlainText(firstSet(seo.title, record.storeName, record.name), 140),
      description: toPlainTextExcerpt(description, 220),
    }),
    orderTarget,
    security: { sanitized: true, allowlist: "public-catalog-snapshot-v1" },
    cache: { strategy: "public-json-snapshot", maxAgeSeconds: 300 },
  };
}
