/*
 * Publishes catalogs of many shapes to a locally started backend and reads them back as a buyer's
 * page would. One backend, one signed-in account and one upload adapter are set up first and
 * shared. Each test opens a store with ids of its own, so that publications of different tests
 * don't meet. Products of one publication usually share one price, so a loaded catalog shows
 * whether files of two publications were mixed. The failures are made by wrapping the real
 * adapter, by aborting a signal or by serving kept files through a custom fetch.
 */
import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { getMetadata, ref } from "firebase/storage";
import { JSDOM } from "jsdom";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { writeDocument } from "../../../backend/firestore/documents";
import { encodeFields } from "../../../backend/firestore/values";
import { type Backend, startBackend } from "../../../backend/startBackend";
import { withStore } from "../../../backend/testing/storeData";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { SnapshotLoadOptions } from "../snapshot/loadSnapshot";
import type { PublishProgressEvent } from "./publication";
import type { SnapshotPublishOptions } from "./sendSnapshotFiles";
import type { SnapshotUploadAdapter, SnapshotUploadRequest } from "./uploadSnapshotFile";

let backend: Backend;
let uid: string;
let upload: SnapshotUploadAdapter;

beforeAll(async () => {
  // Port 0 conventionally asks the system for a free port, so the address is known only
  // afterwards, from `backend.url`.
  backend = await startBackend({ port: 0 });
  // Both stubs come before the first dynamic import of application code. A module that reads the
  // address or `DOMParser` while it loads would otherwise not see them, which is why these modules
  // aren't imported at the top of the file.
  vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend.url);
  vi.stubGlobal("DOMParser", new JSDOM("", { url: "http://localhost" }).window.DOMParser);
  const { backendAuth } = await import("../../core/backend/backendAuth");
  const identity = JSON.stringify({ sub: "ana", email: "ana@quorvi.test", name: "Ana", email_verified: true });
  uid = (await signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity))).user.uid;
  upload = (await import("./uploadSnapshotFile")).storageSnapshotUploadAdapter;
});
afterAll(() => backend.close());

/**
 * Raised by each `openStore` call. The metadata test also reads it afterwards, to rebuild the id
 * of the store that it has just opened.
 */
let storeCount = 0;

/**
 * Creates a store whose catalog has its index documents in the cloud, as they are before its first file is uploaded.
 */
async function openStore(slugOwner = uid) {
  // The counter rises before it is first read, so the id, the name and the slug below agree: the
  // first store is `s1`, "Tienda 1" and `tienda-1`.
  const store = { id: `s${++storeCount}`, name: `Tienda ${storeCount}` };
  const slug = `tienda-${storeCount}`;
  // This has to match the id that the publication derives from the store and the account, because
  // the tests load the catalog by it.
  const catalogId = `${slug}-${uid}_${store.id}`;
  await withStore(backend, uid, (account) => account.set("stores", store.id, store));
  await backend.database.change((draft) => {
    // The full id belongs to the signed-in account in each case. Only the short name can be given
    // to somebody else, which makes it a name that another store has taken.
    for (const [id, ownerUid] of Object.entries({ [catalogId]: uid, [slug]: slugOwner })) {
      writeDocument(draft, `public_catalogs/${id}`, encodeFields({ ownerUid, storeId: store.id }));
    }
  });
  const { publishPublicCatalogSnapshot } = await import("./publishSnapshot");
  const publish = (products: Partial<InventoryProduct>[], options: SnapshotPublishOptions = {}) => {
    // The store's id is spread in last, so it wins over one that a product brings along.
    const inventoryItems = products.map((product) => ({ ...product, storeId: store.id }) as InventoryProduct);
    const input = { uid, store, inventoryItems };
    // The options come last, so even a key that is explicitly `undefined` replaces the value
    // before it. The test of refusals relies on that to remove the adapter and to get back the
    // default of `dryRun`.
    return publishPublicCatalogSnapshot(input, { dryRun: false, uploadAdapter: upload, ...options });
  };
  return { slug, catalogId, publish };
}

async function load(catalogId: string, options: SnapshotLoadOptions = {}) {
  const { loadPublicCatalogSnapshot } = await import("../snapshot/loadSnapshot");
  const result = await loadPublicCatalogSnapshot(catalogId, options);
  // A failed load becomes an exception, so callers can read the snapshot directly. The reason is
  // in the message, where the deletion test looks for "missing".
  if (!result.ok) throw new Error(`${result.fallbackReason} at ${result.url}`);
  return result;
}

