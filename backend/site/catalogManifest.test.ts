/*
 * Asks a running backend for the manifest of a store's catalog, as a phone does at the store's
 * subdomain. Every row points the same catalog document, faro, to a file of its own and then
 * compares the JSON answer.
 */
import { get } from "node:http";
import { json } from "node:stream/consumers";
import { afterAll, beforeAll, expect, test } from "vitest";
import { SUBDOMAIN_MANIFEST } from "../../src/catalog/installation/catalogManifest";
import { productDomain } from "../../src/core/settings/deploymentSettings";
import { localWebConfig } from "../../src/core/settings/localProject";
import { bytesKey, fileTable } from "../files/storedFiles";
import { PlainDocuments } from "../plainDocuments";
import { type Backend, startBackend } from "../startBackend";

let backend: Backend;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

// The second file is stored but lies where buyers can't read, and the third is named without being
// stored. Both get the same NOT_FOUND.
test.each([
  { file: "catalog-snapshots/faro/a.json", answer: { name: "El Faro" } },
  { file: "supplierInvoices/faro/a.json", answer: { error: { status: "NOT_FOUND" } } },
  { file: "catalog-snapshots/faro/none.json", answer: { error: { status: "NOT_FOUND" } } },
])("a phone that installs a store's catalog reads its name from $file, where that is public", async (row) => {
  const place = { bucket: localWebConfig.storageBucket, name: row.file };
  await backend.database.change((draft) => {
    new PlainDocuments(draft, "").set("public_catalogs", "faro", { catalogJsonPath: row.file });
    if (row.file.includes("none")) return;
    draft.set(fileTable(place.bucket), place.name, { headers: {} });
    draft.setBytes(bytesKey(place), Buffer.from(JSON.stringify({ store: { name: "El Faro" } })));
  });
  const answer = await new Promise((resolve, reject) => {
    // The connection goes to the backend's own address. Only the Host header names the store, and
    // the slug faro is taken from it.
    const headers = { Host: `faro.${productDomain}` };
    get(backend.url + SUBDOMAIN_MANIFEST, { headers }, (response) => resolve(json(response))).on("error", reject);
  });
  expect(answer).toMatchObject(row.answer);
});
