/*
 * Runs readImport against a local HTTP server that holds its requests until a test answers them,
 * so that the test decides which of two readers ends first. beginJob leaves a row in the request
 * table, and read hands that row's key to readImport. The outcome shows in the account's list of
 * jobs, in the stored result and in the requests still waiting at the server.
 */
import { once } from "node:events";
import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { addTime } from "../chance";
import { Database } from "../database";
import type { RunChange } from "../draft";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { beginJob, REQUEST_TABLE } from "./importJobs";
import { readImport } from "./readImport";

const place = { ownerUid: "eva", storeId: "s1" };
const key = () => [...database.rows(REQUEST_TABLE)][0]?.[0] ?? "";

let database: Database;
beforeEach(async () => {
  database = await Database.open();
});
const change: RunChange = (decide) => database.change(decide);
const openAccount = () =>
  change((draft) => new PlainDocuments(draft, accountDataPath("eva")).list("catalog_import_jobs"));

/** Opens a shop's site that answers only when the test says so. */
async function openShop() {
  const waiting: ServerResponse[] = [];
  // Port 0 lets the system choose a free port, which is known only once the server is listening.
  const server = createServer((_, response) => void waiting.push(response)).listen(0, "127.0.0.1");
  onTestFinished(() => void server.close());
  await once(server, "listening");
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  const answer = (page: string) => waiting.shift()?.writeHead(200, { "Content-Type": "text/html" }).end(page);
  // The shop is on this machine, so its address has to be among the local ones that may be read.
  const read = () => readImport(change, key(), { localSites: [url], signal: new AbortController().signal });
  return { url, waiting, answer, read };
}

const describeProducts = (products: object[]) =>
  `<script type="application/ld+json">${JSON.stringify(products)}</script>`;
const product = (name: string, fields = {}) => ({ "@type": "Product", name, offers: { price: 5 }, ...fields });

test("of two that read the same batch the first to its end is heard, and the other changes nothing", async () => {
  const { url, waiting, answer, read } = await openShop();
  const jobId = await change((draft) => beginJob(draft, place, { url, batchSize: 100, cursorOffset: 0 }));
  const readers = [read(), read()];
  // Both must have asked before either is answered. Otherwise the second could find the job
  // finished and never ask for the page.
  await expect.poll(() => waiting.length).toBe(2);
  answer(describeProducts([product("Mesa")]));
  await Promise.race(readers);
  // The first result is stored by now. This page has two products, so the total of 1 below shows
  // that the late reader's count was dropped.
  answer(describeProducts([product("Mesa"), product("Silla")]));
  await Promise.all(readers);
  expect(await openAccount()).toMatchObject([[jobId, { status: "completed", total: 1 }]]);
  expect(await read()).toBeUndefined();
  expect(waiting).toEqual([]);
});

test("nobody reads what devices no longer wait for", async () => {
  const { url, waiting, read } = await openShop();
  const jobId = await change((draft) => beginJob(draft, place, { url, batchSize: 100, cursorOffset: 0 }));
  await change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath("eva"));
    account.update("catalog_import_jobs", jobId, { updatedAt: addTime(draft.now, -6 * 60_000) });
  });
  // Nobody answers here, so a reader that did ask for the page would leave its request in the
  // list.
  await read();
  expect(waiting).toEqual([]);
});

test("a batch that one row of Firestore can't hold leaves the rest to the next one", async () => {
  const { url, waiting, answer, read } = await openShop();
  const jobId = await change((draft) => beginJob(draft, place, { url, batchSize: 300, cursorOffset: 0 }));
  const reading = read();
  await expect.poll(() => waiting.length).toBe(1);
  const description = "Madera. ".repeat(600);
  const images = [`${url}a.png`];
  // The descriptions alone come to 300 × 4,800 = 1,440,000 characters, more than the 1 MiB that
  // Firestore allows for a document.
  answer(
    describeProducts(Array.from({ length: 300 }, (_, at) => product(`Mesa ${at}`, { description, image: images }))),
  );
  await reading;
  const kept = database.get<{ result: { pagination: object } }>("catalog-import-results", `eva/${jobId}`);
  expect(Buffer.byteLength(JSON.stringify(kept))).toBeLessThan(1_000_000);
  // The batch size of 300 covers all that was found, so it is the size of the row that leaves more
  // to read.
  expect(kept?.result.pagination).toMatchObject({ foundCount: 300, hasMore: true });
});
