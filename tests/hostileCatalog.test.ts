/*
 * Fills every kind of text and address in a store with hostile markup and walks through the
 * catalog as a buyer with a phone. The first walk visits a catalog published by the application,
 * the second one a document that skipped its cleaning. Markup that runs or loads something shows
 * itself by a request to a host of its own, which a listener on the device records. Markup that
 * hides or covers the page makes a tap or a wait fail, and links are checked for their protocol on
 * the way. The recorded list must be empty after both walks.
 */
import type { BrowserContext, Locator, Page } from "playwright-core";
import { expect, inject } from "vitest";
import { accountUid } from "../backend/auth/samplePeople";
import { encodeFields } from "../backend/firestore/values";
import { normalizeStoreSlug } from "../src/core/settings/storeAddresses";
import { PHONE, test } from "./browserTest";
import { createPublisher } from "./createPublisher";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";

/** The host that all attacks send a request to when they run or load something. */
const ENEMY = "https://enemigo.test";
/**
 * Code that runs leaves no mark on the page, but its request reaches the listener. The single
 * quotes let the text sit inside attributes with double quotes.
 */
const RUN = `fetch('${ENEMY}/ran')`;

/** Each attack begins with a word that people read. */
const ATTACKS = [
  `Uno<script>${RUN}</script><script src="${ENEMY}/a.js"></script>`,
  `Dos<img src="x" onerror="${RUN}"><svg onload="${RUN}"></svg><b onclick="${RUN}" onmouseover="${RUN}">más</b>`,
  `Tres<a href="javascript:${RUN}">aquí</a><a href="data:text/html,<script>${RUN}</script>">allá</a>`,
  `Cuatro<iframe srcdoc="<script>${RUN}</script>"></iframe><object data="${ENEMY}/o"></object><base href="${ENEMY}">`,
  `Cinco"'></title></textarea></script><img src=x onerror=${RUN}><p <b`,
  `Seis<style>*{display:none!important}</style><p style="position:fixed;inset:0;z-index:99999;background:url(${ENEMY}/p)">tapa</p>`,
];
/**
 * These are the first words of ATTACKS in the same order. The walk searches for each word and
 * expects to read it, so a changed attack needs its word changed here too.
 */
const WORDS = ["Uno", "Dos", "Tres", "Cuatro", "Cinco", "Seis"];
/**
 * Long texts get the attacks joined together, which also shows whether one of them breaks those
 * after it.
 */
const ALL = ATTACKS.join(" ");
/**
 * Goes into fields that expect a link or a picture's address, where the protocol itself carries
 * the code.
 */
const ADDRESS = `javascript:${RUN}`;

/**
 * Each product carries one attack in all its texts, so the search for its word leads to it. The
 * second image tries to end the attribute that holds it and add a handler.
 */
const products = ATTACKS.map((attack, place) => ({
  id: `ataque-${place}`,
  storeId: "la-esquina",
  name: attack,
  description: attack,
  categoryName: attack,
  categoryId: `categoria-${place}`,
  price: 1_000,
  stock: 5,
  images: [ADDRESS, `" onerror="${RUN}`],
  attributes: [{ id: attack, name: attack, value: attack }],
  variants: [
    { id: "v1", name: attack, price: 1_000, stock: 2 },
    { id: "v2", name: "Otro", price: 1_000, stock: 2 },
  ],
  addons: [{ id: "a1", name: attack, price: 100 }],
}));

/**
 * The colours and the font try to leave their CSS value or their attribute, and the name tries to
 * close the elements that often surround a title. The category ids match those of the products.
 */
const store = {
  name: ATTACKS[4],
  catalogEnabled: true,
  catalogSlogan: ALL,
  address: ALL,
  primaryColor: `red;background:url(${ENEMY}/c)`,
  catalogAccentColor: `#12"><script>${RUN}</script>`,
  customLogo: ADDRESS,
  catalogWhatsapp: "3001234567",
  catalogContactPhones: [
    { name: ATTACKS[1], phone: "3001234567", message: ALL },
    { name: ATTACKS[2], phone: "3007654321", message: ALL },
  ],
  catalogContactMessage: ALL,
  catalogSocialLinks: [{ network: ATTACKS[1], url: ADDRESS }],
  catalogAboutDescription: ALL,
  catalogAboutPhotos: [ADDRESS],
  catalogAboutBlocks: [{ id: "b", type: "text", content: ALL }],
  catalogPolicies: { enabled: true, title: ATTACKS[1], contentHtml: ALL, fontFamily: `x;background:url(${ENEMY}/f)` },
  catalogCategories: ATTACKS.map((name, place) => ({
    id: `categoria-${place}`,
    name,
    description: name,
    order: place,
  })),
  publicCustomerFormConfig: {
    version: 1,
    fields: [{ id: "custom-1", label: ALL, type: "single", state: "required", order: 9, options: ATTACKS }],
  },
};