/** Creates products that all have one price, which shows by which publication a product came. */
function makeProducts(count: number, price: number): Partial<InventoryProduct>[] {
  return Array.from({ length: count }, (_, index) => ({ id: `p${index}`, name: `Pan ${index}`, price, stock: 3 }));
}

/** Creates a catalog that needs three chunks, because the addresses of its photos are long. */
function makeLargeCatalog(price: number): Partial<InventoryProduct>[] {
  // Each address has 15,021 characters. The 72 products thus hold 1,081,512 characters of
  // addresses alone, which is more than the 1,048,576 bytes that one file may have.
  const images = [`https://fotos.co/${"a".repeat(15_000)}.jpg`];
  return makeProducts(72, price).map((product) => ({ ...product, images }));
}

/** Loads the catalog as on a store's own host, where the page knows the short name. */
const onStoreHost = () => ({ basePath: "/__quorvi/catalog-snapshots", origin: backend.url });

test("a small catalog goes up in one file, and comes back as it was", async () => {
  const { publish, catalogId, slug } = await openStore();
  const events: PublishProgressEvent[] = [];
  const result = await publish(makeProducts(3, 1_000), { onProgress: (event) => events.push(event) });
  expect(result).toMatchObject({
    ok: true,
    mode: "published",
    chunkCount: 0,
    productCount: 3,
    warnings: [],
    issues: [],
  });
  // The three uploads are the version, the current file and the copy under the short name.
  // Percentages are rounded up, so one third is 34 and two thirds are 67.
  expect(events.map(({ completed, total, percent }) => [completed, total, percent])).toEqual([
    ...[
      [1, 3, 34],
      [2, 3, 67],
      [3, 3, 100],
    ],
  ]);
  const published = JSON.parse(result.json);
  expect(await load(catalogId)).toMatchObject({ sourceType: "catalog-json", catalog: { id: catalogId } });
  // The same content must come from the current file, from the copy under the short name and from
  // the version file.
  expect((await load(catalogId)).snapshot).toEqual(published);
  expect((await load(slug, onStoreHost())).snapshot).toEqual(published);
  expect(await (await fetch(result.versionPublicUrl)).json()).toEqual(published);
});

test("a large catalog goes up in chunks, and comes back whole, also under the store's short name", async () => {
  const { publish, catalogId, slug } = await openStore();
  const messages: string[] = [];
  const result = await publish(makeLargeCatalog(1_000), { onProgress: ({ message }) => messages.push(message) });
  expect(result).toMatchObject({
    mode: "published",
    chunkCount: 3,
    warnings: ["Snapshot grande publicado en 3 chunk(s)."],
  });
  // Three chunks and a manifest are sent as the version, then three chunks and a manifest as the
  // current files, which makes eight. The manifest's copy under the short name is a ninth upload
  // without a message.
  expect(messages).toHaveLength(8);
  expect([messages[0], messages[7]]).toEqual(["Publicando archivo 1 de 8...", "Publicando archivo 8 de 8..."]);
  // A catalog put together from chunks is expected without a status and with the chunked cache
  // strategy, so both are adjusted here. The trip through JSON drops what a file can't hold, such
  // as undefined values.
  const { status: _status, ...published } = JSON.parse(JSON.stringify(result.snapshot));
  const whole = { ...published, cache: { ...published.cache, strategy: "public-json-snapshot-chunked" } };
  expect((await load(catalogId)).snapshot).toEqual(whole);
  expect((await load(slug, onStoreHost())).snapshot).toEqual(whole);
});

/**
 * The last digit of the price is also the number of products, so 1,001 gives one product and 1,003
 * gives three. A price that ended in 0 would give an empty catalog.
 */
const small = (price: number) => makeProducts(price % 10, price);

