import type { StoreRecord } from "../../core/rules/accountRecords";
import type { Fields } from "../../core/rules/cloudValues";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import type { SnapshotChunkDescriptor, SnapshotFile } from "../snapshot/snapshotChunks";
import type { PublicCatalogSnapshot } from "../snapshot/snapshotRecord";

/** What a catalog is made of: the same for what is published, and for telling whether that is still current. */
export interface PublicationInput {
  /** The account's owner. */
  uid: string;
  store: StoreRecord;
  /** Everything in the store's inventory: component groups say how much there is of other products. */
  inventoryItems: readonly InventoryProduct[];
  /** Products are ranked by them. */
  sales: readonly Fields[];
}

/** What the person who waits is told. */
export interface PublishProgressEvent {
  phase: "index" | "watermark" | "upload" | "complete";
  completed?: number;
  total?: number;
  /** 0 to 100. */
  percent: number;
  message: string;
}

export interface PublishObserver {
  onProgress?: (event: PublishProgressEvent) => void;
  /** Nobody waits for this publication any longer: it ends before its next file. */
  signal?: AbortSignal;
}

export interface SnapshotValidationIssue {
  /** The first two keep a catalog from being published, and from being shown. */
  severity: "critical" | "high" | "medium";
  /** From the snapshot's root, such as "products.0.images.1"; empty for all of it. */
  path: string;
  message: string;
}

/** What came of a publication, or of its rehearsal. Empty where it never came to that. */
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
  /** What was sent, or would be, of a catalog in several files. */
  files: SnapshotFile[];
  productCount: number;
  /** 0 for a catalog that fits into one file. */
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

/** What the small documents say of a catalog, by which buyers' pages find it. */
export type IndexDocStatus = "preparing" | "ready" | "published" | "blocked";
