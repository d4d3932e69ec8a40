/*
 * Checks that a till sells in Safari's engine and on older devices, and that buyers there see a
 * published store. The first test leaves the till at different moments and returns, then counts in
 * the cloud what was recorded. The second writes a store, publishes its catalog and opens it on
 * two phones. The helpers at the end go step by step: fill the cart, charge it, and wait for the
 * text that shows each step is done.
 */
import { expect, inject } from "vitest";
import { findSafariEngine } from "../scripts/safariEngine";
import { designSampleStore } from "../src/store-design/testing/designStore";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { leaveSession } from "./cloudSession";
import { createPublisher } from "./createPublisher";
import { becomeOlderIphone } from "./olderIphone";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { openSafari, openSafariTill, type SafariPage } from "./safari";
import { createOwner } from "./signIn";
import { getStoreAddress } from "./storeAddress";

/**
 * Looked up once, while the tests are collected, because skipIf needs the answer before a test
 * runs. The tablet test doesn't depend on it.
 */
const isInstalled = Boolean(findSafariEngine());
if (!isInstalled) console.warn("Safari's engine is missing here (WebKitWebDriver and Xvfb): its tests are left out.");

test.skipIf(!isInstalled)("on an iPhone, whoever left the till and comes back sells, and nothing twice", async () => {
  const owner = await createOwner("iphone@quorvi.test");
  const till = await openSafariTill(owner);
  await sell(till);
  await till.open("/");
  await till.waitForText("Comenzar gratis");
  await till.open("/login");
  await sell(till);

  await fillCart(till);
  // This has to come after the cart is filled and before the press, so that the sale is still
  // being saved when the page is left.
  await till.run(keepStorageBusy);
  await till.press("Procesar");
  await till.waitForText("Guardando localmente...");
  await till.open("/");
  await till.waitForText("Comenzar gratis");
  await till.goBack();
  await till.waitForText("$\u00a02.600 x 1");
  await charge(till);

  const cloud = await openOwnerCloud(owner);
  // Two whole sales and the one charged after going back make three. The interrupted press must
  // not add a fourth.
  await expect.poll(() => cloud.list("sales"), ONE_STEP).toHaveLength(3);
});

test.skipIf(!isInstalled)(
  "on an iPhone, buyers see a designed online store at its own address",
  async ({ openTill, openDevice }) => {
    const owner = await createPublisher("iphone-buyers@quorvi.test");
    const premiumStoreConfig = { ...designSampleStore("standard"), slug: "la-esquina" };
    const customLogo = new URL("/pwa-icon-192-v10.png", inject("siteUrl")).href;
    const store = { name: "Mercado La Ceiba", customLogo, catalogEnabled: true, premiumStoreConfig };
    await (await openOwnerCloud(owner)).write("stores", "la-esquina", store);
    await publishCatalog(await openTill(owner));

    const phone = await openSafari();
    await phone.open(getStoreAddress("mercado-la-ceiba"));
    const cover = "El mercado de la semana, a la vuelta de su casa";
    await phone.waitForText(cover);

    const olderPhone = await openDevice({ ...PHONE, baseURL: getStoreAddress("mercado-la-ceiba") });
    await becomeOlderIphone(olderPhone);
    const page = await olderPhone.newPage();
    await page.goto("/");
    // Set once the page stands. What breaks then takes the store away again.
    await page.locator("link[data-public-catalog-manifest]").waitFor({ ...ONE_STEP, state: "attached" });
    await page.getByRole("heading", { name: cover }).waitFor(ONE_STEP);
  },
);

test("on a tablet whose browser is no longer updated, the till is in sight and sells", async ({ openDevice }) => {
  const tablet = await openDevice({ viewport: { width: 960, height: 600 }, hasTouch: true });
  await becomeOlderIphone(tablet);
  await leaveSession(tablet, await createOwner("older-tablet@quorvi.test"));
  const page = await tablet.newPage();
  await page.goto("/login");
  await page.getByRole("button", { name: "Agregar Agua 600 ml al carrito" }).click(ONE_STEP);
  await page.getByRole("button", { name: "Procesar" }).click(ONE_STEP);
  await page.getByText("Carrito vacío").waitFor(ONE_STEP);
});

async function sell(till: SafariPage): Promise<void> {
  await fillCart(till);
  await charge(till);
}

async function fillCart(till: SafariPage): Promise<void> {
  await till.press("Agregar Arroz 500 g al carrito");
  // A no-break space stands between the sign and the amount, and the text is compared as it is, so
  // a plain space would not match.
  await till.waitForText("$\u00a02.600 x 1");
}

async function charge(till: SafariPage): Promise<void> {
  await till.press("Procesar");
  await till.waitForText("Carrito vacío");
}

/** Runs in the page. Whatever is sold from now on waits, until the page is left. */
function keepStorageBusy(): Promise<void> {
  // IndexedDB runs one writing transaction at a time on a store, and a transaction stays open
  // while each answer brings a new request. So each count asks for the next, and later sales have
  // to queue. The promise resolves at the first request, which lets the test go on while the loop
  // runs. The function reaches the page as text, so it can't use anything declared outside it.
  return new Promise((resolve) => {
    const opening = indexedDB.open("quorvi-local-first");
    opening.onsuccess = () => {
      const sales = opening.result.transaction("sales", "readwrite").objectStore("sales");
      const goOn = () => {
        sales.count().onsuccess = goOn;
        resolve();
      };
      goOn();
    };
  });
}
