/*
 * Times the same quote against two local backends that differ in how many products their store
 * holds. `openShop` fills a backend with a sample store, a public catalog and one known product,
 * and `timeQuote` asks for that product over HTTP. If the time doesn't depend on the size of the
 * store, both series come out about equal.
 */
import { accountDataPath, PlainDocuments } from "../backend/plainDocuments";
import { addSampleStore } from "../backend/sampleStore";
import { type Backend, startBackend } from "../backend/startBackend";
import { stockShelves } from "../kit/saleGoods";
import { localFunctionsPath } from "../src/core/settings/localProject";
import type { Figure } from "./figure";

const ROUNDS = 40;
const OWNER = { uid: "ana", name: "Ana Torres", email: "ana@quorvi.test" };
const STORE_ID = "la-esquina";
const CATALOG_ID = "la-esquina-catalog";

export const buyerQuote: Figure = {
  name: "What a buyer's quote takes with 20,000 products in the store, against 200",
  unit: "ms",
  async measure() {
    // Both stay open for the whole measurement, and the rounds alternate between them, so that a
    // slow spell of the computer weighs on both.
    const [large, small] = [await openShop(20_000), await openShop(200)];
    const times = { ours: [] as number[], baseline: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      times.ours.push(await timeQuote(large));
      times.baseline.push(await timeQuote(small));
    }
    await Promise.all([large.close(), small.close()]);
    return times;
  },
};

async function openShop(productCount: number): Promise<Backend> {
  // Port 0 asks the system for any free port, which lets two backends run side by side.
  const backend = await startBackend({ port: 0 });
  await addSampleStore(backend.database, OWNER);
  await backend.database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath(OWNER.uid));
    for (const product of stockShelves("large").slice(0, productCount)) {
      account.set("inventory", product.id, { ...product, storeId: STORE_ID });
    }
    const place = { ownerUid: OWNER.uid, storeId: STORE_ID };
    // Ties the public catalog's id to its owner and store. The buyer's request names only the
    // catalog.
    new PlainDocuments(draft, "").set("public_catalogs", CATALOG_ID, place);
    // The product that is quoted is the same in both shops, whatever the shelves hold.
    account.set("inventory", "mug", { storeId: STORE_ID, name: "Pocillo", price: 18_000, stock: 5 });
  });
  return backend;
}

async function timeQuote({ url }: Backend): Promise<number> {
  const items = [{ productId: "mug", quantity: 1, catalogMode: "retail" }];
  const body = JSON.stringify({ data: { catalogId: CATALOG_ID, items, delivery: { mode: "pickup" } } });
  // The clock covers the request and the reading of its answer, but not the writing of the body or
  // the check below.
  const start = performance.now();
  const answer = await fetch(`${url}${localFunctionsPath}/catalogCheckoutQuote`, { method: "POST", body });
  const { result, error } = await answer.json();
  const time = performance.now() - start;
  // One mug at 18,000, picked up, has to total 18,000. Without this check, a quickly refused
  // request would count as a fast quote.
  if (result?.quote.total !== 18_000) throw new Error(`The quote went wrong: ${JSON.stringify(error ?? result)}`);
  return time;
}
