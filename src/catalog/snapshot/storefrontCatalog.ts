import { type Fields, toFields } from "../../core/rules/cloudValues";
import { slugifyStoreName } from "../../core/rules/codes";
import { toPlainTextExcerpt } from "../../core/rules/richText/plainTextExcerpt";
import { asArray, sanitizePlainText, toText } from "../../core/rules/text";
import { readPublishedPremiumStoreConfig } from "../../store-design/storeProfile";
import { readSaleUnit } from "./saleUnit";
import type { CatalogStoreSettings, PublicCatalogSnapshot, SnapshotProduct, SnapshotStore } from "./snapshotRecord";
import { DEFAULT_COLOR, DEFAULT_CONTACT_MESSAGE } from "./snapshotStore";
import { firstSet } from "./snapshotValues";
import { buildCatalogStoreSettings } from "./storeSettings";

/** The settings that buyers' pages can also read directly from the catalog. */
const FLAT_SETTINGS = [
  "currency",
  "catalogDisplayStyle",
  "photoAspectRatio",
  "allowPublicOrders",
  "catalogPaused",
  "catalogPaymentsEnabled",
  "catalogCheckoutEnabled",
  "catalogWhatsAppCheckoutEnabled",
  "catalogPickupEnabled",
  "catalogOfflineStorageLimitGb",
  "catalogOfflineStorageLimitBytes",
  "catalogOfflineStorageUnlimited",
  "catalogAnalyticsEnabled",
  "catalogMarketingIntegrations",
  "catalogWatermark",
  "catalogPolicies",
  "catalogCheckoutMethods",
  "catalogWholesaleEnabled",
  "restaurant",
  "publicCustomerFormConfig",
  "premiumStoreConfig",
  "promotionCampaigns",
  "catalogProductOrder",
] as const satisfies readonly (keyof CatalogStoreSettings)[];

type FlatSettings = Pick<CatalogStoreSettings, (typeof FLAT_SETTINGS)[number]>;

/** A store's catalog in the form in which its buyers' pages use it. */
export interface StorefrontCatalog extends FlatSettings {
  id: string;
  slug: string;
  seo: { title: string; description: string };
  /** "json" if the catalog comes from a published file. Pages only keep a copy of such catalogs. */
  snapshotSource: "json" | "";
  snapshotVersion: string;
  generatedAt: string;
  /**
   * The version of the latest report about what a restaurant can still serve, if there was one since the publication.
   */
  restaurantMenuAvailabilityVersion?: string;
  status: "ready" | "blocked";
  catalogAccessBlocked: boolean;
  catalogIdentityRequired: boolean;
  /** The account that receives the orders. */
  ownerUid: string;
  storeId: string;
  storeName: string;
  catalogSlogan: string;
  businessType: string;
  storeLogo: string;
  storeLogoBg: string;
  storeLogoTintEnabled: boolean;
  storeLogoTintColor: string;
  primaryColor: string;
  catalogAccentColor: string;
  /** Always empty, because the store's address is never published. */
  address: "";
  whatsapp: string;
  contacts: NonNullable<SnapshotStore["contacts"]>;
  contactMessage: string;
  socialLinks: NonNullable<SnapshotStore["socialLinks"]>;
  about: {
    description: string;
    photos: string[];
    blocks: NonNullable<SnapshotStore["aboutBlocks"]>;
  };
  verificationStatus: string;
  categories: PublicCatalogSnapshot["categories"];
  catalogShowAllPaymentMethods: boolean;
  catalogShowCashOnDelivery: boolean;
  settings: CatalogStoreSettings;
  items: StorefrontItem[];
  /** True while the catalog only contains its first products. */
  hasMore?: boolean;
}

/** What buyers' pages don't need, or have in another form. The compiler asks for every other field of a product. */
type ReplacedFields =
  | "image"
  | "descriptionHtml"
  | "categoryName"
  | "category"
  | "categories"
  | "allowMultipleAddons"
  | "wholesaleEnabled"
  | "madeToOrder"
  | "allowSaleWithoutStock"
  | "restaurantSoldOut"
  | "catalogOriginalImages"
  | "visibleInMetaCatalog"
  | "visibleInGoogleMerchant";

type FilledFields = "slug" | "images" | "attributes" | "variants" | "addons";

type CopiedFields = Exclude<keyof SnapshotProduct, ReplacedFields | FilledFields>;

export interface StorefrontItem
  extends Pick<SnapshotProduct, CopiedFields>,
    Required<Pick<SnapshotProduct, FilledFields>> {
  image: string;
  description: string;
  categoryName: string;
  allowMultipleAddons: boolean;
  wholesaleEnabled: boolean;
  restaurantSoldOut: boolean;
  madeToOrder: boolean;
  allowSaleWithoutStock: boolean;
  /** The unit of weight that the price and the stock refer to. Only set for goods that are sold by weight. */
  weightUnit?: string;
}

/**
 * Converts a published file. Earlier versions may have written it, so missing settings get the values of a store that
 * never changed them.
 */