// `files` counts the uploads of the second form, including the copy under the short name: three
// for one file, nine for three chunks. It has to be exact, because the last failure is expected to
// be harmless.
test.each([
  { change: "a small catalog", before: small, after: small, files: 3 },
  { change: "a small catalog that grows", before: small, after: makeLargeCatalog, files: 9 },
  { change: "a large catalog", before: makeLargeCatalog, after: makeLargeCatalog, files: 9 },
  { change: "a large catalog that shrinks", before: makeLargeCatalog, after: small, files: 3 },
])(
  "$change is whole for its buyers, whichever of $files files fails",
  async ({ before, after, files }) => {
    const { publish, catalogId, slug } = await openStore();
    await publish(before(1_001));
    // Remembers how many products belong to each price. A loaded catalog is later recognized by
    // its price and must have that number.
    const sizes = new Map([[1_001, before(1_001).length]]);
    // In the first round the failing file never arrives. In the second it is stored, but the
    // publisher hears of an error, as when the connection breaks before the answer.
    for (const isAnswerLost of [false, true]) {
      for (let failing = 1; failing <= files; failing++) {
        // The map grows with each attempt, so no price is used twice: it has one entry at first,
        // which gives 1,003, then 1,004 and so on. With three files and two rounds, the small
        // catalogs have three to eight products and never none.
        const price = 1_002 + sizes.size;
        sizes.set(price, after(price).length);
        let sent = 0;
        const uploadAdapter: SnapshotUploadAdapter = async (request) => {
          // Counts the uploads of this attempt, so exactly one of them can fail.
          const fails = ++sent === failing;
          const uploaded = fails && !isAnswerLost ? undefined : await upload(request);
          if (fails || !uploaded) throw new Error("Sin red");
          return uploaded;
        };
        const { ok, error, warnings } = await publish(after(price), { uploadAdapter });
        // The last file is the copy under the short name, so its failure doesn't matter.
        expect([ok, error]).toEqual(failing === files ? [true, ""] : [false, "Sin red"]);
        if (ok) expect(warnings).toContain("Alias limpio no publicado: Sin red");
        // After a change of form, the files of the old form are still there. Buyers must get a
        // whole catalog whichever form their page tries first.
        for (const preferredSource of ["catalog-json", "manifest"]) {
          for (const [id, options] of [
            [catalogId, {}],
            [slug, onStoreHost()],
          ] as const) {
            const { products } = (await load(id, { preferredSource, ...options })).snapshot;
            const prices = [...new Set(products.map((product) => product.price))];
            // One price means that all products come from one publication. Unique ids mean that no
            // chunk was counted twice, and the right number means that none is missing.
            expect(prices).toHaveLength(1);
            expect(new Set(products.map((product) => product.id)).size).toBe(products.length);
            // An unknown price gives -1, a length that no list has, so the check fails instead of
            // passing by chance.
            expect(products).toHaveLength(sizes.get(prices[0] ?? 0) ?? -1);
          }
        }
      }
    }
  },
  60_000,
);

test("a browser that kept files of an earlier publication still shows one catalog", async () => {
  const { publish, catalogId } = await openStore();
  const readAll = (addresses: string[]) => {
    return Promise.all(addresses.map(async (url) => [url, await (await fetch(url)).text()] as const));
  };
  const first = await publish(makeLargeCatalog(1_000));
  const manifest = new Map(await readAll([first.publicUrl]));
  // Keeps two of the three chunks. The third has to be fetched anew, so a loader that didn't tell
  // old chunks from new ones would mix prices.
  const chunks = new Map(await readAll(first.chunks.slice(0, 2).map(({ publicUrl }) => publicUrl)));
  await publish(makeLargeCatalog(2_000));
  // Returns the number of products, followed by each distinct price. A mixed catalog would
  // therefore show a third entry.
  const listPrices = async (kept: Map<string, string>) => {
    const fetchKept: typeof fetch = async (url, init) => {
      const text = kept.get(String(url));
      return text === undefined ? fetch(url, init) : new Response(text);
    };
    const { snapshot } = await load(catalogId, { fetch: fetchKept });
    return [snapshot.products.length, ...new Set(snapshot.products.map(({ price }) => price))];
  };
  // With a fresh manifest, the kept chunks must not bring back their old prices.
  expect(await listPrices(chunks)).toEqual([72, 2_000]);
  // With the kept manifest, buyers see the earlier catalog whole, although its current chunks have
  // been replaced since.
  expect(await listPrices(manifest)).toEqual([72, 1_000]);
});

