import type { StoreMediaOwnerContext } from "../../core/backend/storeOwnership";
import { toText } from "../../core/rules/text";
import { finishInSlices } from "../../core/runtime/slices";
import { normalizeStoreSlug } from "../../core/settings/storeAddresses";
import type { PublicCatalogSnapshot } from "../snapshot/snapshotRecord";
import { signPresentCatalog } from "../snapshot/snapshotSignature";
import { findUnuploadedCatalogImages } from "../snapshot/validation/unsentImages";
import { applyCatalogWatermarkToSnapshot } from "../watermark/watermarkedCopies";
import { tidyEarlierCatalogs } from "./earlierCatalogs";
import type { IndexDocSource } from "./indexDocument";
import type { PublicationInput, PublishObserver, PublishProgressEvent } from "./publication";
import { type HeardPublications, placeAfterHeard, refuseOvertaken } from "./publicationOrder";
import { CATALOG_PUBLISH_LONG_STEP_TIMEOUT_MS, type PublicationSteps } from "./publicationSteps";
import { buildCatalogPublishPayload, type CatalogPublishPayload } from "./publishPayload";
import type { PublicCatalogPublishResult } from "./publishResult";
import { publishPublicCatalogSnapshot } from "./publishSnapshot";
import { readPublicCatalogIndexDoc } from "./storedIndexDocuments";
import { type SnapshotUploadAdapter, storageSnapshotUploadAdapter } from "./uploadSnapshotFile";
import {
  getPublicSlug,
  prepareIndexDocuments,
  publishCatalogIndexDocument,
  readKnownIndexDocs,
} from "./writeIndexDocuments";

export interface PublicationRun {
  input: PublicationInput;
  /** Of the store, before the input was read. */
  heard: HeardPublications;
  steps: PublicationSteps;
  /** For whom the device uploads. */
  uploadAuthContext: StoreMediaOwnerContext;
  /** Buyers get again what they had: nothing of it is made of the records. */
  kept?: KeptCatalog;
  /** Photos that still lie in the records as text are left out, where only the store's own devices can send them. */
  mayLackPhotos?: boolean;
  onProgress?: (event: PublishProgressEvent) => void;
}

export interface KeptCatalog {
  snapshot: PublicCatalogSnapshot;
  signature: string;
}

export interface PublishedCatalog {
  payload: CatalogPublishPayload;
  publishResult: PublicCatalogPublishResult;
  catalogPublishedSignature: string;
  publishedAt: string;
  /** Another account's store has the short address. */
  isSlugTaken: boolean;
  lacksPhotos: boolean;
}

/** What a publication writes onto the store's record. */
export interface CatalogPublishPatch {
  catalogPublishedSignature: string;
  catalogPublishedAt: string;
  /** By what buyers find it: it is made of the name under which it was published. */
  publicSlug: string;
  /** Another account's store has the short address. */
  catalogSlugTaken: boolean;
}

export const buildCatalogPublishPatch = (published: PublishedCatalog): CatalogPublishPatch => ({
  catalogPublishedSignature: published.catalogPublishedSignature,
  catalogPublishedAt: published.publishedAt,
  publicSlug: getPublicSlug(published.payload),
  catalogSlugTaken: published.isSlugTaken,
});

/**
 * Makes a store's records the catalog that buyers see:
 *
 *   its names are prepared ──> its files are sent ──> its names show the new files ──> what is left of earlier ones goes
 *
 * Until the third step buyers see the catalog of before, and they go on doing so when an earlier one fails. Rejects then.
 */
export async function runCatalogPublication(run: PublicationRun): Promise<PublishedCatalog> {
  const { input, heard, steps, onProgress } = run;
  const payload = buildCatalogPublishPayload(input);
  onProgress?.({ phase: "index", percent: 2, message: "Preparando el catálogo público..." });
  const known = await readKnownIndexDocs(input, payload, steps);
  await prepareIndexDocuments(payload, known, steps, heard);

  const { isSlugTaken } = known;
  const sent = await sendSnapshot(run, keepToOwnNames(payload, isSlugTaken));
  const signature = run.kept?.signature ?? (await finishInSlices(signPresentCatalog(input)));
  const lacksPhotos =
    run.mayLackPhotos === true && (await finishInSlices(findUnuploadedCatalogImages(input))).length > 0;
  // The store's devices find that buyers miss something, and publish the photos with the next change.
  const catalogPublishedSignature = lacksPhotos ? `${signature}:without-photos` : signature;
  const publishResult = { ...sent, catalogPublishedSignature };

  onProgress?.({ phase: "index", percent: 97, message: "Confirmando los enlaces públicos..." });
  const now = new Date().toISOString();
  const source: IndexDocSource = { payload, publishResult, status: "published", isSlugTaken, now };
  const indexDoc = await publishCatalogIndexDocument(source, steps, heard);
  if (indexDoc) await tidyEarlierCatalogs(source, indexDoc, steps);
  onProgress?.({ phase: "complete", percent: 100, message: "Catálogo público actualizado." });
  const publishedAt = (run.kept && toText(input.store.catalogPublishedAt)) || now;
  return { payload, publishResult, catalogPublishedSignature, publishedAt, isSlugTaken, lacksPhotos };
}

/**
 * Whatever a store's record says, its files go under the catalog's own names alone: who publishes for many stores could
 * otherwise replace another's.
 */
function keepToOwnNames(payload: CatalogPublishPayload, isSlugTaken: boolean): SnapshotUploadAdapter {
  return async (file) => {
    const folder = decodeURIComponent(file.path.split("/")[1] ?? "");
    const isShortName = !isSlugTaken && normalizeStoreSlug(folder) === getPublicSlug(payload);
    if (folder !== payload.id && !isShortName) throw new Error("Esa dirección es de otra tienda.");
    return storageSnapshotUploadAdapter(file);
  };
}

async function sendSnapshot(
  run: PublicationRun,
  uploadAdapter: SnapshotUploadAdapter,
): Promise<PublicCatalogPublishResult> {
  const { input, heard, steps, uploadAuthContext, onProgress, kept } = run;
  const send = (observer: PublishObserver) =>
    publishPublicCatalogSnapshot(input, {
      ...observer,
      dryRun: false,
      uploadAdapter,
      uploadAuthContext,
      mayLackPhotos: run.mayLackPhotos,
      published: kept?.snapshot,
      async prepareSnapshot(snapshot, publishing) {
        const marking = { ...publishing, authContext: uploadAuthContext };
        // Its photos have their mark already.
        const prepared = kept ? snapshot : await applyCatalogWatermarkToSnapshot(snapshot, marking);
        await refuseOvertaken(heard, readPublicCatalogIndexDoc);
        return placeAfterHeard(prepared, heard);
      },
    });
  const tell = (event: PublishProgressEvent) => onProgress?.(placeInRun(event));
  const result = await steps.run("snapshot-upload", send, CATALOG_PUBLISH_LONG_STEP_TIMEOUT_MS, tell);
  if (result.ok && result.mode === "published") return result;
  throw new Error(result.error || "No se pudo publicar el snapshot JSON.");
}

/** Marking the photos takes most of the time. */
function placeInRun(event: PublishProgressEvent): PublishProgressEvent {
  const [start, share] = event.phase === "watermark" ? [5, 0.7] : [76, 0.2];
  return { ...event, percent: Math.round(start + share * event.percent) };
}
