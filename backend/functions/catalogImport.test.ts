// @vitest-environment jsdom
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { createServer, type RequestListener } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { signInAnonymously } from "firebase/auth";
import { disableNetwork, doc, enableNetwork, onSnapshot } from "firebase/firestore";
import { httpsCallable } from "firebase/functions";
import { afterAll, expect, onTestFinished, test } from "vitest";
import { waitForCatalogImportJob } from "../../src/inventory/import/followImportJob";
import { createCatalogImportClient } from "../../src/inventory/import/importClient";
import type { CatalogImportReviewItem } from "../../src/inventory/import/importResult";
import { addTime } from "../chance";
import type { PlainDocuments } from "../plainDocuments";
import { startBackend } from "../startBackend";
import { type Client, connectClient } from "../testing/connectClient";
import { withStore } from "../testing/storeData";

/**
 * Answers requests to the site that the tests read. All tests share one site, since the backend must know its address
 * from the start.
 */
let answer: RequestListener = (_, response) => response.end();
const site = createServer((request, response) => answer(request, response)).listen(0, "127.0.0.1");
await once(site, "listening");
const siteUrl = `http://127.0.0.1:${(site.address() as AddressInfo).port}/`;
const backend = await startBackend({ port: 0, localSites: [siteUrl] });
afterAll(async () => {
  await backend.close();
  site.closeAllConnections();
  site.close();
});

async function openStore(email: string) {
  const device = await connectClient(backend, { email: `${email}@quorvi.test` });
  onTestFinished(() => device.close());
  return connectImport(device, device.uid);
}

function connectImport(device: Client, ownerUid: string) {
  const client = createCatalogImportClient({
    functionsInstance: device.functions,
    callableFactory: httpsCallable,
    firestoreDb: device.db,
  });
  const scope = { storeId: "s1", ownerUid };
  const batch = (url: string, cursorOffset = 0) => ({ ...scope, url, batchSize: 100, cursorOffset });
  /** Starts a job and follows it until its result is there, as the screen does. */
  async function read(url: string, cursorOffset = 0) {
    const stages: string[] = [];
    const { jobId = "" } = await client.startWeb(batch(url, cursorOffset));
    const result = await waitForCatalogImportJob({
      ...scope,
      client,
      jobId,
      stageLabels: {},
      fallbackLabel: "",
      onProgress: ({ current, total }) => stages.push(`${current}/${total}`),
    });
    return { ...result, jobId, stages };
  }
  return { device, client, scope, batch, read };
}

const serveProduct = (name: string, price = 1_000) =>
  `<script type="application/ld+json">${JSON.stringify({ "@type": "Product", name, offers: { price } })}</script>`;
const failureOf = (promise: Promise<unknown>) =>
  promise.then(
    () => undefined,
    (error: Error) => error,
  );
const names = (products: CatalogImportReviewItem[]) => products.map(({ name }) => name);

test("the sample shop is read in two batches, product by product", async () => {
  const { read } = await openStore("batches");
  const shop = `${backend.url}/sample-shop/`;
  const first = await read(shop);
  expect(first).toMatchObject({
    compatible: true,
    source: { type: "web", title: "Papelería El Lápiz", url: shop },
    pagination: { nextOffset: 100, hasMore: true, totalExact: false },
  });
  expect(first.products).toHaveLength(100);
  expect(first.products[0]).toMatchObject({
    name: "Morral escolar",
    price: 69_000,
    variants: [{}, { name: "Grande" }],
  });
  const second = await read(shop, 100);
  expect(second.pagination).toMatchObject({ nextOffset: 134, foundCount: 134, hasMore: false, totalExact: true });
  expect(new Set(names([...first.products, ...second.products])).size).toBe(134);
});

test("a device without the cloud's database gets the same at once", async () => {
  const { client, batch } = await openStore("direct");
  const result = await client.analyzeWeb(batch(`${backend.url}/sample-shop/menu`));
  expect(result.products).toMatchObject([{}, {}, { name: "Bandeja de la casa", addons: [{ price: 8_000 }, {}] }, {}]);
});

test("a job says why it failed, and asks a site that stumbles once more", async () => {
  const { read } = await openStore("failures");
  expect(await failureOf(read("http://10.0.0.1/"))).toMatchObject({ message: /solo puede leer páginas públicas/ });
  answer = (_, response) => response.writeHead(404).end();
  expect(await failureOf(read(siteUrl))).toMatchObject({ message: /ya no existe/, code: "catalog-import/job-failed" });
  answer = (_, response) => response.writeHead(200, { "Content-Type": "application/pdf" }).end("%PDF");
  expect(await failureOf(read(siteUrl))).toMatchObject({ message: /no abre una pagina web/ });
  let visits = 0;
  answer = (_, response) => {
    response.writeHead(++visits === 1 ? 503 : 200, { "Content-Type": "text/html" }).end(serveProduct("Mesa"));
  };
  expect(names((await read(siteUrl)).products)).toEqual(["Mesa"]);
  answer = (_, response) => response.writeHead(200, { "Content-Type": "text/html" }).end("<p>Hola");
  expect(await read(siteUrl)).toMatchObject({ compatible: false, products: [], message: /no publica los datos/ });
});

