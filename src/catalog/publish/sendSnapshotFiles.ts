/*
 * Uploads a checked snapshot, either as one file or as chunks with a manifest, and describes the
 * outcome in a publish result. Both ways first deal with what prevents an upload, then with a dry
 * run, then with a missing adapter, and only then send anything. Files go up one after another
 * through a shared sender: the version, the current files that buyers load, and at last a copy
 * under the store's short name. A failed upload becomes a result with an error, except for that
 * last copy, whose failure is only a warning.
 */
import type { StoreMediaOwnerContext } from "../../core/backend/storeOwnership";
import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { finishInSlices } from "../../core/runtime/slices";
import {
  buildChunkedSnapshotPackage,
  type ChunkedSnapshotPackage,
  findOversizedSnapshotFiles,
  type SnapshotFile,
} from "../snapshot/snapshotChunks";
import {
  getCatalogJsonPath,
  getCatalogJsonUrl,
  getManifestPath,
  getManifestUrl,
  getSnapshotCacheControl,
  getVersionJsonPath,
  getVersionJsonUrl,
  SNAPSHOT_CONTENT_TYPE,
  SNAPSHOT_FILE_LIMIT_BYTES,
  serializeSnapshotJson,
} from "../snapshot/snapshotFiles";
import type { PublicCatalogSnapshot } from "../snapshot/snapshotRecord";
import { listIssueWarnings } from "../snapshot/validation/validateSnapshot";
import type { SnapshotValidationIssue } from "../snapshot/validation/validationIssues";
import type { PublishObserver } from "./publication";
import { readPublishedChunks } from "./publishedFiles";
import { buildChunkedPublishResult, buildPublishResult, type PublicCatalogPublishResult } from "./publishResult";
import type { SnapshotUploadAdapter, SnapshotUploadRequest, UploadedSnapshotFile } from "./uploadSnapshotFile";

export interface SnapshotPublishOptions extends PublishObserver {
  /** True unless the caller sets it to false. Then nothing is written to the cloud. */
  dryRun?: boolean;
  /**
   * Without it, a publication that isn't a dry run is blocked.
   */
  uploadAdapter?: SnapshotUploadAdapter;
  /** The account for which an invited device publishes. */
  uploadAuthContext?: StoreMediaOwnerContext;
  /** A published catalog that is uploaded again, instead of building one from the records. */
  published?: PublicCatalogSnapshot;
  /**
   * True when photos that are stored as text in the records don't prevent publishing. Buyers then get the catalog
   * without them.
   */
  mayLackPhotos?: boolean;
  /** Replaces the photos with their watermarked copies. */
  prepareSnapshot?: (snapshot: PublicCatalogSnapshot, observer: PublishObserver) => Promise<PublicCatalogSnapshot>;
}

/**
 * The issues that are left at this point don't block. They are kept to be shown as warnings.
 */
interface ReadySnapshot {
  snapshot: PublicCatalogSnapshot;
  issues: SnapshotValidationIssue[];
}

const NOTHING_WRITTEN = "Dry-run: no se escribio Storage ni Firestore.";
/**
 * Spread into the result of both ways of publishing, so they explain a missing adapter in the same
 * words.
 */
const NO_ADAPTER = {
  error: "Publicacion real bloqueada: falta uploadAdapter seguro de Storage/Hosting.",
  warnings: ["No hay Storage/rules/backend confirmado en esta fase."],
};

/** Uploads the version first, so that buyers see the previous catalog until the current file is replaced. */
export async function publishInOneFile(
  { snapshot, issues }: ReadySnapshot,
  options: SnapshotPublishOptions,
): Promise<PublicCatalogPublishResult> {
  // An undefined `dryRun` counts as true, so nothing is uploaded unless the caller asks for it.
  const { dryRun = true, uploadAdapter } = options;
  const { catalogId, snapshotVersion } = snapshot;
  const places = {
    storagePath: getCatalogJsonPath(catalogId),
    publicUrl: getCatalogJsonUrl(catalogId),
    versionPath: getVersionJsonPath(catalogId, snapshotVersion),
    versionPublicUrl: getVersionJsonUrl(catalogId, snapshotVersion),
  };
  const json = serializeSnapshotJson(snapshot);
  const outcome = { snapshot, json, ...places };
  // An empty place means that no path or address could be made from the id. One is enough to stop,
  // before anything is sent and also in a dry run.
  if (Object.values(places).includes("")) {
    return buildPublishResult({ ...outcome, error: "catalogId invalido para publicar snapshot." });
  }
  // This comes before the check of the adapter, so a dry run works without one.
  if (dryRun) {
    const warnings = [NOTHING_WRITTEN, ...listIssueWarnings(issues)];
    return buildPublishResult({ ...outcome, ok: true, mode: "dryRun", issues, warnings });
  }
  if (!uploadAdapter) return buildPublishResult({ ...outcome, ...NO_ADAPTER });

  try {
    const uploaded = await uploadOneFile(outcome, uploadAdapter, options);
    // `uploaded` is spread after `outcome`, so the addresses that the uploads returned replace the
    // expected ones.
    return buildPublishResult({ ...outcome, ...uploaded, ok: true, mode: "published" });
  } catch (error) {
    return buildPublishResult({ ...outcome, error: describeFailure(error, "No se pudo publicar snapshot.") });
  }
}

