import { readFeedPath } from "../../src/catalog/feeds/feedAddress";
import { buildGoogleMerchantCsv } from "../../src/catalog/feeds/googleMerchantFeed";
import { buildMetaCatalogCsv } from "../../src/catalog/feeds/metaFeed";
import { buildPublishedFeedRows } from "../../src/catalog/feeds/publishedFeed";
import { isPublishedIndexDoc } from "../../src/catalog/publish/indexDocument";
import {
  assembleSnapshotFromChunks,
  isSnapshotManifest,
  type PublicCatalogSnapshotManifest,
} from "../../src/catalog/snapshot/snapshotChunks";
import type { PublicCatalogSnapshot } from "../../src/catalog/snapshot/snapshotRecord";
import { decodeFields } from "../../src/core/backend/documentValues";
import { finishInSlices } from "../../src/core/runtime/slices";
import { isGoogleMerchantFeedEnabled } from "../../src/core/settings/featureFlags";
import { normalizeStoreSlug } from "../../src/core/settings/storeAddresses";
import type { Draft, RunChange } from "../draft";
import { ServiceError } from "../errors";
import type { Service } from "../exchange";
import type { ReadFile } from "../files/readFile";
import { collectionTable, type StoredDocument } from "../firestore/documents";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { accountTable } from "../plainDocuments";
import { findCatalogFile, readPublishedFile } from "./publishedFiles";

/** Serves a store's products in the form in which Meta and Google fetch them. */
export const createCatalogFeeds = (change: RunChange, readFile: ReadFile): Service => ({
  async handle({ path, response }) {
    const { network, storeId = "" } = readFeedPath(path) ?? {};
    const isOpen = network === "meta" || (network === "google" && isGoogleMerchantFeedEnabled);
    const found = isOpen ? await change((draft) => findCatalogOfStore(draft, storeId)) : undefined;
    const snapshot = found && (await readPublishedCatalog(readFile, found.catalog));
    if (!snapshot) throw new ServiceError("NOT_FOUND", "No catalog was published for this store.");
    const ownerUid = readText(found.catalog, "ownerUid");
    const { isSlugTaken } = found;
    const rows = await finishInSlices(buildPublishedFeedRows({ snapshot, ownerUid, storeId, isSlugTaken }));
    response.writeHead(200, { "Content-Type": "text/csv; charset=utf-8", "Cache-Control": "no-cache" });
    response.end(network === "google" ? buildGoogleMerchantCsv(rows) : buildMetaCatalogCsv(rows));
  },
});

/**
 * Finds a store's catalog by the store's id. The id is unique only within its account, and anybody can read it in the
 * catalog. If several accounts have published a catalog with this id, the one whose store was founded first counts.
 * Somebody who has worked there could otherwise publish one before the store does.
 */
function findCatalogOfStore(draft: Draft, storeId: string) {
  const found = draft
    .find<StoredDocument>(collectionTable("public_catalogs"), { storeId })
    .map(([id, { fields }]) => ({ id, catalog: decodeFields(fields) }));
  const [first] = [...new Set(found.map(({ catalog }) => readText(catalog, "ownerUid")))]
    .flatMap((ownerUid) => {
      const store = draft.get<StoredDocument>(accountTable(ownerUid, "stores"), storeId);
      return store ? { ownerUid, foundedAt: store.createTime } : [];
    })
    .sort((one, other) => (one.foundedAt < other.foundedAt ? -1 : 1));
  const own = found.filter(({ catalog }) => catalog.ownerUid === first?.ownerUid);
  const catalog = own.map((one) => one.catalog).find(isPublishedIndexDoc);
  const shortName = normalizeStoreSlug(catalog?.storeName);
  return catalog && { catalog, isSlugTaken: own.every(({ id }) => id !== shortName) };
}

/** Reads a published catalog with all its products. */
async function readPublishedCatalog(
  readFile: ReadFile,
  catalog: PlainRecord,
): Promise<PublicCatalogSnapshot | undefined> {
  const file: unknown = await readPublishedFile(readFile, findCatalogFile(catalog));
  if (!isSnapshotManifest(file)) return file as PublicCatalogSnapshot | undefined;
  const chunks = await Promise.all(file.chunks.map((chunk) => readChunk(readFile, chunk)));
  return chunks.includes(undefined) ? undefined : assembleSnapshotFromChunks(file, chunks);
}

/** Reads the chunk that belongs to the catalog's publication. Nothing replaces it while it is read. */
const readChunk = (readFile: ReadFile, { versionPath, path }: PublicCatalogSnapshotManifest["chunks"][number]) =>
  readPublishedFile(readFile, versionPath || path);
