import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getUtf8ByteLength } from "../../core/rules/recordSize";
import { getCatalogIdSlug, normalizeStoreSlug } from "../../core/settings/storeAddresses";
import { serializePublicCustomerFormConfig } from "../../customers/customerFormConfig";
import { normalizeCatalogMarketingIntegrations } from "../analytics/marketingTags";
import { resolveCatalogOfflineStorageLimit } from "../offlineStorageLimit";
import { normalizeGoogleSiteVerificationToken } from "../siteVerificationToken";
import { serializeSnapshotJson, toSafeSnapshotVersion } from "../snapshot/snapshotFiles";
import { isPublicOrderingAllowed } from "../storeContacts";
import type { IndexDocStatus } from "./publication";
import type { CatalogPublishPayload } from "./publishPayload";
import type { PublicCatalogPublishResult } from "./publishResult";
import { buildCatalogSeoIndex, buildPremiumSeoIndex } from "./searchEngineBlocks";

/**
 * The document that buyers' pages read first. It says which files contain the catalog, and whether it is open. A catalog has
 * the same document under each of its names:
 *
 *   tienda-sol-<owner>_<store>   the main one, which search engines know
 *   <owner>_<store>              for links from before addresses contained the store's name
 *   tienda-sol                   for the short address, which may already belong to another account's store
 */
export type PublicCatalogIndexDoc = ReturnType<typeof describeCatalog> & {
  snapshotAliasOnly?: true;
};

export interface IndexDocSource {
  payload: CatalogPublishPayload;
  /** The result of the publication. Empty while the catalog's files aren't uploaded yet. */
  publishResult?: Partial<PublicCatalogPublishResult>;
  status?: IndexDocStatus;
  now?: string;
  /** The present document. Buyers continue to read the publication that it names until there is a new one. */
  previousIndexDoc?: Fields;
  /** True when the short address belongs to another account's store. */
  isSlugTaken?: boolean;
}

export function buildPublicCatalogIndexDoc(source: IndexDocSource): PublicCatalogIndexDoc {
  const { payload, publishResult = {}, now = new Date().toISOString(), previousIndexDoc } = source;
  const isBlocked = payload.status === "blocked";
  const status = isBlocked ? "blocked" : (source.status ?? "ready");
  // A blocked catalog is never open, whatever was uploaded.
  const result =
    isBlocked && publishResult.mode === "published" ? { ...publishResult, mode: undefined } : publishResult;
  const indexDoc = describeCatalog({ ...source, publishResult: result, status, now });
  return keepPublishedIndexFields({ indexDoc, previousIndexDoc, publishResult: result, requestedStatus: status });
}

function describeCatalog(source: IndexDocSource & Required<Pick<IndexDocSource, "publishResult" | "status" | "now">>) {
  const { payload, publishResult: result, status, now, previousIndexDoc, isSlugTaken = false } = source;
  const isPublished = result.mode === "published";
  const publicSlug = normalizeStoreSlug(payload.storeName);
  const snapshotVersion = result.snapshotVersion ?? "";
  const isChunked = Boolean(result.chunkCount);
  const shared = describeSettings(source);
  const { showAllPaymentMethods, showCashOnDelivery, allowPublicOrders, ...ordering } = shared;
  const catalogSeoIndex = buildCatalogSeoIndex({
    payload,
    publishResult: result,
    status,
    publicSlug,
    now,
    isSlugTaken,
  });
  return {
    id: payload.id,
    canonicalCatalogId: payload.id,
    legacyId: payload.legacyId,
    ownerUid: payload.ownerUid,
    storeId: payload.storeId,
    publicSlug,
    slugCandidates: buildCatalogSlugCandidates(source, publicSlug),
    storeName: payload.storeName,
    status,
    isPublished,
    snapshotVersion,
    safeSnapshotVersion: toSafeSnapshotVersion(snapshotVersion),
    snapshotGeneratedAt: result.generatedAt ?? "",
    manifestPath: result.manifestPath ?? "",
    manifestUrl: result.manifestUrl ?? "",
    catalogJsonPath: (!isChunked && result.storagePath) || "",
    catalogJsonUrl: (!isChunked && result.publicUrl) || "",
    chunkCount: result.chunkCount ?? 0,
    productCount: result.productCount ?? 0,
    totalSizeBytes: result.totalSizeBytes ?? 0,
    maxFileSizeBytes: result.maxFileSizeBytes ?? 0,
    schemaVersion: result.snapshot?.schemaVersion ?? 1,
    catalogPublishedSignature:
      result.catalogPublishedSignature || String(previousIndexDoc?.catalogPublishedSignature ?? ""),
    snapshotOwnershipOnly: true,
    ...ordering,
    catalogShowAllPaymentMethods: showAllPaymentMethods,
    catalogShowCashOnDelivery: showCashOnDelivery,
    settings: shared,
    sitemapEligible: catalogSeoIndex.indexable,
    catalogSeoIndex,
    premiumSeoIndex: buildPremiumSeoIndex({ payload, publishResult: result, status, publicSlug, now, isSlugTaken }),
    updatedAt: now,
    publishedAt: isPublished ? now : "",
  };
}

