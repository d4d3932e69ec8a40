/*
 * Turns the JSON text of one catalog file into a stored cloud file with fixed headers and
 * descriptive metadata. A request is checked first, then the file service is loaded, the text
 * compressed and the upload started; a broken rule therefore rejects before anything is sent. The
 * request's signal can end the work until the upload settles, and the result gives the path, the
 * address and the cloud's metadata.
 */
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { loadFileService } from "../../core/backend/storeMedia";
import type { StoreMediaOwnerContext } from "../../core/backend/storeOwnership";
import { toText } from "../../core/rules/text";
import { compressText } from "../../core/runtime/compressText";
import type { PublicCatalogSnapshotManifest } from "../snapshot/snapshotChunks";
import {
  buildStorageDownloadUrl,
  getSnapshotCacheControl,
  isSnapshotStoragePath,
  SNAPSHOT_CONTENT_TYPE,
  SNAPSHOT_FILE_KINDS,
  type SnapshotFileKind,
} from "../snapshot/snapshotFiles";
import type { PublicCatalogSnapshot } from "../snapshot/snapshotRecord";

export interface SnapshotUploadRequest {
  kind: SnapshotFileKind;
  path: string;
  publicUrl: string;
  json: string;
  contentType?: string;
  cacheControl?: string;
  snapshot: PublicCatalogSnapshot;
  manifest?: PublicCatalogSnapshotManifest;
  chunkIndex?: number;
  /** The account for which an invited device uploads the file. */
  authContext?: StoreMediaOwnerContext;
  signal?: AbortSignal;
}

export interface UploadedSnapshotFile {
  path: string;
  /**
   * Derived from `path` once the upload has succeeded.
   */
  publicUrl: string;
  /** The cloud's description of the file. */
  metadata: object | null;
  warnings: string[];
}

export type SnapshotUploadAdapter = (request: SnapshotUploadRequest) => Promise<UploadedSnapshotFile>;

const UPLOAD_LIMIT_MS = 90_000;

/**
 * Uploads one file of a published catalog. An upload that nobody waits for any more is cancelled, so that it can't
 * arrive late.
 */
export const storageSnapshotUploadAdapter: SnapshotUploadAdapter = async (request) => {
  const { kind, path, json, signal } = request;
  // The defaults fill in for undefined only. A caller's own value must still equal them, or the
  // check below throws.
  const { contentType = SNAPSHOT_CONTENT_TYPE, cacheControl = getSnapshotCacheControl(kind) } = request;
  assertSnapshotUploadArgs({ kind, path, json, contentType, cacheControl });
  const [{ firebaseStorage }, { ref, uploadBytesResumable }] = await loadFileService();
  const content = await compressText(json);
  // An abort during the loading or compressing fires before the listener exists, so it has to be
  // caught here. Nothing is awaited from here until the listener is added, so no abort can slip in
  // between.
  signal?.throwIfAborted();
  const upload = uploadBytesResumable(ref(firebaseStorage, path), content.bytes, {
    contentType,
    contentEncoding: content.encoding,
    cacheControl,
    customMetadata: describeFile(request),
  });
  const cancel = () => upload.cancel();
  signal?.addEventListener("abort", cancel);
  try {
    // The upload task is itself awaitable, so returning it from the async function waits for the
    // finished upload. The limit of 90,000 ms is 90 seconds.
    const { metadata } = await awaitCloudWrite(async () => upload, UPLOAD_LIMIT_MS);
    return { path, publicUrl: buildStorageDownloadUrl(path), metadata, warnings: [] };
  } finally {
    signal?.removeEventListener("abort", cancel);
    // Cancelling a finished upload does nothing. This matters when the wait ended early, as the
    // task would otherwise go on sending.
    upload.cancel();
  }
};

type SnapshotUploadArgs = Required<
  Pick<SnapshotUploadRequest, "kind" | "path" | "json" | "contentType" | "cacheControl">
>;

function assertSnapshotUploadArgs({ kind, path, json, contentType, cacheControl }: SnapshotUploadArgs): void {
  const rules: [isKept: boolean, message: string][] = [
    [SNAPSHOT_FILE_KINDS.includes(kind), "Tipo de snapshot invalido."],
    [isSnapshotStoragePath(path), "Path de snapshot invalido."],
    [contentType === SNAPSHOT_CONTENT_TYPE, "Content-Type invalido para snapshot."],
    [cacheControl === getSnapshotCacheControl(kind), "Cache-Control invalido para snapshot."],
    [json !== "", "JSON de snapshot vacio."],
  ];
  // Only the first broken rule in the listed order is reported: a wrong path with empty JSON gives
  // the path's message.
  const broken = rules.find(([isKept]) => !isKept);
  if (broken) throw new Error(broken[1]);
}

/** Describes the file. By the last three values, the cloud decides whether an invited device may write it. */
function describeFile({ kind, snapshot, manifest, chunkIndex, authContext }: SnapshotUploadRequest) {
  const { accountOwnerUid = "", profileInviteSessionId = "", storeId = "" } = authContext ?? {};
  // These three go along together or not at all. If `storeId` is "  ", it is trimmed to "", and
  // the other two are left out as well.
  const access = {
    ownerUid: accountOwnerUid.trim(),
    profileInviteSessionId: profileInviteSessionId.trim(),
    storeId: storeId.trim(),
  };
  return {
    catalogId: toText(snapshot.catalogId),
    snapshotVersion: toText(snapshot.snapshotVersion),
    snapshotKind: kind,
    schemaVersion: toText(snapshot.schemaVersion),
    generatedAt: toText(snapshot.generatedAt),
    chunkIndex: toText(chunkIndex),
    chunkCount: toText(manifest?.counts.chunks),
    ...(Object.values(access).every(Boolean) && access),
  };
}