test("a list whose next page doesn't open gives what came before, and goes on there", async () => {
  const { read } = await openStore("half");
  answer = ({ url }, response) => {
    response.writeHead(url === "/" ? 200 : 500, { "Content-Type": "text/html" });
    response.end(`${serveProduct("Mesa")}<a href="/?page=2">2</a>`);
  };
  expect((await read(siteUrl)).pagination).toMatchObject({ nextOffset: 1, hasMore: true, totalExact: false });
  expect(await failureOf(read(siteUrl, 1))).toMatchObject({ message: /no respondió/ });
});

test("a list's products are completed from their own pages, and other sites' pages stay closed", async () => {
  const { client, batch } = await openStore("details");
  const asked: unknown[] = [];
  const describe = (thing: object) => `<script type="application/ld+json">${JSON.stringify(thing)}</script>`;
  const item = (fields: object) => ({ "@type": "ListItem", item: { "@type": "Product", ...fields } });
  const list = [
    item({ name: "Camisa de lino", url: "/camisa", offers: { price: 90 } }),
    item({ name: "Gorra", url: "/gone" }),
    item({ name: "Mesa", url: `${backend.url}/mesa` }),
    { "@type": "ListItem", url: `${backend.url}/sample-shop/producto/morral-escolar` },
    { "@type": "ListItem", item: { "@id": "/silla", name: "Silla" } },
  ];
  const pages: Record<string, string> = {
    "/": describe({ "@type": "ItemList", itemListElement: list }),
    "/camisa": describe({ "@type": "Product", name: "Camisa de lino blanca", description: "Fresca.", image: "/1.png" }),
    "/silla": serveProduct("Silla"),
  };
  answer = ({ url = "" }, response) => {
    asked.push(url);
    response.writeHead(url in pages ? 200 : 404, { "Content-Type": "text/html" }).end(pages[url]);
  };
  const { products } = await client.analyzeWeb(batch(siteUrl));
  expect(products).toMatchObject([
    { name: "Camisa de lino blanca", description: "Fresca.", price: 90, image: `${siteUrl}1.png` },
    { name: "Gorra", price: 0, requiresReview: true },
    { name: "Mesa" },
    { name: "Silla" },
  ]);
  expect(asked.toSorted()).toEqual(["/", "/camisa", "/gone", "/silla"]);
});

test("products of a site that stops answering are left to the next batch", async () => {
  const { client, batch } = await openStore("stopping");
  const broken = ["/p/b", "/p/d", "/p/e"];
  answer = ({ url = "" }, response) => {
    response.writeHead(broken.includes(url) ? 503 : 200, { "Content-Type": "text/html" });
    response.end(
      url === "/" ? ["a", "b", "c", "d", "e"].map((name) => `<a href="/p/${name}">`).join("") : serveProduct(url),
    );
  };
  const { products, pagination } = await client.analyzeWeb(batch(siteUrl));
  expect(names(products)).toEqual(["/p/a", "/p/c"]);
  expect(pagination).toMatchObject({ nextOffset: 3, remaining: 2, hasMore: true });
  expect(await failureOf(client.analyzeWeb(batch(siteUrl, 3)))).toMatchObject({ message: /muy despacio/ });
});

test("pictures come one by one or several at a time, and nothing else does", async () => {
  const { client, scope } = await openStore("pictures");
  const png = `${backend.url}/sample-shop/fotos/azul.png`;
  const picture = { dataUrl: expect.stringMatching(/^data:image\/png;base64,iVBOR/) };
  expect(await client.fetchImage({ ...scope, url: png, sourcePageUrl: "" })).toEqual(picture);
  const referers: unknown[] = [];
  answer = ({ headers, url }, response) => {
    referers.push(headers.referer);
    response.writeHead(url === "/busy" ? 503 : 200, { "Content-Type": "image/png" }).end("<svg onload='alert(1)'>");
  };
  const urls = [png, siteUrl, `${siteUrl}busy`, "http://127.0.0.1:1/"];
  const images = urls.map((url) => ({ url, sourcePageUrl: "https://tienda.test/p" }));
  expect(await client.fetchImages?.({ ...scope, images })).toEqual({
    results: [
      picture,
      { errorCode: "catalog-import-image-invalid" },
      { errorCode: "catalog-import-image-http-503" },
      { errorCode: "catalog-import-image-private" },
    ],
  });
  expect(referers).toEqual(["https://tienda.test/p", "https://tienda.test/p"]);
});

