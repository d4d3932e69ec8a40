import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { fingerprintPayload } from "../../core/rules/fingerprint";
import { getUtf8ByteLength } from "../../core/rules/recordSize";
import { asArray } from "../../core/rules/text";
import { mapInSlices, type SlicedWork } from "../../core/runtime/slices";
import {
  getChunkPath,
  getChunkUrl,
  getManifestPath,
  getManifestUrl,
  getVersionChunkPath,
  getVersionChunkUrl,
  getVersionManifestPath,
  getVersionManifestUrl,
  SNAPSHOT_CHUNK_TARGET_BYTES,
  SNAPSHOT_FILE_LIMIT_BYTES,
  type SnapshotFileKind,
  serializeSnapshotJson,
  toSafeSnapshotVersion,
} from "./snapshotFiles";
import type { PublicCatalogSnapshot, SnapshotProduct } from "./snapshotRecord";

/** A file with some of a large catalog's products, in their order. */
interface PublicCatalogSnapshotChunk {
  schemaVersion: number;
  snapshotVersion: string;
  generatedAt: string;
  catalogId: string;
  type: "products";
  index: number;
  products: SnapshotProduct[];
}

/** Everything in a large catalog except its products. */
export interface PublicCatalogSnapshotManifest extends Omit<PublicCatalogSnapshot, "products" | "status"> {
  safeSnapshotVersion: string;
  counts: { products: number; chunks: number; totalSizeBytes: number; maxChunkSizeBytes: number };
  storage: { manifestPath: string; manifestUrl: string; versionManifestPath: string; versionManifestUrl: string };
  chunks: SnapshotChunkDescriptor[];
}

/** Says where the files of a chunk are. Older manifests lack the last two fields. */
export interface SnapshotChunkDescriptor {
  type: "products";
  index: number;
  path: string;
  publicUrl: string;
  versionPath: string;
  versionPublicUrl: string;
  sizeBytes: number;
  productCount: number;
  /** The fingerprint of its products. If they haven't changed, the chunk isn't uploaded again. */
  contentKey?: string;
  /** The version of the publication that uploaded the chunk. It can be older than the manifest's. */
  snapshotVersion?: string;
}

interface SerializedChunk {
  chunk: PublicCatalogSnapshotChunk;
  json: string;
  sizeBytes: number;
  /** The fingerprint of the products. Equal products have the same one. */
  contentKey: string;
}

/** A file that a publication uploads. */
export interface SnapshotFile {
  kind: SnapshotFileKind;
  path: string;
  publicUrl: string;
  json: string;
  sizeBytes: number;
  /** The number of the chunk. Only set for chunks. */
  index?: number;
}

export interface ChunkedSnapshotPackage {
  snapshot: PublicCatalogSnapshot;
  manifest: PublicCatalogSnapshotManifest;
  manifestJson: string;
  /** The files, in the order in which they are uploaded. */
  files: SnapshotFile[];
  totalSizeBytes: number;
  maxFileSizeBytes: number;
}

interface ManifestOptions {
  /** The chunks that buyers load now. */
  publishedChunks?: readonly SnapshotChunkDescriptor[];
}

/** Splits the products into chunks. Each takes as many as fit into the target size, but at least one. */
export function* chunkSnapshotProducts(
  snapshot: PublicCatalogSnapshot,
  { targetBytes = SNAPSHOT_CHUNK_TARGET_BYTES } = {},
): SlicedWork<SerializedChunk[]> {
  const productSizes = yield* mapInSlices(snapshot.products, measure);
  const chunks: SerializedChunk[] = [];
  for (const [index, products] of splitProducts(snapshot, productSizes, targetBytes).entries()) {
    const chunk = buildChunk(snapshot, index, products);
    const json = serializeSnapshotJson(chunk);
    yield;
    const contentKey = fingerprintPayload({ products }, "products");
    chunks.push({ chunk, json, sizeBytes: getUtf8ByteLength(json), contentKey });
    yield;
  }
  return chunks;
}