test("one changed price among 5,000 products sends its chunk and the manifests alone", async () => {
  const { publish, catalogId } = await openStore();
  // An address has 221 characters, so 5,000 products hold 1,105,000 characters of addresses and
  // don't fit into one file.
  const images = [`https://fotos.co/${"a".repeat(200)}.jpg`];
  const products = makeProducts(5_000, 1_000).map((product) => ({ ...product, images }));
  const first = await publish(products);
  const sent: SnapshotUploadRequest[] = [];
  const uploadAdapter: SnapshotUploadAdapter = (request) => {
    sent.push(request);
    return upload(request);
  };
  const changed = products.map((product) => (product.id === "p2500" ? { ...product, price: 2_000 } : product));
  const second = await publish(changed, { uploadAdapter });
  // Chunks that are taken over keep the version of the publication that uploaded them. The one
  // with the new version is therefore the chunk with the changed price.
  const chunk = second.chunks.find(({ snapshotVersion }) => snapshotVersion === second.snapshotVersion)?.index;
  expect(first.chunkCount).toBeGreaterThan(3);
  // The version's files go before the current ones, and each chunk before its manifest. The second
  // current manifest is the copy under the short name.
  expect(sent.map(({ kind, chunkIndex }) => [kind, chunkIndex])).toEqual([
    ...[
      ["version-chunk", chunk],
      ["version-manifest", undefined],
    ],
    ...[
      ["current-chunk", chunk],
      ["current-manifest", undefined],
      ["current-manifest", undefined],
    ],
  ]);
  const { snapshot } = await load(catalogId);
  expect(snapshot.products).toEqual(JSON.parse(JSON.stringify(second.snapshot?.products)));
  expect(snapshot.products.filter(({ price }) => price === 2_000).map(({ id }) => id)).toEqual(["p2500"]);
});

test("a catalog that outgrows one file, or fits again, leaves no file with old prices", async () => {
  const { deleteCurrentSnapshotFiles } = await import("./publishedFiles");
  const { publish, catalogId, slug } = await openStore();
  // `other` is the form that the previous round left behind. Loading prefers it on purpose, so a
  // remaining file would show its old price.
  const forms = [
    { products: makeProducts(2, 1_000), form: "catalog-json", other: "manifest" },
    { products: makeLargeCatalog(2_000), form: "manifest", other: "catalog-json" },
    { products: makeProducts(2, 3_000), form: "catalog-json", other: "manifest" },
  ] as const;
  for (const { products, form, other } of forms) {
    await publish(products);
    // In the first round there is no file of the other form yet, so this also checks that deleting
    // a missing file isn't an error.
    await deleteCurrentSnapshotFiles([catalogId, slug], form);
    for (const id of [catalogId, slug]) {
      const { sourceType, snapshot } = await load(id, { preferredSource: other });
      expect([sourceType, snapshot.products[0]?.price]).toEqual([form, products[0]?.price]);
    }
  }
  // Without a form, both current files go, but only those of the ids given: the catalog stays
  // under its full id.
  await deleteCurrentSnapshotFiles([slug]);
  await expect(load(slug)).rejects.toThrow("missing");
  await expect(load(catalogId)).resolves.toBeDefined();
});

test("nobody who gave up waiting replaces anything later", async () => {
  const { publish, catalogId } = await openStore();
  await publish(makeProducts(2, 1_000));
  const abortion = new AbortController();
  const giveUp = () => abortion.abort(new Error("catalog-publish-timeout:snapshot-upload"));
  // The first progress report comes after the version is uploaded. Giving up there stops the
  // publication before it replaces the current file, so buyers keep the price of 1,000.
  const abandoned = await publish(makeProducts(2, 2_000), { signal: abortion.signal, onProgress: giveUp });
  expect(abandoned).toMatchObject({ mode: "blocked", error: "catalog-publish-timeout:snapshot-upload" });
  expect((await load(catalogId)).snapshot.products[0]?.price).toBe(1_000);
});

