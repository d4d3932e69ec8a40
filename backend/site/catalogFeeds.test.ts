/*
 * Checks over HTTP whose products a feed shows when two accounts have published a catalog for the
 * same store id. Both stores are created and both catalogs published once, before the tests, which
 * then only read. The store that was created first has to win, although its catalog is published
 * last.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { buildPublicCatalogSnapshot } from "../../src/catalog/snapshot/buildSnapshot";
import { buildChunkedSnapshotPackage } from "../../src/catalog/snapshot/snapshotChunks";
import { workAtOnce } from "../../src/core/runtime/slices";
import { localWebConfig } from "../../src/core/settings/localProject";
import { bytesKey, fileTable } from "../files/storedFiles";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { type Backend, startBackend } from "../startBackend";

let backend: Backend;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
  await found("ana");
  // Whoever has worked in a store knows its id, can give a store of their own the same one, and publish before it does.
  await found("eva");
  // Comes before the other publication on purpose: a feed that took the earliest catalog would
  // list Humo, and the rows that expect Café would fail.
  await publish("eva", "El Faro Falso", "Humo");
  await publish("ana", "El Faro", "Café");
});
afterAll(() => backend.close());

const bucket = localWebConfig.storageBucket;

/**
 * Empty fields are enough here, since the feed takes only the creation time from the store's
 * document.
 */
const found = (uid: string) =>
  backend.database.change((draft) => new PlainDocuments(draft, accountDataPath(uid)).set("stores", "s1", {}));

function publish(uid: string, name: string, product: string): Promise<void> {
  const photo = "https://fotos.example/a.jpg";
  const inventoryItems = [{ id: "p1", storeId: "s1", name: product, price: 25, stock: 3, images: [photo] }];
  const snapshot = buildPublicCatalogSnapshot({ uid, store: { id: "s1", name }, inventoryItems });
  const { files, manifest } = workAtOnce(buildChunkedSnapshotPackage(snapshot));
  // The index document and the files it leads to are written in one change. The feed finds the
  // document by storeId and then reads the manifest from manifestPath.
  return backend.database.change((draft) => {
    const { manifestPath } = manifest.storage;
    const catalog = {
      ownerUid: uid,
      storeId: "s1",
      storeName: name,
      isPublished: true,
      status: "published",
      manifestPath,
    };
    new PlainDocuments(draft, "").set("public_catalogs", snapshot.catalogId, catalog);
    for (const { path, json } of files) {
      draft.set(fileTable(bucket), path, { headers: {} });
      draft.setBytes(bytesKey({ bucket, name: path }), Buffer.from(json));
    }
  });
}

// The m flag lets ^ match at the start of any row, not just the first line. The price 25 has to
// come out as 25.00 COP. The second address has its colons escaped as %3A, and its row passes only
// while the Google feed is enabled. Store s2 has no catalog, so the text of the error is matched
// instead.
test.each([
  {
    path: "/meta/s1/catalogo:s1:.csv",
    line: /^p1,Café,.*25\.00 COP,https:\/\/[^,]+\/catalogo\/el-faro-ana_s1\/producto\/cafe,/m,
  },
  { path: "/google/s1/catalogo%3As1%3A.csv", line: /^p1,Café,/m },
  { path: "/meta/s2/catalogo:s2:.csv", line: /NOT_FOUND/ },
])("at $path a network finds what the store has published", async ({ path, line }) => {
  const answer = await fetch(backend.url + path);
  expect(await answer.text()).toMatch(line);
});