/**
 * Splits the products by their sizes. A chunk is as large as an empty one plus its products and the commas between
 * them, so each product is measured only once.
 */
function splitProducts(
  snapshot: PublicCatalogSnapshot,
  productSizes: readonly number[],
  targetBytes: number,
): SnapshotProduct[][] {
  const closed: SnapshotProduct[][] = [];
  const measureEmptyChunk = () => measure(buildChunk(snapshot, closed.length, []));
  let current: SnapshotProduct[] = [];
  let sizeBytes = measureEmptyChunk();
  for (const [place, product] of snapshot.products.entries()) {
    const productBytes = productSizes[place] ?? 0;
    const grownBytes = sizeBytes + productBytes + (current.length > 0 ? 1 : 0);
    if (current.length > 0 && grownBytes > targetBytes) {
      closed.push(current);
      current = [product];
      sizeBytes = measureEmptyChunk() + productBytes;
    } else {
      current.push(product);
      sizeBytes = grownBytes;
    }
  }
  return [...closed, current];
}

const measure = (record: object) => getUtf8ByteLength(serializeSnapshotJson(record));

function buildChunk(
  { schemaVersion, snapshotVersion, generatedAt, catalogId }: PublicCatalogSnapshot,
  index: number,
  products: SnapshotProduct[],
): PublicCatalogSnapshotChunk {
  return { schemaVersion, snapshotVersion, generatedAt, catalogId, type: "products", index, products };
}

function buildSnapshotManifest(
  snapshot: PublicCatalogSnapshot,
  chunks: readonly SerializedChunk[],
  options: ManifestOptions = {},
): PublicCatalogSnapshotManifest {
  const { schemaVersion, snapshotVersion, generatedAt, publishedAt, catalogId } = snapshot;
  const { store, settings, categories, seo, orderTarget, security, cache } = snapshot;
  const counts = { products: snapshot.products.length, chunks: chunks.length };
  const content = {
    schemaVersion,
    snapshotVersion,
    safeSnapshotVersion: toSafeSnapshotVersion(snapshotVersion),
    generatedAt,
    publishedAt,
    catalogId,
    store,
    settings,
    categories,
    seo,
    orderTarget,
    security,
    cache: { ...cache, strategy: CHUNKED_STRATEGY },
    counts,
    storage: {
      manifestPath: getManifestPath(catalogId),
      manifestUrl: getManifestUrl(catalogId),
      versionManifestPath: getVersionManifestPath(catalogId, snapshotVersion),
      versionManifestUrl: getVersionManifestUrl(catalogId, snapshotVersion),
    },
    chunks: chunks.map((chunk) => describeChunk(chunk, options)),
  };
  const sizes = chunks.map(({ sizeBytes }) => sizeBytes);
  const totalSizeBytes = sizes.reduce((total, size) => total + size, measure(content));
  return { ...content, counts: { ...counts, totalSizeBytes, maxChunkSizeBytes: Math.max(0, ...sizes) } };
}

const CHUNKED_STRATEGY = "public-json-snapshot-chunked";

/**
 * Describes a chunk. If it is already published, it keeps its version and its file, which buyers' browsers may have
 * cached.
 */
function describeChunk(
  { chunk, sizeBytes, contentKey }: SerializedChunk,
  options: ManifestOptions,
): SnapshotChunkDescriptor {
  const { catalogId, index, products } = chunk;
  const published = options.publishedChunks?.find((one) => one.index === index && one.contentKey === contentKey);
  const snapshotVersion = published?.snapshotVersion || chunk.snapshotVersion;
  return {
    type: "products",
    index,
    path: getChunkPath(catalogId, index),
    publicUrl: getChunkUrl(catalogId, index),
    versionPath: getVersionChunkPath(catalogId, snapshotVersion, index),
    versionPublicUrl: getVersionChunkUrl(catalogId, snapshotVersion, index),
    sizeBytes,
    productCount: products.length,
    contentKey,
    snapshotVersion,
  };
}