test("what keeps a catalog from being published is told, and nothing is sent", async () => {
  const { publish } = await openStore();
  const products = makeProducts(2, 1_000);
  const uploadAdapter = vi.fn(upload);
  const prepareSnapshot = vi.fn();
  // An undefined `dryRun` counts as true, although `publish` sets it to false by default.
  expect(await publish(products, { dryRun: undefined, uploadAdapter, prepareSnapshot })).toMatchObject({
    ok: true,
    mode: "dryRun",
    warnings: ["Dry-run: no se escribio Storage ni Firestore."],
  });
  expect(await publish(products, { uploadAdapter: undefined, prepareSnapshot })).toMatchObject({
    ok: false,
    mode: "blocked",
    warnings: ["No hay Storage/rules/backend confirmado en esta fase."],
    error: "Publicacion real bloqueada: falta uploadAdapter seguro de Storage/Hosting.",
  });
  // Photos are prepared neither for a dry run nor without an adapter, because nothing would be
  // uploaded.
  expect(prepareSnapshot).not.toHaveBeenCalled();
  // This photo exists only as text in the record, so it has no address that buyers could load.
  const onlyHere = [{ ...products[0], images: ["data:image/png;base64,AAAA"] }];
  expect(await publish(onlyHere, { uploadAdapter })).toMatchObject({
    ok: false,
    error: "Sube esta imagen a Storage antes de publicar.",
  });
  // A single product is larger than 1,048,576 bytes here, so splitting the catalog into chunks
  // doesn't help. The message counts one file, because its copy in the version isn't counted.
  const huge = [{ ...products[0], images: [`https://fotos.co/${"a".repeat(1_100_000)}.jpg`] }];
  expect(await publish(huge, { uploadAdapter })).toMatchObject({
    error: "Snapshot chunked bloqueado: 1 archivo(s) superan el limite de Storage de 1.048.576 bytes.",
  });
  prepareSnapshot.mockRejectedValue(new Error("Sin logo"));
  expect(await publish(products, { uploadAdapter, prepareSnapshot })).toMatchObject({ ok: false, error: "Sin logo" });
  // The one mock served all the calls above that were given an adapter, so this covers each of
  // those refusals.
  expect(uploadAdapter).not.toHaveBeenCalled();
});

test("a short name that another store has keeps no catalog from its buyers", async () => {
  // The index document of the short name gets a different owner, while the full id still belongs
  // to the account.
  const { publish, catalogId, slug } = await openStore("somebody-else");
  const result = await publish(makeProducts(2, 1_000));
  expect(result).toMatchObject({ ok: true, aliasPath: `catalog-snapshots/${slug}/catalog.json` });
  // The pattern asks for at least one character after the colon, so the warning must give some
  // reason.
  expect(result.warnings).toEqual([expect.stringMatching(/^Alias limpio no publicado: ./)]);
  expect((await load(catalogId)).snapshot.products).toHaveLength(2);
});

test("a file tells what it is, and for whom an invited device sent it", async () => {
  const { firebaseStorage } = await import("../../core/backend/firebaseStorage");
  const { publish } = await openStore();
  const storeId = `s${storeCount}`;
  // Publishes one product and returns the custom metadata of the stored current file, after
  // checking what doesn't depend on who sent it.
  const describe = async (uploadAuthContext?: SnapshotPublishOptions["uploadAuthContext"]) => {
    const { path, snapshotVersion } = await publish(makeProducts(1, 1_000), { uploadAuthContext });
    const { customMetadata, ...headers } = await getMetadata(ref(firebaseStorage, path));
    expect(headers).toMatchObject({
      cacheControl: "public, max-age=60, stale-while-revalidate=300",
      contentType: "application/json",
      contentEncoding: "gzip",
    });
    expect(customMetadata).toMatchObject({
      snapshotVersion,
      snapshotKind: "current",
      schemaVersion: "1",
      chunkIndex: "",
    });
    return customMetadata;
  };
  // The account and the store are given in both cases. They are written to the file only when
  // there is also an invitation session.
  const owner = { accountOwnerUid: uid, profileInviteSessionId: "", storeId };
  expect(await describe(owner)).not.toHaveProperty("ownerUid");
  const session = { ...owner, profileInviteSessionId: `device_${uid}_${storeId}` };
  expect(await describe(session)).toMatchObject({
    ownerUid: uid,
    storeId,
    profileInviteSessionId: `device_${uid}_${storeId}`,
  });
});

// Each flaw is spread over the same small file and replaces or adds one field. The second path has
// one folder too many.
test.each([
  [{ kind: "other" }, "Tipo de snapshot invalido."],
  [{ path: "catalog-snapshots/a/b/catalog.json" }, "Path de snapshot invalido."],
  [{ contentType: "text/html" }, "Content-Type invalido para snapshot."],
  [{ cacheControl: "public, max-age=31536000, immutable" }, "Cache-Control invalido para snapshot."],
  [{ json: "" }, "JSON de snapshot vacio."],
])("an upload with %j is refused", async (flaw, message) => {
  const file = { kind: "current", path: "catalog-snapshots/a/catalog.json", json: "{}", snapshot: {}, publicUrl: "" };
  // The adapter is called directly here, so these refusals are its own and not those of the steps
  // before it.
  await expect(upload({ ...file, ...flaw } as SnapshotUploadRequest)).rejects.toThrow(message);
});
