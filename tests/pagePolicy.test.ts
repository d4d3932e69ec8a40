import type { BrowserContext, Page } from "playwright-core";
import { expect } from "vitest";
import { encodeFields } from "../backend/firestore/values";
import { test } from "./browserTest";

declare global {
  interface Window {
    /** Which of the injected scripts have run. */
    ran?: string[];
  }
}

const ADVERTISER = "https://www.googletagmanager.com/gtag/js?id=AW-1";

test("a script that somebody gets into a page doesn't run, wherever it comes from", async ({ openDevice }) => {
  const device = await openDevice({ breaksPolicy: true });
  await answerInjected(device);
  const page = await device.newPage();
  await page.goto("/login");
  await page.getByRole("button", { name: "Iniciar con Google" }).waitFor();
  await inject(page, "/injected.js");
  // Without it, the others could be missing for another reason.
  expect(await page.evaluate(() => window.ran)).toEqual(["127.0.0.1"]);

  await inject(page, "https://stranger.test/injected.js");
  // Catalogs may have this one.
  await inject(page, ADVERTISER);
  await page.evaluate(() => {
    const run = (name: string) => `(window.ran ??= []).push("${name}")`;
    const script = document.createElement("script");
    script.textContent = run("element");
    const markup = document.createElement("p");
    markup.innerHTML = `<img src="data:," onerror='${run("handler")}'><a href='javascript:${run("link")}'>Ver</a>`;
    document.body.append(script, markup);
    markup.querySelector("a")?.click();
  });
  await page.waitForFunction(() => document.querySelector<HTMLImageElement>("p > img")?.complete);
  expect(await page.evaluate(() => window.ran)).toEqual(["127.0.0.1"]);
});

/** Scripts that note where they came from. */
async function answerInjected(device: BrowserContext): Promise<void> {
  await device.route(/\/injected\.js|googletagmanager/, (route) => {
    const name = new URL(route.request().url()).hostname;
    return route.fulfill({ body: `(window.ran ??= []).push("${name}")`, contentType: "text/javascript" });
  });
}

/** Settles once the script has run or was refused. */
function inject(page: Page, address: string): Promise<void> {
  return page.evaluate(
    (src) =>
      new Promise((resolve) => {
        const script = document.createElement("script");
        Object.assign(script, { src, onload: resolve, onerror: resolve });
        document.head.append(script);
      }),
    address,
  );
}

test("a store's own code runs in a frame of its own, and reaches neither the page nor the network", async ({
  openDevice,
}) => {
  const page = await (await openDevice({ breaksPolicy: true })).newPage();
  await page.goto("/privacidad");
  const code = `<p>Cotizador</p><script>
    const tell = (answer) => parent.postMessage(answer, "*");
    const tryTo = (act) => { try { return String(act()); } catch ({ name }) { return name; } };
    const answers = [tryTo(() => parent.document.title), tryTo(() => localStorage.length)];
    fetch("/login-version.json").then(() => "fetched", ({ name }) => name).then((answer) => tell([...answers, answer]));
  </script>`;
  const answers = page.evaluate((document) => {
    const frame = window.document.createElement("iframe");
    frame.src = "/frames/store-code.html";
    frame.setAttribute("sandbox", "allow-scripts");
    frame.onload = () => frame.contentWindow?.postMessage(document, "*");
    window.document.body.append(frame);
    return new Promise((resolve) => addEventListener("message", ({ data }) => resolve(data)));
  }, code);
  expect(await answers).toEqual(["SecurityError", "SecurityError", "TypeError"]);
  await page.frameLocator("iframe").getByText("Cotizador").waitFor();
});

test.for([
  { store: "with a tag", tags: { googleAdsTagId: "AW-123456789" }, ran: ["www.googletagmanager.com"] },
  { store: "without one", tags: {}, ran: [] },
])("an advertiser's script and the catalog of a store $store", async ({ tags, ran }, { openDevice }) => {
  const device = await openDevice({ breaksPolicy: true });
  await answerInjected(device);
  const items = [{ id: "pan", name: "Pan campesino", price: 2_800, stock: 5 }];
  const fields = encodeFields({ storeName: "La Esquina", items, settings: { catalogMarketingIntegrations: tags } });
  await device.route(/catalog-snapshots/, (route) => route.fulfill({ status: 404 }));
  await device.route(/:batchGet/, (route) => route.fulfill({ json: [{ found: { name: "la-esquina", fields } }] }));
  const page = await device.newPage();
  await page.goto("/catalogo/la-esquina");
  await page.getByText("Pan campesino").first().waitFor();
  const tryAgain = async () => {
    await page.evaluate(() => {
      window.ran = [];
    });
    await inject(page, ADVERTISER);
    return page.evaluate(() => window.ran);
  };
  await expect.poll(tryAgain).toEqual(ran);
});
