import type { ChunkedSnapshotPackage } from "../snapshot/snapshotChunks";
import {
  getUtf8ByteLength,
  SNAPSHOT_CONTENT_TYPE,
  SNAPSHOT_CURRENT_CACHE_CONTROL,
  SNAPSHOT_VERSION_CACHE_CONTROL,
} from "../snapshot/snapshotFiles";
import type { PublicCatalogPublishResult } from "./publication";

/** What there is to tell; the rest is left empty, or follows from it. */
export type PublishOutcome = Partial<
  Omit<PublicCatalogPublishResult, "path" | "productCount" | "snapshotVersion" | "generatedAt" | "sizeBytes">
>;

export function buildPublishResult(outcome: PublishOutcome): PublicCatalogPublishResult {
  const { snapshot = null, json = "", storagePath = "" } = outcome;
  const jsonBytes = getUtf8ByteLength(json);
  const { totalSizeBytes = jsonBytes, maxFileSizeBytes = jsonBytes } = outcome;
  return {
    ok: false,
    mode: "blocked",
    publicUrl: "",
    versionPath: "",
    versionPublicUrl: "",
    manifestPath: "",
    manifestUrl: "",
    aliasPath: "",
    aliasPublicUrl: "",
    versionManifestPath: "",
    versionManifestUrl: "",
    chunks: [],
    files: [],
    chunkCount: 0,
    contentType: SNAPSHOT_CONTENT_TYPE,
    cacheControl: SNAPSHOT_CURRENT_CACHE_CONTROL,
    immutableCacheControl: SNAPSHOT_VERSION_CACHE_CONTROL,
    warnings: [],
    issues: [],
    error: "",
    ...outcome,
    snapshot,
    json,
    path: storagePath,
    storagePath,
    productCount: snapshot?.products.length ?? 0,
    snapshotVersion: snapshot?.snapshotVersion ?? "",
    generatedAt: snapshot?.generatedAt ?? "",
    sizeBytes: totalSizeBytes,
    totalSizeBytes,
    maxFileSizeBytes,
  };
}

/** Of a catalog in several files: its addresses are those of its manifest. */
export function buildChunkedPublishResult(
  { snapshot, manifest, manifestJson, files, totalSizeBytes, maxFileSizeBytes }: ChunkedSnapshotPackage,
  outcome: PublishOutcome,
): PublicCatalogPublishResult {
  const { manifestPath, manifestUrl, versionManifestPath, versionManifestUrl } = manifest.storage;
  return buildPublishResult({
    snapshot,
    json: manifestJson,
    storagePath: manifestPath,
    publicUrl: manifestUrl,
    versionPath: versionManifestPath,
    versionPublicUrl: versionManifestUrl,
    ...manifest.storage,
    chunks: manifest.chunks,
    files,
    chunkCount: manifest.chunks.length,
    totalSizeBytes,
    maxFileSizeBytes,
    ...outcome,
  });
}
