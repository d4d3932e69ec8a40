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

/** Settings that buyers' pages also read from the catalog itself. */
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

/** A store's catalog as its buyers' pages show it. */
export interface StorefrontCatalog extends FlatSettings {
  id: string;
  slug: string;
  seo: { title: string; description: string };
  /** Pages keep a copy only of what came from a published file. Empty for any other. */
  snapshotSource: "json" | "";
  snapshotVersion: string;
  generatedAt: string;
  /** Where a restaurant has said since what it can still serve. */
  restaurantMenuAvailabilityVersion?: string;
  status: "ready" | "blocked";
  catalogAccessBlocked: boolean;
  catalogIdentityRequired: boolean;
  /** Who receives the orders. */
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
  /** Never published. */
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
  /** These are only its first products. */
  hasMore?: boolean;
}

type CopiedFields =
  | "id"
  | "name"
  | "price"
  | "stock"
  | "thumbnail"
  | "categoryId"
  | "subcategoryId"
  | "subcategoryName"
  | "orderInCategory"
  | "wholesalePrice"
  | "restaurantMenu"
  | "metaCatalogRank"
  | "createdAt"
  | "published";

type FilledFields = "slug" | "images" | "attributes" | "variants" | "addons";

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
  /** What its price and its units are, of goods that are sold by weight. */
  weightUnit?: string;
}

/** Also of a file that an earlier version has published: what it lacks is as in a store that never chose. */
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

/** A restaurant's block was published for guests: it is taken as it is. */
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
    subcategoryId: product.subcategoryId,
    subcategoryName: product.subcategoryName,
    attributes,
    weightUnit,
    orderInCategory: product.orderInCategory,
    variants: asArray(product.variants),
    addons: asArray(product.addons),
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
  };
}
