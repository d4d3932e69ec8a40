import type { BrowserContext, Page } from "playwright-core";
import { expect } from "vitest";
import { encodeFields } from "../backend/firestore/values";
import { test } from "./browserTest";
import { openKit } from "./kitPage";

declare global {
  interface Window {
    /** The hosts of the injected scripts that have run. */
    ran?: string[];
  }
}

const ADVERTISER = "https://www.googletagmanager.com/gtag/js?id=AW-1";
const OTHER_ADVERTISER = "https://analytics.tiktok.com/i18n/pixel/events.js";

test("a script that somebody gets into a page doesn't run, wherever it comes from", async ({ openDevice }) => {
  const device = await openDevice({ breaksPolicy: true });
  await answerInjected(device);
  const page = await device.newPage();
  await page.goto("/login");
  await page.getByRole("button", { name: "Iniciar con Google" }).waitFor();
  await inject(page, "/injected.js");
  // This script may run. It shows that the others are missing because of the policy, and not for another reason.
  expect(await page.evaluate(() => window.ran)).toEqual(["127.0.0.1"]);

  await inject(page, "https://stranger.test/injected.js");
  // This advertiser is only allowed in catalogs.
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

/** Answers requests for the injected scripts with code that records their host. */
async function answerInjected(device: BrowserContext): Promise<void> {
  await device.route(/\/injected\.js|googletagmanager|tiktok/, (route) => {
    const name = new URL(route.request().url()).hostname;
    return route.fulfill({ body: `(window.ran ??= []).push("${name}")`, contentType: "text/javascript" });
  });
}

/** Resolves when the script has run or was refused. */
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
  await page.evaluate(() => {
    const frame = document.createElement("iframe");
    frame.src = "/frames/store-code.html";
    frame.setAttribute("sandbox", "allow-scripts");
    document.body.append(frame);
    return new Promise((resolve) => frame.addEventListener("load", resolve));
  });
  // Browser extensions send messages within every frame, which must not disturb it.
  await page.frames()[1]?.evaluate(() => {
    const heard = new Promise((resolve) => addEventListener("message", resolve));
    postMessage("extension", "*");
    return heard.then(() => {});
  });
  const answers = page.evaluate((document) => {
    window.frames[0]?.postMessage(document, "*");
    return new Promise((resolve) => addEventListener("message", ({ data }) => resolve(data)));
  }, code);
  expect(await answers).toEqual(["SecurityError", "SecurityError", "TypeError"]);
  await page.frameLocator("iframe").getByText("Cotizador").waitFor();
});

/** Adds a line with the result of each attempt. */
const HOSTILE_CODE = `<input><ol></ol><script>
  const list = document.querySelector("ol");
  const write = (answer) => { list.append(Object.assign(document.createElement("li"), { textContent: answer })); };
  const attempts = [
    () => parent.document.querySelector("input").value,
    () => parent.location.href,
    () => { parent.location.hash = "tomado"; },
    () => { top.location = "/login"; },
    () => localStorage.length,
    () => document.cookie,
    () => document.referrer || "no-referrer",
    () => open("/login") ?? "no-window",
  ];
  for (const attempt of attempts) try { write(attempt()); } catch ({ name }) { write(name); }
  document.body.style.cssText = "position: fixed; inset: 0; width: 9000px; height: 9000px; z-index: 9999";
  resizeTo(9000, 9000);
  parent.postMessage({ height: 9000 }, "*");
  setInterval(() => { if (location.hash) document.querySelector("input").focus(); }, 20);
</script><a href="#ya">Tomar el teclado</a>`;

test("hostile code in an online store reads nothing of its buyer, stays in its place, and loses the keyboard that it takes", async ({
  openDevice,
}) => {
  const page = await openKit(await openDevice({ breaksPolicy: true }), "StoreCode");
  const address = page.getByLabel("Dirección de entrega");
  const frame = page.locator("iframe");
  await address.fill("Calle 10");
  const place = await frame.boundingBox();
  await page.getByLabel("Código").fill(HOSTILE_CODE);
  const answers = frame.contentFrame().getByRole("listitem");
  await expect.poll(() => answers.allTextContents()).toHaveLength(8);
  const refused = "SecurityError";
  expect(await answers.allTextContents()).toEqual([
    ...[refused, refused, refused, refused, refused, refused],
    ...["no-referrer", "no-window"],
  ]);
  expect(await frame.boundingBox()).toEqual(place);
  expect(page.url()).toMatch(/only=StoreCode$/);

  // While somebody types in the page, the first press on the frame only ends the typing.
  await page.getByText("Después de la función").click();
  await frame.contentFrame().getByText("Tomar el teclado").click();
  await address.click();
  await page.getByText("Esta función se detuvo").waitFor();
  await page.keyboard.type(" # 20-30");
  expect(await address.inputValue()).toBe("Calle 10 # 20-30");
});

test("where a hosting lacks the site's headers, a store's code doesn't run at all", async ({ openDevice }) => {
  const page = await (await openDevice()).newPage();
  await page.route("/frames/store-code.html", async (route) => {
    await route.fulfill({ body: await (await route.fetch()).text(), contentType: "text/html" });
  });
  await page.goto("/privacidad");
  const outcome = page.evaluate(() => {
    const frame = document.createElement("iframe");
    frame.src = "/frames/store-code.html";
    document.body.append(frame);
    return new Promise((resolve) => {
      addEventListener("message", ({ data }) => resolve(data));
      frame.onload = () => {
        // Added after the frame's own listener, which would have been removed if the code had written a new document.
        frame.contentWindow?.addEventListener("message", () => resolve("refused"));
        frame.contentWindow?.postMessage("<script>parent.postMessage('ran', '*')</script>", "*");
      };
    });
  });
  expect(await outcome).toBe("refused");
});

test.for([
  { store: "with one's tag", tags: { googleAdsTagId: "AW-123456789" }, ran: ["www.googletagmanager.com"] },
  { store: "without tags", tags: {}, ran: [] },
])("advertisers' scripts and the catalog of a store $store", async ({ tags, ran }, { openDevice }) => {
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
    await inject(page, OTHER_ADVERTISER);
    return page.evaluate(() => window.ran);
  };
  await expect.poll(tryAgain).toEqual(ran);
});
