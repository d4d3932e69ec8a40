import { asArray } from "../../core/rules/text";
import { type SlicedWork, sortInSlices } from "../../core/runtime/slices";
import type { VisibilityChannel } from "../../goods/model/productChannelVisibility";
import { readSaleUnit } from "../snapshot/saleUnit";
import type { CatalogProduct } from "../snapshot/snapshotProducts";
import type { PublicCatalogSnapshot, SnapshotProduct } from "../snapshot/snapshotRecord";
import { buildCatalogFeedBaseRows } from "./feedProducts";
import type { FeedBaseRow, MetaCatalogFeedRow } from "./feedRows";

interface PublishedFeedSource {
  snapshot: PublicCatalogSnapshot;
  ownerUid: string;
  storeId: string;
  /** True when the short address belongs to another account's store. */
  isSlugTaken: boolean;
}

/** Calculates the feeds' rows from a published catalog, without reading the shop's own records. */
export function* buildPublishedFeedRows(source: PublishedFeedSource): SlicedWork<FeedBaseRow[]> {
  const { snapshot, ownerUid, storeId, isSlugTaken } = source;
  const { store: published, settings, categories } = snapshot;
  const { code, symbol, decimalsEnabled, decimalPlaces, decimalSeparator } = settings.currency;
  const store = {
    id: storeId,
    name: published.name,
    catalogSlugTaken: isSlugTaken,
    catalogCategories: categories,
    catalogWatermark: settings.catalogWatermark,
    premiumStoreConfig: settings.premiumStoreConfig,
    currencyCode: code,
    currencySymbol: symbol,
    currencyDecimalsEnabled: decimalsEnabled,
    currencyDecimalPlaces: decimalPlaces,
    currencyDecimalSeparator: decimalSeparator,
  };
  const products = snapshot.products.map(toCatalogProduct);
  const rows = yield* buildCatalogFeedBaseRows({ store, ownerUid, products, sales: [] });
  const ranks = new Map(snapshot.products.map(({ id, metaCatalogRank }) => [id, metaCatalogRank]));
  const getRank = ({ product }: FeedBaseRow) => ranks.get(product.id) ?? Number.MAX_VALUE;
  const ranked = yield* sortInSlices(rows, (one, other) => getRank(one) - getRank(other));
  return ranked.map(({ row, ...others }) => ({
    ...others,
    row: row && { ...row, ...getChangedCells(settings) },
    hasUnknownCodes: true,
  }));
}

function getChangedCells({ restaurant, catalogPaused }: PublicCatalogSnapshot["settings"]): MetaCatalogFeedRow {
  return {
    // All dishes are published as made to order, but guests needn't order them days before. So they don't get that tag.
    ...(restaurant && { "product_tags[1]": "" }),
    // An advertisement would lead to a closed door.
    ...(catalogPaused && { availability: "out of stock", quantity_to_sell_on_facebook: "" }),
  };
}

/**
 * Converts a published product to the form of the shop's own record, with the channels where it is hidden and its unit
 * of weight.
 */
function toCatalogProduct(published: SnapshotProduct): CatalogProduct {
  const { visibleInMetaCatalog, visibleInGoogleMerchant, ...product } = published;
  const hiddenCatalogChannels: VisibilityChannel[] = [
    ...(visibleInMetaCatalog === false ? (["whatsapp"] as const) : []),
    ...(visibleInGoogleMerchant === false ? (["google-merchant"] as const) : []),
  ];
  const { weightUnit } = readSaleUnit(asArray(product.attributes));
  const weighing = { weightPricingEnabled: weightUnit !== undefined, weightPricingUnit: weightUnit };
  return { ...product, ...weighing, hiddenCatalogChannels } as CatalogProduct;
}