type SingleFile = Pick<ReadySnapshot, "snapshot"> &
  Record<"json" | "storagePath" | "publicUrl" | "versionPath" | "versionPublicUrl", string>;

async function uploadOneFile(
  { snapshot, json, storagePath, publicUrl, versionPath, versionPublicUrl }: SingleFile,
  uploadAdapter: SnapshotUploadAdapter,
  options: SnapshotPublishOptions,
) {
  const send = createSender(uploadAdapter, { snapshot }, options);
  // The total is fixed at three. The last step is reported even if there is no copy to send or it
  // was refused, so the progress still reaches 100.
  const report = (completed: number, message: string) =>
    options.onProgress?.({ phase: "upload", completed, total: 3, percent: Math.ceil((completed / 3) * 100), message });
  // Each upload is awaited before the next begins. If the version fails, the current file is never
  // touched.
  const version = await send({ kind: "version", path: versionPath, publicUrl: versionPublicUrl, json });
  report(1, "Guardando la versión del catálogo...");
  const current = await send({ kind: "current", path: storagePath, publicUrl, json });
  report(2, "Activando la nueva versión pública...");
  const slug = getSnapshotAliasSlug(snapshot);
  const aliasFile = { path: getCatalogJsonPath(slug), publicUrl: getCatalogJsonUrl(slug), json };
  // The signal is passed on so that a refused copy can be told from a publication that was given
  // up.
  const { warnings, ...alias } = await sendAlias(send, { kind: "current", ...aliasFile }, options.signal);
  report(3, "Catálogo público actualizado.");
  return {
    ...alias,
    publicUrl: current.publicUrl,
    versionPublicUrl: version.publicUrl,
    warnings: [...version.warnings, ...current.warnings, ...warnings],
  };
}

/** Uploads the catalog in chunks. Those that are already published with the same products aren't uploaded again. */
export async function publishInChunks(
  { snapshot, issues }: ReadySnapshot,
  options: SnapshotPublishOptions,
): Promise<PublicCatalogPublishResult> {
  const { dryRun = true, uploadAdapter } = options;
  // Only a real upload asks the cloud which chunks buyers have now. With an empty list, no chunk
  // is taken over from an earlier publication.
  const publishedChunks = dryRun || !uploadAdapter ? [] : await readPublishedChunks(snapshot.catalogId);
  const bundle = await finishInSlices(buildChunkedSnapshotPackage(snapshot, { publishedChunks }));
  const chunkCount = bundle.manifest.chunks.length;
  // Only the current files are checked, because each version is a copy of one of them.
  const currentFiles = bundle.files.filter(({ kind }) => kind.startsWith("current"));
  // A chunk can still be too large if a single product exceeds the limit. This is checked before
  // the dry run, so a dry run reports it too.
  const oversized = findOversizedSnapshotFiles(currentFiles).length;
  if (oversized > 0) {
    // Colombian formatting separates thousands with dots, as in 1.048.576.
    const limit = SNAPSHOT_FILE_LIMIT_BYTES.toLocaleString("es-CO");
    const error = `Snapshot chunked bloqueado: ${oversized} archivo(s) superan el limite de Storage de ${limit} bytes.`;
    return buildChunkedPublishResult(bundle, { issues, warnings: listIssueWarnings(issues), error });
  }
  if (dryRun) {
    const split = `Snapshot grande dividido en ${chunkCount} chunk(s).`;
    const warnings = [NOTHING_WRITTEN, split, ...listIssueWarnings(issues)];
    return buildChunkedPublishResult(bundle, { ok: true, mode: "dryRun", issues, warnings });
  }
  if (!uploadAdapter) return buildChunkedPublishResult(bundle, { issues, ...NO_ADAPTER });

  try {
    const { warnings, ...alias } = await uploadChunkedSnapshotFiles(bundle, uploadAdapter, options);
    // The summary goes first, before the warnings of single files.
    warnings.unshift(`Snapshot grande publicado en ${chunkCount} chunk(s).`);
    return buildChunkedPublishResult(bundle, { ...alias, ok: true, mode: "published", issues, warnings });
  } catch (error) {
    const message = describeFailure(error, "No se pudo publicar snapshot chunked.");
    // Some current chunks may have been replaced by now. The next publication compares the
    // versions of the stored chunks with the manifest and doesn't take those over.
    return buildChunkedPublishResult(bundle, { issues, error: message });
  }
}