export function toStorefrontCatalog(snapshot: Partial<PublicCatalogSnapshot> = {}): StorefrontCatalog {
  const store: Partial<SnapshotStore> = snapshot.store ?? {};
  const settings = readPublishedSettings(toFields(snapshot.settings), store);
  const status = snapshot.status || "ready";
  return {
    ...(Object.fromEntries(FLAT_SETTINGS.map((name) => [name, settings[name]])) as unknown as FlatSettings),
    id: toText(snapshot.catalogId),
    slug: slugifyStoreName(store.slug || store.name),
    seo: {
      title: sanitizePlainText(snapshot.seo?.title, 140),
      description: toPlainTextExcerpt(snapshot.seo?.description, 220),
    },
    snapshotSource: "json",
    snapshotVersion: toText(snapshot.snapshotVersion),
    generatedAt: toText(snapshot.generatedAt),
    status,
    catalogAccessBlocked: status === "blocked" || store.catalogAccessBlocked === true,
    catalogIdentityRequired: store.catalogIdentityRequired === true,
    ownerUid: toText(snapshot.orderTarget?.ownerUid),
    storeId: toText(snapshot.orderTarget?.storeId),
    ...readPresentation(store),
    catalogAccentColor: toText(firstSet(store.catalogAccentColor, settings.catalogAccentColor)),
    categories: asArray(snapshot.categories),
    catalogShowAllPaymentMethods: settings.showAllPaymentMethods,
    catalogShowCashOnDelivery: settings.showCashOnDelivery,
    settings,
    items: asArray(snapshot.products).map(toStorefrontItem),
  };
}

/**
 * Reads the settings of a published file. The part for restaurants is used unchanged, because it was already prepared
 * for guests.
 */
function readPublishedSettings(published: Fields, store: Partial<SnapshotStore>): CatalogStoreSettings {
  const { businessType, primaryColor, catalogAccentColor } = store;
  const colors = { primaryColor, catalogAccentColor: firstSet(published.catalogAccentColor, catalogAccentColor) };
  return {
    ...buildCatalogStoreSettings({ ...published, ...colors, businessType }),
    catalogAnalyticsEnabled: published.catalogAnalyticsEnabled === true,
    premiumStoreConfig: readPublishedPremiumStoreConfig(published.premiumStoreConfig, toFields(store)),
    restaurant: published.restaurant as Fields | undefined,
  };
}

function readPresentation(store: Partial<SnapshotStore>) {
  return {
    storeName: store.name || "Catalogo",
    catalogSlogan: toText(store.slogan),
    businessType: toText(store.businessType),
    storeLogo: toText(store.logoUrl),
    storeLogoBg: store.logoBackground || "black",
    storeLogoTintEnabled: Boolean(store.logoTintEnabled),
    storeLogoTintColor: toText(store.logoTintColor),
    primaryColor: store.primaryColor || DEFAULT_COLOR,
    address: "" as const,
    whatsapp: toText(store.whatsapp),
    contacts: asArray(store.contacts),
    contactMessage: store.contactMessage || DEFAULT_CONTACT_MESSAGE,
    socialLinks: asArray(store.socialLinks),
    about: {
      description: toText(store.descriptionHtml),
      photos: asArray(store.aboutPhotos),
      blocks: asArray(store.aboutBlocks),
    },
    verificationStatus: store.verificationStatus || "not_submitted",
  };
}

function toStorefrontItem(product: SnapshotProduct): StorefrontItem {
  const images = asArray(product.images);
  const isMadeToOrder = Boolean(product.madeToOrder);
  const { attributes, weightUnit } = readSaleUnit(asArray(product.attributes));
  return {
    id: product.id,
    slug: slugifyStoreName(product.slug || product.name || product.id),
    name: product.name,
    price: product.price,
    stock: product.stock,
    image: product.image || images[0] || "",
    images,
    thumbnail: product.thumbnail,
    description: toText(product.descriptionHtml),
    categoryId: product.categoryId,
    categoryName: toText(product.categoryName || product.category),
    campaignCategoryId: product.campaignCategoryId,
    subcategoryId: product.subcategoryId,
    subcategoryName: product.subcategoryName,
    attributes,
    weightUnit,
    orderInCategory: product.orderInCategory,
    variants: asArray(product.variants),
    // Earlier versions also published what weighed goods can't be ordered with: extras that cost something.
    addons: asArray(product.addons).filter(({ price }) => !weightUnit || !price),
    allowMultipleAddons: product.allowMultipleAddons === true,
    wholesaleEnabled: product.wholesaleEnabled === true,
    wholesalePrice: product.wholesalePrice,
    madeToOrder: isMadeToOrder,
    allowSaleWithoutStock: isMadeToOrder && product.allowSaleWithoutStock !== false,
    restaurantSoldOut: product.restaurantSoldOut === true,
    restaurantMenu: product.restaurantMenu,
    metaCatalogRank: product.metaCatalogRank,
    createdAt: product.createdAt,
    published: product.published,
  } satisfies Record<keyof StorefrontItem, unknown>;
}
