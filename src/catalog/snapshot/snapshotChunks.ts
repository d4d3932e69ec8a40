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

/** One file with some of a large catalog's products, which follow one another there. */
interface PublicCatalogSnapshotChunk {
  schemaVersion: number;
  snapshotVersion: string;
  generatedAt: string;
  catalogId: string;
  type: "products";
  index: number;
  products: SnapshotProduct[];
}

/** All of a large catalog but its products. */
export interface PublicCatalogSnapshotManifest extends Omit<PublicCatalogSnapshot, "products" | "status"> {
  safeSnapshotVersion: string;
  counts: { products: number; chunks: number; totalSizeBytes: number; maxChunkSizeBytes: number };
  storage: { manifestPath: string; manifestUrl: string; versionManifestPath: string; versionManifestUrl: string };
  chunks: SnapshotChunkDescriptor[];
}

/** Where a chunk's files are. Older manifests lack the last two. */
export interface SnapshotChunkDescriptor {
  type: "products";
  index: number;
  path: string;
  publicUrl: string;
  versionPath: string;
  versionPublicUrl: string;
  sizeBytes: number;
  productCount: number;
  /** Of its products: a chunk that has the same again isn't sent. */
  contentKey?: string;
  /** Of the publication that sent it, perhaps an earlier one than the manifest's. */
  snapshotVersion?: string;
}

interface SerializedChunk {
  chunk: PublicCatalogSnapshotChunk;
  json: string;
  sizeBytes: number;
  /** Equal products have equal ones. */
  contentKey: string;
}

/** A file that a publication sends. */
export interface SnapshotFile {
  kind: SnapshotFileKind;
  path: string;
  publicUrl: string;
  json: string;
  sizeBytes: number;
  /** Of a chunk. */
  index?: number;
}

export interface ChunkedSnapshotPackage {
  snapshot: PublicCatalogSnapshot;
  manifest: PublicCatalogSnapshotManifest;
  manifestJson: string;
  /** In the order in which they are sent. */
  files: SnapshotFile[];
  totalSizeBytes: number;
  maxFileSizeBytes: number;
}

interface ManifestOptions {
  /** What buyers load now. */
  publishedChunks?: readonly SnapshotChunkDescriptor[];
}

/** Each chunk takes the products that fit into the target, and at least one. */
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

/** A chunk's size is that of an empty one, its products and the commas between them: each product is measured once. */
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

/** A chunk that is published already keeps its version, and with it the file that buyers' browsers may still have. */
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

/** What a publication stores for good is there before it replaces anything that buyers load. */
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

/** Of files as they were loaded: what is missing there is left empty. */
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
