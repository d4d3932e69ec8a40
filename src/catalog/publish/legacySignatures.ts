/*
 * Recomputes the signatures of two earlier forms from a store's present records and compares them
 * with the one on its record. The prefix of the stored signature decides which form is computed.
 * Both forms take the store's visible products in catalog order and pass them to one signing
 * function, which describes store, categories and products as plain fields and makes the
 * fingerprint. The older form adds the ranking by sales. The longer work is done in generators, so
 * a caller has to run them to get the result. Defaults and fallbacks in the describing functions
 * are signed as well, so changing one makes unchanged catalogs look outdated.
 */
import type { StoreRecord } from "../../core/rules/accountRecords";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { fingerprintWithList } from "../../core/rules/fingerprint";
import { canSellWithoutStock, countProductStock } from "../../core/rules/productCodes";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { asArray, compareTexts, firstText, toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { mapInSlices, type SlicedWork } from "../../core/runtime/slices";
import { serializePublicCustomerFormConfig } from "../../customers/customerFormConfig";
import { normalizeCatalogCategories } from "../../goods/model/catalogCategories";
import { getAddonKey } from "../../goods/model/productAddons";
import { isProductHiddenInChannel } from "../../goods/model/productChannelVisibility";
import type { InventoryProduct, ProductVariant } from "../../goods/model/productRecord";
import { normalizeProductAttributes, normalizeSubcategory } from "../../goods/model/productTaxonomy";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { normalizeCatalogWholesaleSettings } from "../../goods/model/wholesaleSettings";
import { normalizeCatalogWatermark } from "../../inventory/media/watermark/watermarkSettings";
import { buildCatalogPromotionCampaigns } from "../../pos/promotions/catalogPromotions";
import { normalizePromotionOffersTitle } from "../../pos/promotions/promotionCampaigns";
import { buildPublicPremiumStoreProfile } from "../../store-design/storeProfile";
import { buildCatalogAboutBlocks, type CatalogAboutBlock } from "../about/aboutBlocks";
import { normalizeCatalogDisplayStyle, normalizePhotoAspectRatio } from "../displayStyle";
import { resolveCatalogOfflineStorageLimit } from "../offlineStorageLimit";
import { getCatalogProductKey, getPublicVisibleProducts, sortProductsByCatalogOrder } from "../publicProducts";
import { rankProductsBySales } from "../salesRanking";
import { getCatalogAccentColor } from "../snapshot/snapshotStore";
import { serializeCatalogContacts } from "../storeContacts";
import type { PublicationInput } from "./publication";

/*
 * Earlier versions signed catalogs in forms of their own. A store that has published nothing since still has such a
 * signature on its record, and its catalog is current as long as the same form produces the same text. The text is
 * JSON, so the order of the fields below is part of the form, and no field may be added.
 */
const V3 = "catalog-v3";
const V2 = "catalog-v2";

/**
 * Returns whether buyers see the present state of a store that an earlier version has published. Always false for
 * signatures of the present form.
 */
export function* matchesLegacySignature(input: PublicationInput): SlicedWork<boolean> {
  const { store, sales } = input;
  const stored = toText(store.catalogPublishedSignature).trim();
  // The colon belongs to the test, so that a longer version name with the same beginning isn't
  // taken for this form. A signature with neither prefix is refused below before any product is
  // described.
  if (stored.startsWith(`${V3}:`)) return stored === (yield* computeLegacyCatalogSignatureV3(input));
  if (!stored.startsWith(`${V2}:`)) return false;
  // Without this limit, sales made after the publication could reorder the best sellers and make
  // the catalog look outdated although nobody has edited it.
  const publishedSales = filterRecordsUpTo(sales, store.catalogPublishedAt);
  return stored === (yield* computeCatalogSignatureV2({ ...input, sales: publishedSales }));
}

type SignedRecords = Pick<PublicationInput, "store" | "inventoryItems">;

export function* computeLegacyCatalogSignatureV3(records: SignedRecords): SlicedWork<string> {
  // The empty object means that this form signs nothing besides store, categories and products.
  return yield* signLegacyCatalog(records, listVisibleProducts(records), {}, V3);
}

/** This form also contains the best-selling products in their order. */
export function* computeCatalogSignatureV2({
  sales,
  ...records
}: SignedRecords & Pick<PublicationInput, "sales">): SlicedWork<string> {
  // The ranking covers the visible products alone, so sales of hidden ones can't add an entry to
  // the order.
  const products = listVisibleProducts(records);
  const ranks = yield* rankProductsBySales(products, sales);
  // A product without a rank gets 0 and so comes before those with a positive rank. Products of
  // equal rank are sorted by id, which keeps the text independent of the order of the records. The
  // rank is looked up by the trimmed id, but the id is signed as it is stored.
  const metaCatalogOrder = products
    .map(({ id }) => ({ id: toText(id), rank: ranks.get(toText(id).trim()) ?? 0 }))
    .sort((one, other) => one.rank - other.rank || compareTexts(one.id, other.id));
  return yield* signLegacyCatalog(records, products, { metaCatalogOrder }, V2);
}

/**
 * Returns the records up to a time. Those without a readable time are kept. Without a valid `time`, all records are.
 */
export function filterRecordsUpTo<Row extends Fields>(records: readonly Row[], time: unknown): readonly Row[] {
  // An unreadable limit becomes infinity, so that the comparison below holds for every record.
  const end = toTimestampMs(time) ?? Number.POSITIVE_INFINITY;
  // The limit itself is included. With a limit of 5 March at 12:00, a sale of 4 March stays and
  // one of 6 March goes. A record whose time can't be read counts as time 0, and thus as older
  // than any present-day limit.
  return records.filter(({ createdAt, date }) => (toTimestampMs(createdAt || date) ?? 0) <= end);
}

function* signLegacyCatalog(
  { store }: SignedRecords,
  products: readonly InventoryProduct[],
  more: Fields,
  prefix: string,
): SlicedWork<string> {
  // Maps a product's key to its place in the store's own order: for ["queso", "pan"], queso has 0
  // and pan 1. A product that isn't in that order is signed with -1, not with its position in the
  // sorted list.
  const places = new Map(getProductOrder(store).map((key, place) => [key, place]));
  const isRestaurant = isRestaurantModeEnabled(store);
  // Products are turned into JSON one at a time, so that a large catalog can be handled in slices.
  // JSON.stringify writes fields in the order in which describeProduct lists them, so that order
  // must stay.
  const items = yield* mapInSlices(products, (product) =>
    JSON.stringify(describeProduct(product, places.get(getCatalogProductKey(product)) ?? -1, isRestaurant)),
  );
  const record = { store: describeStore(store), categories: describeCategories(store), ...more };
  // The finished product texts join the record under the name "products". The result has to equal
  // the fingerprint of one object that contains them as a field.
  return yield* fingerprintWithList(record, { name: "products", items, prefix });
}

function listVisibleProducts({ store, inventoryItems }: SignedRecords): InventoryProduct[] {
  // Records of the account's other stores must go first, or their products would be signed as part
  // of this catalog.
  const items = inventoryItems.filter(({ storeId }) => storeId === store.id);
  return sortProductsByCatalogOrder(getPublicVisibleProducts(items), getProductOrder(store));
}

function getProductOrder({ catalogProductOrder, settings }: StoreRecord): string[] {
  // The list on the store itself wins over the one in its settings, even when it is empty, because
  // ?? falls back on null and undefined alone.
  const keys = asArray(catalogProductOrder ?? toFields(settings).catalogProductOrder).map((key) => toText(key).trim());
  // Repeated keys keep their first place and blank ones are dropped: " pan", "pan" and "" leave
  // just "pan". The places signed for products count from this cleaned list.
  return [...new Set(keys)].filter(Boolean);
}

function describeStore(store: StoreRecord): Fields {
  const color = getCatalogAccentColor(store);
  const wholesale = normalizeCatalogWholesaleSettings(store);
  const offline = resolveCatalogOfflineStorageLimit(store);
  // The flags are read in three ways, and the difference matters for records that lack them or
  // contain other values. Boolean() accepts any truthy value, === true accepts nothing but true,
  // and !== false treats a missing flag as on. So a store without flags is signed as not paused
  // but as showing uncategorized products. The slogan is trimmed before it is cut to 120
  // characters, so a change beyond that doesn't alter the signature.
  return {
    id: toText(store.id),
    name: toText(store.name),
    customLogo: toText(store.customLogo),
    customLogoBg: toText(store.customLogoBg) || "black",
    primaryColor: color,
    catalogAccentColor: color,
    catalogEnabled: Boolean(store.catalogEnabled),
    catalogPaused: store.catalogPaused === true,
    catalogWholesaleEnabled: store.catalogWholesaleEnabled === true,
    catalogWholesalePricingConfigured: store.catalogWholesalePricingConfigured === true,
    catalogWholesalePricingMode: wholesale.pricingMode,
    catalogWholesaleDiscountPercent: wholesale.discountPercent,
    catalogWholesaleMinimumQuantity: wholesale.minimumQuantity,
    catalogWholesaleOnlinePaymentsEnabled: store.catalogWholesaleOnlinePaymentsEnabled !== false,
    catalogWhatsapp: toText(store.catalogWhatsapp),
    catalogContactPhones: serializeCatalogContacts(store.catalogContactPhones, store.catalogWhatsapp),
    catalogContactMessage: toText(store.catalogContactMessage),
    catalogSlogan: toText(store.catalogSlogan).trim().slice(0, 120),
    catalogDisplayStyle: normalizeCatalogDisplayStyle(store.catalogDisplayStyle),
    catalogPhotoAspectRatio: normalizePhotoAspectRatio(store.catalogPhotoAspectRatio),
    catalogShowCategoriesFirst: Boolean(store.catalogShowCategoriesFirst),
    catalogShowUncategorized: store.catalogShowUncategorized !== false,
    catalogShowAllPaymentMethods: store.catalogShowAllPaymentMethods === true,
    catalogShowCashOnDelivery: store.catalogShowCashOnDelivery === true,
    catalogOfflineStorageLimitGb: offline.limitGb,
    catalogOfflineStorageLimitBytes: offline.limitBytes,
    catalogOfflineStorageUnlimited: offline.unlimited,
    catalogWatermark: normalizeCatalogWatermark(store),
    catalogSocialLinks: asArray(store.catalogSocialLinks)
      .map(toFields)
      .map(({ network, url }) => ({ network: toText(network), url: toText(url) })),
    catalogAboutDescription: toText(store.catalogAboutDescription),
    catalogAboutPhotos: asArray(store.catalogAboutPhotos).map(toText),
    catalogAboutBlocks: buildCatalogAboutBlocks(store, { imageLimit: 8 }).map(describeAboutBlock),
    publicCustomerFormConfig: serializePublicCustomerFormConfig(store.publicCustomerFormConfig ?? {}),
    premiumStoreConfig: buildPublicPremiumStoreProfile(store.premiumStoreConfig, store),
    promotionCampaigns: buildCatalogPromotionCampaigns(store.promotionCampaigns),
    promotionOffersTitle: normalizePromotionOffersTitle(store.promotionOffersTitle),
    catalogProductOrder: getProductOrder(store),
  };
}

function describeAboutBlock(block: CatalogAboutBlock): Fields {
  // The copy is typed as loose fields so that all eight can be read from any kind of block,
  // whether it has them or not. Missing texts, images and heights then get a fixed default, as
  // with a photo's height, which is signed as 0.
  const { id, type, content, src, images, frame, height, alt }: Fields = { ...block };
  return {
    id,
    type,
    content: toText(content),
    src: toText(src),
    images: asArray(images),
    frame: toText(frame),
    height: height ?? 0,
    alt: toText(alt),
  };
}

function describeCategories({ catalogCategories }: StoreRecord): Fields[] {
  // Two flags are signed as one: a category that is inactive and one that is hidden in the catalog
  // both give active: false. Switching from one to the other therefore leaves the signature as it
  // was.
  return normalizeCatalogCategories(catalogCategories).map((category) => ({
    id: category.id,
    name: category.name,
    description: category.description,
    imageUrl: category.imageUrl,
    active: category.active && category.visibleInCatalog,
    order: category.order,
  }));
}

/**
 * Missing values and texts that aren't numbers become 0, while "500" is read as 500. Without this,
 * NaN would be written to the JSON as null.
 */
const readNumber = (value: unknown) => Number(value) || 0;

function describeProduct(product: InventoryProduct, orderInCatalog: number, isRestaurant: boolean): Fields {
  // The older field subcategory is read through loose fields and serves when there is no
  // subcategoryName. The id is then derived from the name if the product has none, as with
  // "Horneados", which gives "horneados".
  const { subcategory }: Fields = { ...product };
  const subcategoryName = firstText(product.subcategoryName, subcategory);
  // The restaurant flag counts in restaurant mode alone. In other stores false is signed, even if
  // the record still says true.
  const isSoldOut = isRestaurant && product.restaurantSoldOut === true;
  // Turns a stock into the state that is signed, for the product and for its variants. Restaurant
  // mode is checked first and ignores stock; then come products that may be sold without stock,
  // which are open at any number. For the rest, 5 and 4 both give "available" and 0 gives
  // "sold_out", so a sale changes the signature only when it uses up the stock.
  const getState = (stock: number) => {
    if (isRestaurant) return isSoldOut ? "sold_out" : "open";
    if (canSellWithoutStock(product)) return "open";
    return stock > 0 ? "available" : "sold_out";
  };
  // Neither cost nor the exact stock may be added here, since both change without a visible
  // effect. In restaurant mode madeToOrder and allowSaleWithoutStock ignore the product's own
  // settings and are true unless it is sold out. A negative wholesale price is signed as 0,
  // whereas a negative price stays as it is.
  return {
    id: toText(product.id),
    name: toText(product.name),
    price: readNumber(product.price),
    publicStockState: getState(countProductStock(product)),
    image: toText(product.image || product.images?.[0]),
    images: asArray(product.images).map(toText),
    description: toText(product.description),
    categoryId: toText(product.categoryId),
    subcategoryId: toText(product.subcategoryId || normalizeSubcategory(subcategoryName).id),
    subcategoryName,
    attributes: normalizeProductAttributes(asArray(product.attributes)),
    orderInCatalog,
    variants: getSelectableVariants(product).map((variant) => describeVariant(variant, getState)),
    addons: asArray(product.addons).map((addon) => ({
      id: getAddonKey(addon),
      name: toText(addon.name),
      price: readNumber(addon.price),
      images: asArray(addon.images).map(toText),
    })),
    allowMultipleAddons: Boolean(product.allowMultipleAddons),
    wholesaleEnabled: product.wholesaleEnabled === true,
    wholesalePrice: Math.max(0, readNumber(product.wholesalePrice)),
    madeToOrder: isRestaurant ? !isSoldOut : Boolean(product.madeToOrder),
    allowSaleWithoutStock: isRestaurant ? !isSoldOut : canSellWithoutStock(product),
    restaurantSoldOut: isSoldOut,
    visibleInMetaCatalog: !isProductHiddenInChannel(product, "whatsapp"),
  };
}

/**
 * The state comes from the product's rules but the variant's own stock, so a variant with 0 can be
 * sold out while the product is available. In restaurant mode all variants share the product's
 * state. A variant without an id is signed under its name, such as "Grande".
 */
function describeVariant(variant: ProductVariant, getState: (stock: number) => string): Fields {
  return {
    id: getVariantKey(variant),
    name: toText(variant.name),
    price: readNumber(variant.price),
    publicStockState: getState(readNumber(variant.stock)),
    images: asArray(variant.images).map(toText),
  };
}