/** Returns the settings of the published catalog, or those of the store's record if nothing is published. */
function describeSettings({ payload, publishResult }: IndexDocSource) {
  const snapshot = publishResult?.snapshot;
  const places: Fields[] = [toFields(snapshot?.settings), payload.settings];
  const isEitherTrue = (name: keyof CatalogPublishPayload["settings"]) => places.some((place) => place[name] === true);
  const isNeitherFalse = (name: keyof CatalogPublishPayload["settings"]) =>
    places.every((place) => place[name] !== false);
  const settings = snapshot?.settings ?? payload.settings;
  const arePaymentsEnabled = isEitherTrue("catalogPaymentsEnabled");
  const { limitGb, limitBytes, unlimited } = resolveCatalogOfflineStorageLimit({
    ...payload.settings,
    ...snapshot?.settings,
  });
  return {
    catalogAccentColor: settings.catalogAccentColor,
    publicCustomerFormConfig: serializePublicCustomerFormConfig(settings.publicCustomerFormConfig),
    allowPublicOrders: isPublicOrderingAllowed(snapshot ?? payload),
    catalogPaused: isEitherTrue("catalogPaused"),
    catalogPaymentsEnabled: arePaymentsEnabled,
    catalogCheckoutEnabled: arePaymentsEnabled || isEitherTrue("catalogCheckoutEnabled"),
    catalogCheckoutMethods: settings.catalogCheckoutMethods.slice(0, 5),
    catalogWhatsAppCheckoutEnabled: isNeitherFalse("catalogWhatsAppCheckoutEnabled"),
    catalogPickupEnabled: isNeitherFalse("catalogPickupEnabled"),
    showAllPaymentMethods: isEitherTrue("showAllPaymentMethods"),
    showCashOnDelivery: isEitherTrue("showCashOnDelivery"),
    catalogOfflineStorageLimitGb: limitGb,
    catalogOfflineStorageLimitBytes: limitBytes,
    catalogOfflineStorageUnlimited: unlimited,
    googleMerchantSiteVerificationToken: normalizeGoogleSiteVerificationToken(
      settings.googleMerchantSiteVerificationToken,
    ),
    catalogAnalyticsEnabled: true,
    catalogMarketingIntegrations: normalizeCatalogMarketingIntegrations(settings),
  };
}

const MOST_SLUG_CANDIDATES = 12;

/** Lists all names under which buyers may look for the catalog. */
function buildCatalogSlugCandidates({ payload, publishResult }: IndexDocSource, publicSlug: string): string[] {
  const store = publishResult?.snapshot?.store;
  const configs = [payload, payload.settings, publishResult?.snapshot?.settings].map((holder) =>
    toFields(holder?.premiumStoreConfig),
  );
  const names = [
    ...[publicSlug, store?.slug, payload.storeName, store?.name, getCatalogIdSlug(payload.id)],
    ...configs.map(({ slug }) => slug),
  ];
  return listSlugCandidates(names.map(normalizeStoreSlug));
}

const listSlugCandidates = (slugs: string[]) => [...new Set(slugs)].slice(0, MOST_SLUG_CANDIDATES);

