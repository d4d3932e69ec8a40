/*
 * Checks how a large catalog is split into files, uploaded and put together again. The splitter
 * adds up sizes it has measured once, so its result is compared with a slow version that measures
 * the whole chunk each time. Further tests cover the order of the files, the reuse of chunks that
 * are already published, the size limit and the recognition of a manifest. The work is written as
 * generators, which the helpers here run to the end in one go.
 */
import { expect, test } from "vitest";
import { getUtf8ByteLength } from "../../core/rules/recordSize";
import { workAtOnce } from "../../core/runtime/slices";
import {
  assembleSnapshotFromChunks,
  buildChunkedSnapshotPackage,
  chunkSnapshotProducts,
  findOversizedSnapshotFiles,
  isSnapshotManifest,
} from "./snapshotChunks";
import { measureSnapshot } from "./snapshotFiles";
import type { PublicCatalogSnapshot, SnapshotProduct } from "./snapshotRecord";

/**
 * Both versions have the same length, so a chunk's header takes equally many bytes in either
 * publication and the products are split at the same places.
 */
const FIRST = "2026-03-01T08:00:00.000Z";
const SECOND = "2026-03-02T08:00:00.000Z";

/** Creates products whose names consist of two-byte letters, because the size in bytes is what counts. */
function makeProducts(count: number, letters: number): SnapshotProduct[] {
  // The remainder varies the sizes: with 40 letters, a name takes from 80 to 92 bytes. Chunks of
  // equal products would hide errors in adding up.
  return Array.from({ length: count }, (_, index) => {
    return { id: `p${index}`, name: "ñ".repeat(letters + (index % 7)), price: 1_000 } as SnapshotProduct;
  });
}

function makeSnapshot(products: SnapshotProduct[], snapshotVersion = FIRST): PublicCatalogSnapshot {
  const content = { schemaVersion: 1, snapshotVersion, generatedAt: snapshotVersion, catalogId: "mi-tienda", products };
  const cache = { strategy: "public-json-snapshot", maxAgeSeconds: 60 };
  return {
    ...content,
    store: { name: "Mi Tienda" },
    settings: {},
    categories: [],
    cache,
  } as unknown as PublicCatalogSnapshot;
}

/** The rule in its simplest form: adds each product to the chunk and measures the whole. */
function splitPlainly(snapshot: PublicCatalogSnapshot, targetBytes: number): string[][] {
  const { schemaVersion, snapshotVersion, generatedAt, catalogId } = snapshot;
  const closed: SnapshotProduct[][] = [];
  let current: SnapshotProduct[] = [];
  for (const product of snapshot.products) {
    const products = [...current, product];
    // The index belongs in the measured text, since chunk 10 has a header one byte longer than
    // chunk 9.
    const header = { schemaVersion, snapshotVersion, generatedAt, catalogId, type: "products", index: closed.length };
    const size = getUtf8ByteLength(JSON.stringify({ ...header, products }));
    // Without the check for an empty chunk, a product above the target would close a chunk with
    // nothing in it.
    if (current.length > 0 && size > targetBytes) {
      closed.push(current);
      current = [product];
    } else {
      current = products;
    }
  }
  return [...closed, current].map((products) => products.map(({ id }) => id));
}

const splitNow = (...given: Parameters<typeof chunkSnapshotProducts>) => workAtOnce(chunkSnapshotProducts(...given));
const packNow = (...given: Parameters<typeof buildChunkedSnapshotPackage>) =>
  workAtOnce(buildChunkedSnapshotPackage(...given));

const listIds = (chunks: { chunk: { products: SnapshotProduct[] } }[]) =>
  chunks.map(({ chunk }) => chunk.products.map(({ id }) => id));

test("chunks end at the last product that keeps them within the target, to the byte", () => {
  const snapshot = makeSnapshot(makeProducts(120, 40));
  // Moving the target one byte at a time makes a miscounted comma or index digit show up as a
  // product in the wrong chunk.
  for (let targetBytes = 900; targetBytes < 1_100; targetBytes++) {
    const chunks = splitNow(snapshot, { targetBytes });
    expect(listIds(chunks)).toEqual(splitPlainly(snapshot, targetBytes));
    // Holds because one product with its header is far smaller than 900 bytes. A larger product
    // would exceed the target alone.
    expect(Math.max(...chunks.map(({ sizeBytes }) => sizeBytes))).toBeLessThanOrEqual(targetBytes);
  }
  // Even an empty chunk is larger than 10 bytes, so each of the 120 products gets a chunk of its
  // own.
  const single = splitNow(snapshot, { targetBytes: 10 });
  expect(single).toHaveLength(120);
  expect(listIds(splitNow(makeSnapshot([])))).toEqual([[]]);
});