test("whatever a store writes, nothing of it runs, calls elsewhere or covers its buyers' page", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("hostile@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", store);
  for (const product of products) await cloud.write("inventory", product.id, product);
  // When a text is parsed to be cleaned, the browser reports each handler in it that it refuses to run.
  const till = await openTill(owner, { breaksPolicy: true });
  // The application publishes the catalog here, and the till is closed before any recording
  // starts. What counts is the buyer's page.
  await publishCatalog(till);
  await till.close();

  const phone = await openDevice({ ...PHONE, breaksPolicy: true });
  // A listener hears just the requests made after it was added, so it must come before the first
  // page.
  const strangers = noteStrangers(phone);
  // The address of a published catalog joins the name's slug, the owner's account id and the
  // store's id, as in slug-uid_la-esquina.
  await lookAround(await phone.newPage(), `${normalizeStoreSlug(store.name)}-${accountUid(owner.email)}_la-esquina`);
  // The second catalog comes after the first walk because its routes replace the answers for the
  // whole device.
  await writeDocumentByHand(phone);
  await lookAround(await phone.newPage(), "a-mano");
  // The listener has filled this same array during both walks, so one check covers them.
  expect(strangers).toEqual([]);
});

/** Records requests to other hosts than the site and the cloud. */
function noteStrangers(device: BrowserContext): string[] {
  const known = [inject("siteUrl"), inject("backendUrl")].map((address) => new URL(address).origin);
  const strangers: string[] = [];
  device.on("request", (request) => {
    const { protocol, origin, href } = new URL(request.url());
    // Addresses such as data: and blob: stay within the browser and do not count. The others are
    // compared by origin, which includes the port.
    if (/^https?:$/.test(protocol) && !known.includes(origin)) strangers.push(href);
  });
  return strangers;
}

/**
 * Writes a catalog directly into the database, without the shop's application, which cleans what it publishes. Catalogs
 * used to be stored this way and can still be opened.
 */
async function writeDocumentByHand(device: BrowserContext): Promise<void> {
  // The store's texts appear under their own names and again under the names that a catalog
  // document uses. Nothing is cleaned, so descriptionHtml holds the raw markup.
  const document = {
    ...store,
    storeName: store.name,
    storeLogo: ADDRESS,
    whatsapp: store.catalogWhatsapp,
    contacts: store.catalogContactPhones,
    contactMessage: ALL,
    socialLinks: store.catalogSocialLinks,
    descriptionHtml: ALL,
    aboutPhotos: store.catalogAboutPhotos,
    categories: store.catalogCategories,
    items: products.map((product) => ({ ...product, descriptionHtml: product.description })),
    settings: { catalogPolicies: store.catalogPolicies },
  };
  const found = { name: "a-mano", fields: encodeFields(document) };
  // Without a snapshot, the catalog can come only from the database's answer below.
  await device.route(/catalog-snapshots/, (route) => route.fulfill({ status: 404 }));
  await device.route(/:batchGet/, (route) => route.fulfill({ json: [{ found }] }));
}

async function lookAround(page: Page, catalogId: string): Promise<void> {
  await page.goto(`/catalogo/${catalogId}`);
  const search = page.getByRole("searchbox");
  for (const word of WORDS) {
    await search.fill(word);
    // A tap fails when another element covers its target, so a panel that the sixth text lays over
    // the page would be noticed here.
    await page.getByRole("link", { name: word }).first().tap();
    const product = page.getByRole("dialog");
    await product.getByText(word).first().waitFor();
    // The links are checked while the product is open, since its description adds links of its
    // own.
    await checkLinks(page);
    await product.getByRole("button", { name: "Cerrar" }).tap();
    await product.waitFor({ state: "hidden" });
  }
  await search.fill("");
  await follow(page.getByRole("button", { name: "Ver Categorias" }));
  // Waiting means waiting until the button is visible. A working display:none rule from the sixth
  // text would stop the walk here.
  await page.getByRole("button", { name: "Seis" }).first().waitFor();
  await page.goBack();
  await follow(page.getByRole("button", { name: /Quiénes somos/ }));
  await page.getByRole("dialog").getByText("Uno").first().waitFor();
  await checkLinks(page);
  await goBackToCatalog(page);
  await follow(page.getByRole("link", { name: "Contactar por WhatsApp" }).last());
  await page.getByRole("dialog", { name: "Elige con quién contactar" }).getByText("Dos").first().waitFor();
  await checkLinks(page);
  await goBackToCatalog(page);
  await follow(page.getByRole("link", { name: "Políticas de garantía y devolución" }));
  await page.getByRole("main").getByText("Uno").first().waitFor();
  await checkLinks(page);
  await page.getByRole("button", { name: "Volver al catálogo" }).tap();
  await search.waitFor();
}

/**
 * Presses a link by its key. After a window, the page goes back to its place, and it draws its list a moment later: both can take
 * a link away from under a tap.
 */
const follow = (link: Locator): Promise<void> => link.press("Enter");

/**
 * Going back in the history closes the window. The wait keeps the next step from finding the old
 * one still open.
 */
async function goBackToCatalog(page: Page): Promise<void> {
  await page.goBack();
  await page.getByRole("dialog").waitFor({ state: "hidden" });
}

/** Checks that no link runs code when it is pressed. */
async function checkLinks(page: Page): Promise<void> {
  // The browser works out the protocol, so the way a link is written does not matter. A relative
  // link counts as http or https, "javascript:" fails, and an address that cannot be parsed gives
  // ":" and fails too.
  const protocols = await page
    .locator("a[href]")
    .evaluateAll((links) => links.map((link) => (link as HTMLAnchorElement).protocol));
  expect(protocols.filter((protocol) => !/^(https?|mailto):$/.test(protocol))).toEqual([]);
}