test("a device without a network takes no job for gone, and hears of it once it is back", async () => {
  const { jobId } = await (await openStore("offline")).read(`${backend.url}/sample-shop/menu`);
  // The same person on another device, which has never seen the job.
  const { device, client, scope } = await openStore("offline");
  await disableNetwork(device.db);
  const heard: unknown[] = [];
  for (const id of [jobId, "gone"]) {
    const stop = client.subscribeJob({ ...scope, jobId: id }, (job) => heard.push(`${id === jobId} ${job?.status}`));
    onTestFinished(stop);
  }
  // The device answers this from its own copy, after it has answered the earlier questions.
  const ownAnswer = await findOnDevice(device, scope.ownerUid);
  expect([ownAnswer, heard]).toEqual([false, []]);
  await enableNetwork(device.db);
  await expect.poll(() => heard.toSorted()).toEqual(["false undefined", "true completed"]);
});

/** Returns whether the device finds a job that nobody has ever started. */
function findOnDevice({ db }: Client, ownerUid: string): Promise<boolean> {
  const job = doc(db, `artifacts/QUORVI/accounts/${ownerUid}/public/data/catalog_import_jobs/never`);
  return new Promise((resolve) => onTestFinished(onSnapshot(job, (snapshot) => resolve(snapshot.exists()))));
}

test("what a server was reading when it stopped is read by the next one", async () => {
  const dataDir = mkdtempSync(join(tmpdir(), "quorvi-import-"));
  onTestFinished(() => rmSync(dataDir, { recursive: true }));
  const start = () => startBackend({ port: 0, dataDir, localSites: [siteUrl] });
  const first = await start();
  const device = await connectClient(first, { email: "restarted@quorvi.test" });
  const wasAsked = new Promise((resolve) => {
    answer = resolve;
  });
  const { jobId = "" } = await connectImport(device, device.uid).client.startWeb({
    storeId: "s1",
    ownerUid: device.uid,
    url: siteUrl,
    batchSize: 100,
    cursorOffset: 0,
  });
  await wasAsked;
  await Promise.all([device.close(), first.close()]);

  answer = (_, response) => response.writeHead(200, { "Content-Type": "text/html" }).end(serveProduct("Mesa"));
  const next = await start();
  onTestFinished(next.close);
  const readJob = () => withStore(next, device.uid, (account) => account.get("catalog_import_jobs", jobId));
  await expect.poll(readJob).toMatchObject({ status: "completed", total: 1 });
});

test("a job that the backend left behind ends by its time, and keeps nobody from the next one", async () => {
  const { scope, client, read } = await openStore("interrupted");
  const started = { storeId: "s1", status: "processing", stage: "discovering", keptUntil: "2999-01-01T00:00:00.000Z" };
  await withStore(backend, scope.ownerUid, (account) => {
    for (const id of ["a", "b", "c"]) {
      account.set("catalog_import_jobs", id, { ...started, updatedAt: new Date(Date.now() - 400_000).toISOString() });
    }
  });
  const follow = { ...scope, client, stageLabels: {}, fallbackLabel: "", onProgress: () => {} };
  const end = await failureOf(waitForCatalogImportJob({ ...follow, jobId: "a" }));
  expect(end).toMatchObject({ message: /se interrumpió/, code: "functions/not-found" });
  expect((await read(`${backend.url}/sample-shop/menu`)).products).toHaveLength(4);
});

test("nobody without a name has any number of pages read, under whichever account and store", async () => {
  const readAll = async () => {
    const device = await connectClient(backend);
    onTestFinished(() => device.close());
    const { user } = await signInAnonymously(device.auth);
    const { client, scope } = connectImport(device, user.uid);
    const ask = (_: unknown, place: number) =>
      failureOf(Promise.resolve(client.fetchImages?.({ ...scope, storeId: `s${place}`, images: [] })));
    return Promise.all(Array.from({ length: 110 }, ask));
  };
  const [first, second] = [await readAll(), await readAll()];
  const refused = [...first, ...second].filter((error) => /Inicia sesión con Google/.test(error?.message ?? ""));
  expect(refused).toHaveLength(20);
});

const WEEK_MS = 7 * 24 * 60 * 60_000;

test("what a batch found goes with its job, a week later", async () => {
  const { scope, read } = await openStore("forgotten");
  const { jobId } = await read(`${backend.url}/sample-shop/menu`);
  const kept = backend.database.get<{ until: string }>("catalog-import-results", `${scope.ownerUid}/${jobId}`);
  expect(kept?.until.slice(0, 10)).toBe(addTime(new Date().toISOString(), WEEK_MS).slice(0, 10));
  await withStore(backend, scope.ownerUid, (account) =>
    account.update("catalog_import_jobs", jobId, { keptUntil: "2026-01-01T00:00:00.000Z" }),
  );
  await read(`${backend.url}/sample-shop/menu`);
  const findJob = (account: PlainDocuments) => account.get("catalog_import_jobs", jobId);
  expect(await withStore(backend, scope.ownerUid, findJob)).toBeUndefined();
});