test("a catalog is as large as its text", () => {
  // With 0 and 1 products there is no comma between them, with 3 there are two.
  for (const count of [0, 1, 3]) {
    const snapshot = makeSnapshot(makeProducts(count, 5));
    expect(workAtOnce(measureSnapshot(snapshot))).toBe(getUtf8ByteLength(JSON.stringify(snapshot)));
  }
});

test("all versions are sent before anything that buyers load, and the catalog comes together again", () => {
  // A product takes a little over 1,000 bytes, so the catalog has about 1.25 million and needs
  // three chunks.
  const snapshot = makeSnapshot(makeProducts(1_200, 500));
  const { manifest, manifestJson, files, totalSizeBytes } = packNow(snapshot);
  expect(files.map(({ kind, index }) => `${kind} ${index ?? ""}`.trim())).toEqual([
    ...["version-chunk 0", "version-chunk 1", "version-chunk 2", "version-manifest"],
    ...["current-chunk 0", "current-chunk 1", "current-chunk 2", "current-manifest"],
  ]);
  const chunkFiles = files.filter(({ kind }) => kind === "current-chunk");
  const chunkBytes = chunkFiles.reduce((total, { json }) => total + getUtf8ByteLength(json), 0);
  // Each file is counted twice, because it is uploaded under its version and as the current one.
  expect(totalSizeBytes).toBe(2 * (chunkBytes + getUtf8ByteLength(manifestJson)));

  const { totalSizeBytes: _total, maxChunkSizeBytes, ...counts } = manifest.counts;
  // The manifest is measured before its two size fields are added, as a total can't include its
  // own digits. The test removes them to get the same text.
  const withoutSizes = getUtf8ByteLength(JSON.stringify({ ...manifest, counts }));
  expect(manifest.counts).toEqual({
    products: 1_200,
    chunks: 3,
    totalSizeBytes: withoutSizes + chunkBytes,
    maxChunkSizeBytes: Math.max(...chunkFiles.map(({ sizeBytes }) => sizeBytes)),
  });
  expect(maxChunkSizeBytes).toBeLessThanOrEqual(450_000);

  const loaded = JSON.parse(manifestJson);
  expect(isSnapshotManifest(loaded)).toBe(true);
  const [first, second, third] = chunkFiles.map(({ json }) => JSON.parse(json));
  // The chunks are passed in the wrong order, as downloads may finish in any order; their `index`
  // restores it.
  const assembled = assembleSnapshotFromChunks(loaded, [third, first, second]);
  expect(assembled).toMatchObject({ products: snapshot.products, store: snapshot.store, catalogId: "mi-tienda" });
});

test("a chunk whose products are as they were keeps its version, and isn't sent again", () => {
  const products = makeProducts(1_200, 500);
  const first = packNow(makeSnapshot(products)).manifest;
  // Product `p600` lies in the middle chunk. The new price has as many digits as the old one, so
  // no product moves to another chunk.
  const changed = products.map((product) => (product.id === "p600" ? { ...product, price: 2_000 } : product));
  const second = packNow(makeSnapshot(changed, SECOND), { publishedChunks: first.chunks });
  expect(second.files.map(({ kind, index }) => [kind, index])).toEqual([
    ...[
      ["version-chunk", 1],
      ["version-manifest", undefined],
    ],
    ...[
      ["current-chunk", 1],
      ["current-manifest", undefined],
    ],
  ]);
  expect(second.manifest.chunks.map(({ snapshotVersion }) => snapshotVersion)).toEqual([FIRST, SECOND, FIRST]);
  // The whole description stays equal, including the versioned path, which still leads to the file
  // of the first publication.
  expect(second.manifest.chunks[0]).toEqual(first.chunks[0]);
});

test.each([
  ["a product", 525_000, 2],
  ["nothing", 500_000, 0],
])("%s with a name of %i letters is too large for a file", (_, letters, oversized) => {
  // The letters take two bytes, so the names have 1,050,000 and 1,000,000 bytes, on either side of
  // the limit. The large product counts twice, in the versioned and the current chunk, while the
  // manifests stay small.
  const { files } = packNow(makeSnapshot(makeProducts(1, letters)));
  expect(findOversizedSnapshotFiles(files)).toHaveLength(oversized);
});

test.each([
  {},
  null,
  [],
  { schemaVersion: 1, catalogId: "a", counts: {} },
  { schemaVersion: 1, catalogId: "a", chunks: [] },
])("%j is no manifest", (file) => expect(isSnapshotManifest(file)).toBe(false));
