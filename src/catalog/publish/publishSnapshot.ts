/*
 * Turns a store's records, or a catalog that was published before, into uploaded files and a
 * result that says how it went. Unsent photos are looked for first, then the snapshot is built,
 * its promotion codes are hidden, and it is validated before its photos are prepared. Its size
 * then decides between one file and chunks. Long computations run in slices, and whatever throws
 * on the way ends as a refusal.
 */
import { quorviLogger } from "../../core/diagnostics/quorviLogger";
import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { finishInSlices } from "../../core/runtime/slices";
import { hidePromotionCodes } from "../../pos/promotions/hiddenCodes";
import { buildSnapshotInSlices, type SnapshotInput } from "../snapshot/buildSnapshot";
import { measureSnapshot, SNAPSHOT_FILE_LIMIT_BYTES } from "../snapshot/snapshotFiles";
import type { PublicCatalogSnapshot } from "../snapshot/snapshotRecord";
import { findUnuploadedCatalogImages } from "../snapshot/validation/unsentImages";
import { refuseBlockingIssues, validateSnapshotInSlices } from "../snapshot/validation/validateSnapshot";
import { isBlockingIssue, SnapshotValidationError, UPLOAD_IMAGE_FIRST } from "../snapshot/validation/validationIssues";
import { buildPublishResult, type PublicCatalogPublishResult, type PublishOutcome } from "./publishResult";
import { publishInChunks, publishInOneFile, type SnapshotPublishOptions } from "./sendSnapshotFiles";

/**
 * Publishes a store's catalog, or checks whether that would be possible. It never throws: the result says why a catalog
 * can't be published, and buyers continue to see the previous one.
 */
export async function publishPublicCatalogSnapshot(
  input: SnapshotInput,
  options: SnapshotPublishOptions = {},
): Promise<PublicCatalogPublishResult> {
  try {
    const { published } = options;
    // Photos aren't looked for when an earlier catalog is uploaded again, because the records in
    // `input` aren't its source then.
    const unsentImages =
      options.mayLackPhotos || published ? [] : await finishInSlices(findUnuploadedCatalogImages(input));
    if (unsentImages.length > 0) return refuse({ issues: unsentImages, error: UPLOAD_IMAGE_FIRST });
    // Codes are hidden before validation, also in a catalog that is published again, so what is
    // checked is what goes on.
    const built = await hidePromotionCodes(published ?? (await finishInSlices(buildSnapshotInSlices(input))));
    const issues = await finishInSlices(validateSnapshotInSlices(built));
    if (issues.some(isBlockingIssue)) {
      return refuse({ snapshot: built, issues, error: "Snapshot publico bloqueado por validacion strict." });
    }
    const snapshot = await preparePhotos(built, options);
    // The `await` matters: without it, a rejection would escape the `catch` below and reach the
    // caller.
    return await publishFiles({ snapshot, issues }, options);
  } catch (error) {
    const issues = error instanceof SnapshotValidationError ? error.issues : [];
    return refuse({ issues, error: toText(toFields(error).message) || "No se pudo preparar el snapshot publico." });
  }
}

async function preparePhotos(built: PublicCatalogSnapshot, options: SnapshotPublishOptions) {
  const { dryRun = true, uploadAdapter, prepareSnapshot, onProgress, signal } = options;
  if (dryRun || !uploadAdapter || !prepareSnapshot) return built;
  const prepared = await prepareSnapshot(built, { onProgress, signal });
  // A new object hasn't been validated yet, so it is checked again, and blocking issues throw. The
  // comparison is by identity, so `prepareSnapshot` must return a new object if it changes
  // anything.
  if (prepared !== built) refuseBlockingIssues(await finishInSlices(validateSnapshotInSlices(prepared)));
  return prepared;
}

/**
 * Returns a refusal. The person gets one sentence for all issues. The log for support says which products are
 * concerned.
 */
function refuse(outcome: PublishOutcome): PublicCatalogPublishResult {
  const { error, issues = [] } = outcome;
  // The log gets at most 20 issues, while the result keeps all of them.
  const found = issues.slice(0, 20).map(({ path, message }) => `${path}: ${message}`);
  quorviLogger.warn("catalog snapshot blocked", { error, issues: found });
  return buildPublishResult(outcome);
}

const publishFiles: typeof publishInOneFile = async (publication, options) => {
  // A snapshot of exactly the limit already goes up in chunks.
  const isLarge = (await finishInSlices(measureSnapshot(publication.snapshot))) >= SNAPSHOT_FILE_LIMIT_BYTES;
  return isLarge ? publishInChunks(publication, options) : publishInOneFile(publication, options);
};
