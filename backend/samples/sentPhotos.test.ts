/*
 * Starts a real backend, adds the sample store to it, and follows the products' photos from the
 * stored records over HTTP into the catalog feed. The backend's address is needed throughout, so
 * it is closed only at the end.
 */
import { expect, test, vi } from "vitest";
import { workAtOnce } from "../../src/core/runtime/slices";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { addSampleStore, SAMPLE_STORE_ID } from "../sampleStore";
import { startBackend } from "../startBackend";

test("the sample store's photos are files, and so other networks can have its products", async () => {
  const backend = await startBackend({ port: 0 });
  const owner = { uid: "ana", name: "Ana", email: "ana@quorvi.test" };
  await addSampleStore(backend.database, owner, {}, { url: backend.url, bucket: "photos" });
  const products = await backend.database.change((draft) => {
    const rows = new PlainDocuments(draft, accountDataPath(owner.uid)).list("inventory");
    return rows.map(([, product]) => product as unknown as InventoryProduct);
  });
  expect(JSON.stringify(products)).not.toContain("data:image");
  // A missing product or image gives an empty address, which `fetch` rejects, so the test fails
  // then, too.
  const photo = await fetch(products.find(({ name }) => name === "Tinto")?.image ?? "");
  expect(photo.headers.get("Content-Type")).toBe("image/webp");

  // The address is set and the module cache emptied before the imports below, so that the feed
  // modules are evaluated anew with it.
  vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend.url);
  vi.resetModules();
  const { buildCatalogFeedBaseRows } = await import("../../src/catalog/feeds/feedProducts");
  const { listMetaCatalogExcludedProducts } = await import("../../src/catalog/feeds/metaFeed");
  const store = { id: SAMPLE_STORE_ID, name: "La Esquina" };
  const rows = workAtOnce(buildCatalogFeedBaseRows({ store, ownerUid: owner.uid, products, sales: [] }));
  // Without enough rows, the empty list of excluded products would prove nothing.
  expect(rows.length).toBeGreaterThan(60);
  expect(listMetaCatalogExcludedProducts(rows)).toEqual([]);
  vi.unstubAllEnvs();
  await backend.close();
});
