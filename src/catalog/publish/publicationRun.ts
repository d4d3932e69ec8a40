import type { StoreMediaOwnerContext } from "../../core/backend/storeOwnership";
import { finishInSlices } from "../../core/runtime/slices";
import { signPresentCatalog } from "../snapshot/snapshotSignature";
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
import { storageSnapshotUploadAdapter } from "./uploadSnapshotFile";
import { prepareIndexDocuments, publishCatalogIndexDocument, readKnownIndexDocs } from "./writeIndexDocuments";

export interface PublicationRun {
  input: PublicationInput;
  /** Of the store, before the input was read. */
  heard: HeardPublications;
  steps: PublicationSteps;
  /** For whom the device uploads. */
  uploadAuthContext: StoreMediaOwnerContext;
  onProgress?: (event: PublishProgressEvent) => void;
}

export interface PublishedCatalog {
  payload: CatalogPublishPayload;
  publishResult: PublicCatalogPublishResult;
  catalogPublishedSignature: string;
  publishedAt: string;
  /** Another account's store has the short address. */
  isSlugTaken: boolean;
}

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

  const sent = await sendSnapshot(run);
  const catalogPublishedSignature = await finishInSlices(signPresentCatalog(input));
  const publishResult = { ...sent, catalogPublishedSignature };

  onProgress?.({ phase: "index", percent: 97, message: "Confirmando los enlaces públicos..." });
  const { isSlugTaken } = known;
  const now = new Date().toISOString();
  const source: IndexDocSource = { payload, publishResult, status: "published", isSlugTaken, now };
  const indexDoc = await publishCatalogIndexDocument(source, steps, heard);
  if (indexDoc) await tidyEarlierCatalogs(source, indexDoc, steps);
  onProgress?.({ phase: "complete", percent: 100, message: "Catálogo público actualizado." });
  return { payload, publishResult, catalogPublishedSignature, publishedAt: now, isSlugTaken };
}

async function sendSnapshot(run: PublicationRun): Promise<PublicCatalogPublishResult> {
  const { input, heard, steps, uploadAuthContext, onProgress } = run;
  const send = (observer: PublishObserver) =>
    publishPublicCatalogSnapshot(input, {
      ...observer,
      dryRun: false,
      uploadAdapter: storageSnapshotUploadAdapter,
      uploadAuthContext,
      async prepareSnapshot(snapshot, publishing) {
        const prepared = await applyCatalogWatermarkToSnapshot(snapshot, {
          ...publishing,
          authContext: uploadAuthContext,
        });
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