/** The fields that say which publication buyers read. */
const INDEX_DOC_PUBLICATION_FIELDS = [
  "status",
  "isPublished",
  "snapshotVersion",
  "safeSnapshotVersion",
  "snapshotGeneratedAt",
  "manifestPath",
  "manifestUrl",
  "catalogJsonPath",
  "catalogJsonUrl",
  "chunkCount",
  "productCount",
  "totalSizeBytes",
  "maxFileSizeBytes",
  "schemaVersion",
  "catalogPublishedSignature",
  "catalogSeoIndex",
  "sitemapEligible",
  "premiumSeoIndex",
  "publishedAt",
] as const satisfies readonly (keyof PublicCatalogIndexDoc)[];

interface IndexDocChange {
  indexDoc: PublicCatalogIndexDoc;
  previousIndexDoc: Fields | undefined;
  publishResult: Partial<PublicCatalogPublishResult>;
  requestedStatus: IndexDocStatus;
}

/**
 * Keeps a published catalog open while the next publication is prepared, and if that fails. Its name, its form and its
 * ways to order change with the store at once.
 */
function keepPublishedIndexFields(change: IndexDocChange): PublicCatalogIndexDoc {
  const { indexDoc, previousIndexDoc, publishResult, requestedStatus } = change;
  const isReplaced = publishResult.mode === "published" || requestedStatus === "blocked";
  if (isReplaced || !isPublishedIndexDoc(previousIndexDoc)) return indexDoc;
  const kept = INDEX_DOC_PUBLICATION_FIELDS.filter((name) => previousIndexDoc?.[name] !== undefined);
  return { ...indexDoc, ...Object.fromEntries(kept.map((name) => [name, previousIndexDoc?.[name]])) };
}

export function isPublishedIndexDoc(indexDoc: Fields | undefined): boolean {
  if (indexDoc?.isPublished !== true) return false;
  return indexDoc.status === "published" || (indexDoc.status === "ready" && hasSnapshotPointer(indexDoc));
}

const POINTERS = ["manifestPath", "catalogJsonPath", "manifestUrl", "catalogJsonUrl", "snapshotVersion"];

const hasSnapshotPointer = (indexDoc: Fields) => POINTERS.some((name) => Boolean(indexDoc[name]));

/** Returns the first document that names a publication, or else the first one that exists. */
export function pickPublishedIndexDoc(...indexDocs: (Fields | undefined)[]): Fields | undefined {
  return indexDocs.find(isPublishedIndexDoc) ?? indexDocs.find(Boolean);
}

/**
 * Builds the document for another name of the same catalog, by default the short one. Only the main document is meant
 * for search engines.
 */
export function buildPublicCatalogAliasDoc(source: IndexDocSource, name?: string): PublicCatalogIndexDoc {
  const indexDoc = buildPublicCatalogIndexDoc(source);
  const id = name ?? indexDoc.publicSlug;
  return {
    ...indexDoc,
    id,
    publicSlug: id,
    slugCandidates: listSlugCandidates([id, ...indexDoc.slugCandidates]),
    snapshotAliasOnly: true,
    sitemapEligible: false,
  };
}

/**
 * Fields that must not be in this document. They aren't public, or too large for a document that is read at each visit.
 */
const INDEX_DOC_FORBIDDEN_KEYS = [
  "products",
  "items",
  "variants",
  "addons",
  "options",
  "customers",
  "orders",
  "chats",
  "profiles",
  "permissions",
];

const INDEX_DOC_LIMIT_BYTES = 51_200;

export const measureIndexDocBytes = (indexDoc: object) => getUtf8ByteLength(serializeSnapshotJson(indexDoc));

export function assertPublicCatalogIndexDoc<Doc extends object>(indexDoc: Doc): Doc {
  const forbidden = INDEX_DOC_FORBIDDEN_KEYS.find((key) => Object.hasOwn(indexDoc, key));
  if (forbidden) throw new Error(`public_catalogs no debe incluir ${forbidden}.`);
  const size = measureIndexDocBytes(indexDoc);
  if (size > INDEX_DOC_LIMIT_BYTES) {
    throw new Error(`public_catalogs index doc pesa ${size.toLocaleString("es-CO")} bytes y supera 50 KB.`);
  }
  return indexDoc;
}