async function uploadChunkedSnapshotFiles(
  { snapshot, manifest, manifestJson: json, files }: ChunkedSnapshotPackage,
  uploadAdapter: SnapshotUploadAdapter,
  options: SnapshotPublishOptions,
) {
  const send = createSender(uploadAdapter, { snapshot, manifest }, options);
  const warnings: string[] = [];
  // The files must go up one at a time and in the order of the bundle, where chunks come before
  // their manifest. A failure then leaves the later files unsent, so no new manifest names chunks
  // that haven't arrived.
  for (const [place, file] of files.entries()) {
    const uploaded = await send(file);
    warnings.push(...uploaded.warnings);
    // The total leaves out the copy under the short name. Three chunks make eight reported files,
    // and the first of them gives 12.5 percent, rounded to 13.
    const [completed, total] = [place + 1, files.length];
    const [percent, message] = [(completed / total) * 100, `Publicando archivo ${completed} de ${total}...`];
    options.onProgress?.({ phase: "upload", completed, total, percent: Math.round(percent), message });
  }
  const slug = getSnapshotAliasSlug(snapshot);
  const aliasFile = { path: getManifestPath(slug), publicUrl: getManifestUrl(slug), json };
  const alias = await sendAlias(send, { kind: "current-manifest", ...aliasFile }, options.signal);
  // The warnings come after the spread, so the list of all files replaces that of the copy alone.
  return { ...alias, warnings: [...warnings, ...alias.warnings] };
}

/**
 * The size is left out because the sender doesn't need it, and the files built here for the short
 * name are never measured.
 */
type FileToSend = Omit<SnapshotFile, "sizeBytes">;
type Sender = (file: FileToSend) => Promise<Pick<UploadedSnapshotFile, "publicUrl" | "warnings">>;

/**
 * Makes the function that uploads a file. It first checks whether anybody still waits, because a later publication may
 * have begun.
 */
function createSender(
  upload: SnapshotUploadAdapter,
  content: Pick<SnapshotUploadRequest, "snapshot" | "manifest">,
  { uploadAuthContext: authContext, signal }: SnapshotPublishOptions,
): Sender {
  return async ({ kind, path, publicUrl, json, index }) => {
    // Checked again for each file, so giving up between two uploads stops the rest. It throws the
    // reason of the abortion, whose message ends up as the result's error.
    signal?.throwIfAborted();
    const headers = { contentType: SNAPSHOT_CONTENT_TYPE, cacheControl: getSnapshotCacheControl(kind) };
    // The signal also goes to the adapter, because the check above can't see an abortion during an
    // upload.
    const request = { kind, path, publicUrl, json, ...headers, ...content, chunkIndex: index, authContext, signal };
    const uploaded = await upload(request);
    // If the adapter returns no address, the expected one is used.
    return { publicUrl: uploaded.publicUrl || publicUrl, warnings: uploaded.warnings };
  };
}

/** Returns the store's short name, which buyers' links contain. Empty if that is already the catalog's id. */
function getSnapshotAliasSlug({ store, catalogId }: PublicCatalogSnapshot): string {
  const slug = toText(store?.slug).trim();
  return slug === toText(catalogId).trim() ? "" : slug;
}

/**
 * Uploads the copy under the short name. If another store already has that name, the catalog is still published for its
 * own buyers.
 */
async function sendAlias(send: Sender, file: FileToSend, signal?: AbortSignal) {
  // No path means that there is no separate short name, so nothing is sent, and that isn't worth a
  // warning.
  if (!file.path) return { aliasPath: "", aliasPublicUrl: "", warnings: [] };
  try {
    const { publicUrl, warnings } = await send(file);
    return { aliasPath: file.path, aliasPublicUrl: publicUrl, warnings };
  } catch (error) {
    // Giving up isn't a refusal of the copy. It is thrown on, so the publication ends with an
    // error instead of counting as published with a warning.
    signal?.throwIfAborted();
    const reason = describeFailure(error, "Storage bloqueo la ruta del slug publico.");
    // The intended path and address are returned even though the upload failed, so only the
    // warning shows that this publication didn't replace the copy.
    return { aliasPath: file.path, aliasPublicUrl: file.publicUrl, warnings: [`Alias limpio no publicado: ${reason}`] };
  }
}

function describeFailure(error: unknown, fallback: string): string {
  // Anything can be thrown, so the message is read without assuming an `Error`, and an empty one
  // gives the fallback.
  return toText(toFields(error).message) || fallback;
}