/**
 * Prepares the files of a publication. The versioned ones, which are never replaced, are uploaded before any file that
 * buyers load.
 */
export function* buildChunkedSnapshotPackage(
  snapshot: PublicCatalogSnapshot,
  options: ManifestOptions = {},
): SlicedWork<ChunkedSnapshotPackage> {
  const chunks = yield* chunkSnapshotProducts(snapshot);
  const manifest = buildSnapshotManifest(snapshot, chunks, options);
  const manifestJson = serializeSnapshotJson(manifest);
  const manifestFile = { json: manifestJson, sizeBytes: getUtf8ByteLength(manifestJson) };
  const { manifestPath, manifestUrl, versionManifestPath, versionManifestUrl } = manifest.storage;
  const newChunks = manifest.chunks.filter((chunk) => chunk.snapshotVersion === snapshot.snapshotVersion);
  const describeFile = ({ index, sizeBytes }: SnapshotChunkDescriptor) => {
    return { json: chunks[index]?.json ?? "", sizeBytes, index };
  };
  const files: SnapshotFile[] = [
    ...newChunks.map((chunk): SnapshotFile => {
      return {
        kind: "version-chunk",
        path: chunk.versionPath,
        publicUrl: chunk.versionPublicUrl,
        ...describeFile(chunk),
      };
    }),
    { kind: "version-manifest", path: versionManifestPath, publicUrl: versionManifestUrl, ...manifestFile },
    ...newChunks.map((chunk): SnapshotFile => {
      return { kind: "current-chunk", path: chunk.path, publicUrl: chunk.publicUrl, ...describeFile(chunk) };
    }),
    { kind: "current-manifest", path: manifestPath, publicUrl: manifestUrl, ...manifestFile },
  ];
  const sizes = files.map(({ sizeBytes }) => sizeBytes);
  const totalSizeBytes = sizes.reduce((total, size) => total + size, 0);
  return { snapshot, manifest, manifestJson, files, totalSizeBytes, maxFileSizeBytes: Math.max(...sizes) };
}

export function findOversizedSnapshotFiles(
  files: readonly SnapshotFile[],
  { limitBytes = SNAPSHOT_FILE_LIMIT_BYTES } = {},
): SnapshotFile[] {
  return files.filter(({ sizeBytes, json }) => (sizeBytes || getUtf8ByteLength(json)) >= limitBytes);
}

export function isSnapshotManifest(file: unknown): file is PublicCatalogSnapshotManifest {
  if (!isRecord(file) || !file.schemaVersion || !file.counts) return false;
  const { catalogId, chunks } = file;
  return typeof catalogId === "string" && catalogId !== "" && Array.isArray(chunks) && chunks.every(isRecord);
}

/** Puts the catalog together from the loaded files. Whatever they lack is left empty. */
export function assembleSnapshotFromChunks(
  manifest: PublicCatalogSnapshotManifest,
  chunks: readonly unknown[],
): PublicCatalogSnapshot {
  const { schemaVersion, snapshotVersion, generatedAt, publishedAt, catalogId } = manifest;
  const getIndex = ({ index }: Fields) => Number(index) || 0;
  const inOrder = chunks.map(toFields).sort((one, other) => getIndex(one) - getIndex(other));
  const snapshot = {
    schemaVersion,
    snapshotVersion,
    generatedAt,
    publishedAt,
    catalogId,
    store: toFields(manifest.store),
    settings: toFields(manifest.settings),
    categories: asArray(manifest.categories),
    products: inOrder.flatMap(({ products }) => asArray(products)),
    seo: toFields(manifest.seo),
    orderTarget: toFields(manifest.orderTarget),
    security: manifest.security ?? { sanitized: true },
    cache: manifest.cache ?? { strategy: CHUNKED_STRATEGY },
  };
  return snapshot as unknown as PublicCatalogSnapshot;
}
