import type { StoreMediaOwnerContext } from "../../core/backend/storeOwnership";
import { toText } from "../../core/rules/text";
import { finishInSlices } from "../../core/runtime/slices";
import { normalizeStoreSlug } from "../../core/settings/storeAddresses";
import type { PublicCatalogSnapshot } from "../snapshot/snapshotRecord";
import { signPresentCatalog } from "../snapshot/snapshotSignature";
import { findUnuploadedCatalogImages } from "../snapshot/validation/unsentImages";
import { UPLOAD_IMAGE_FIRST } from "../snapshot/validation/validationIssues";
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
  /** The publications that existed before the input was read. */
  heard: HeardPublications;
  steps: PublicationSteps;
  /** The account for which the device uploads. */
  uploadAuthContext: StoreMediaOwnerContext;
  /** A published catalog that is shown to buyers again. Then nothing is built from the records. */
  kept?: KeptCatalog;
  /**
   * True when photos that are stored as text in the records are left out, because only the store's own devices can
   * upload them.
   */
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
  /** True when the short address belongs to another account's store. */
  isSlugTaken: boolean;
  lacksPhotos: boolean;
}

/** The fields that a publication writes to the store's record. */
export interface CatalogPublishPatch {
  catalogPublishedSignature: string;
  catalogPublishedAt: string;
  /**
   * The short name under which buyers find the catalog. It is made from the name with which the store was published.
   */
  publicSlug: string;
  /** True when the short address belongs to another account's store. */
  catalogSlugTaken: boolean;
}

export const buildCatalogPublishPatch = (published: PublishedCatalog): CatalogPublishPatch => ({
  catalogPublishedSignature: published.catalogPublishedSignature,
  catalogPublishedAt: published.publishedAt,
  publicSlug: getPublicSlug(published.payload),
  catalogSlugTaken: published.isSlugTaken,
});

/**
 * Publishes a store's records as the catalog that buyers see:
 *
 *   prepare its names ──> upload its files ──> let its names show the new files ──> delete what is left of earlier ones
 *
 * Until the third step, buyers see the previous catalog, and they continue to if an earlier step fails. Then this rejects.
 */
export async function runCatalogPublication(run: PublicationRun): Promise<PublishedCatalog> {
  const { input, heard, steps, onProgress } = run;
  const payload = buildCatalogPublishPayload(input);
  onProgress?.({ phase: "index", percent: 2, message: "Preparando el catálogo público..." });
  const known = await readKnownIndexDocs(input, payload, steps);
  await prepareIndexDocuments(payload, known, steps, heard);

  const { isSlugTaken } = known;
  const sent = await sendSnapshot(run, keepToOwnNames(payload, isSlugTaken));
  const signature = run.kept?.signature ?? (await signPresentCatalog(input));
  const lacksPhotos =
    run.mayLackPhotos === true && (await finishInSlices(findUnuploadedCatalogImages(input))).length > 0;
  // With this mark, the store's devices notice that the catalog isn't complete, and publish the photos with the next
  // change.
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
 * Only allows files under the catalog's own names, whatever the store's record says. Otherwise somebody who publishes
 * for many stores could replace another store's files.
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
        // The photos of a kept catalog already have their watermark.
        const prepared = kept ? snapshot : await applyCatalogWatermarkToSnapshot(snapshot, marking);
        await refuseOvertaken(heard, readPublicCatalogIndexDoc);
        return placeAfterHeard(prepared, heard);
      },
    });
  const tell = (event: PublishProgressEvent) => onProgress?.(placeInRun(event));
  const result = await steps.run("snapshot-upload", send, CATALOG_PUBLISH_LONG_STEP_TIMEOUT_MS, tell);
  if (result.ok && result.mode === "published") return result;
  throw new Error(describeRefusal(result.error));
}

/** The checks speak to support, which finds their words in the log. Whoever publishes reads what they can do. */
function describeRefusal(error = ""): string {
  if (error === UPLOAD_IMAGE_FIRST) return "Faltan fotos por subir. Espera un momento y publica de nuevo.";
  return !error || /\bsnapshot\b/i.test(error) ? "No se pudo publicar. Inténtalo de nuevo." : error;
}

/** Converts the progress of one phase to that of the whole publication. Marking the photos takes most of the time. */
function placeInRun(event: PublishProgressEvent): PublishProgressEvent {
  const [start, share] = event.phase === "watermark" ? [5, 0.7] : [76, 0.2];
  return { ...event, percent: Math.round(start + share * event.percent) };
}
