import { getUtf8ByteLength } from "../../core/rules/recordSize";
import type { ChunkedSnapshotPackage, SnapshotChunkDescriptor, SnapshotFile } from "../snapshot/snapshotChunks";
import {
  SNAPSHOT_CONTENT_TYPE,
  SNAPSHOT_CURRENT_CACHE_CONTROL,
  SNAPSHOT_VERSION_CACHE_CONTROL,
} from "../snapshot/snapshotFiles";
import type { PublicCatalogSnapshot } from "../snapshot/snapshotRecord";
import type { SnapshotValidationIssue } from "../snapshot/validation/validationIssues";

/** The result of a publication, or of a dry run. Fields for steps that weren't reached are empty. */
export interface PublicCatalogPublishResult {
  ok: boolean;
  mode: "dryRun" | "blocked" | "published";
  snapshot: PublicCatalogSnapshot | null;
  json: string;
  path: string;
  storagePath: string;
  publicUrl: string;
  versionPath: string;
  versionPublicUrl: string;
  manifestPath: string;
  manifestUrl: string;
  aliasPath: string;
  aliasPublicUrl: string;
  versionManifestPath: string;
  versionManifestUrl: string;
  chunks: SnapshotChunkDescriptor[];
  /** The uploaded files of a catalog in several files. For a dry run, those that would be uploaded. */
  files: SnapshotFile[];
  productCount: number;
  /** The number of chunks. 0 for a catalog that fits into one file. */
  chunkCount: number;
  snapshotVersion: string;
  generatedAt: string;
  sizeBytes: number;
  totalSizeBytes: number;
  maxFileSizeBytes: number;
  contentType: string;
  cacheControl: string;
  immutableCacheControl: string;
  warnings: string[];
  issues: SnapshotValidationIssue[];
  error: string;
  catalogPublishedSignature?: string;
}

/** The known parts of a result. The rest stays empty, or is calculated from them. */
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

/** Builds the result for a catalog in several files. Its addresses are those of its manifest. */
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
