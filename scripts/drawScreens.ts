// Takes the screenshots for the public home page and the README from the running sample store. Run `npx tsx scripts/drawScreens.ts` on
// a machine that has the font Inter.
import { writeFileSync } from "node:fs";
import { type BrowserContextOptions, type CDPSession, chromium, type Page } from "playwright-core";
import { accountUid, samplePeople } from "../backend/auth/samplePeople";
import { addSampleStore } from "../backend/sampleStore";
import { SAMPLE_SHOP_PATH } from "../backend/samples/shop/sampleShop";
import { SCREENSHOTS, type Screenshot, SMALL_WIDTH, smallFile } from "../src/marketing/landing/screenshots";
import { answerInvitations } from "../tests/answeredInvitations";
import { serveBuiltSite } from "../tests/builtSite";
import { signIn } from "../tests/signIn";
import { findChromium } from "./chromium";
import { addSampleSales } from "./sampleSales";

/**
 * The width of the page's layout in CSS pixels. Pictures of other widths get it through a scale,
 * so the layout stays that of a phone.
 */
const PHONE_WIDTH = 360;
const FOLDER = "public/landing-real-owner";
/** After this time the photos are loaded, and the last notice has disappeared. */
const CALM_AFTER_MS = 6_000;

const [owner] = samplePeople;
const uid = accountUid(owner.sub);
const site = await serveBuiltSite({ folder: "node_modules/.screens-site" });
const { database, url: backendUrl } = site.backend;
// The store comes before the sales, which are added to it by its id. Both are in the database
// before a browser signs in.
await addSampleStore(database, { ...owner, uid }, { catalogEnabled: true });
await addSampleSales(database, { uid, storeId: "la-esquina" });

/** The steps to each screen. They are taken one after the other on the same phone. */
const ROADS: Record<Screenshot, (phone: Page) => Promise<unknown>> = {
  // Starts on the page that openTill leaves behind, without opening one itself, so it has to
  // remain the first road.
  async sale(phone) {
    await tap(phone, "Buscar");
    // Each text is the beginning of a button's name, so a size or price may follow it. Where
    // several products match, the first is taken.
    for (const name of ["Aceite de girasol", "Aguacate", "Arepas de maíz", "Arroz", "Café de origen"]) {
      await phone
        .getByRole("button", { name: new RegExp(`^${name}`) })
        .first()
        .tap();
    }
    await tap(phone, "Cerrar búsqueda");
  },
  // Opens the menu over the screen that the previous road left, so its place in the order shows in
  // the picture.
  menu: (phone) => tap(phone, "Abrir menú"),
  inventory: (phone) => openPage(phone, "Inventario"),
  orders: (phone) => openPage(phone, "Pedidos"),
  async finance(phone) {
    await openPage(phone, "Finanzas");
    await tap(phone, "Cuenta siguiente");
  },
  // Imports from the sample shop that the backend itself serves, so the picture doesn't depend on
  // an outside site. Analysing may take up to a minute before the products appear.
  async catalogImport(phone) {
    await openPage(phone, "Inventario");
    await tap(phone, "Mas acciones de inventario");
    await phone.getByText("Importar catalogo desde web o PDF").tap();
    await phone.getByLabel("Enlace publico del catalogo o categoria").fill(backendUrl + SAMPLE_SHOP_PATH);
    await phone.getByRole("button", { name: /^Analizar lote/ }).tap();
    await phone.getByText(/seleccionados para revisar/).waitFor({ timeout: 60_000 });
    const product = phone.getByRole("article", { name: "Morral escolar" });
    // Brings the product to the top of the screen, with 12 pixels of space above it.
    await product.evaluate((element) => {
      element.style.scrollMarginTop = "12px";
      element.scrollIntoView();
    });
    // Replaces the address of the sample shop on this machine, which would mean nothing to visitors.
    await product.getByText(/^Fuente: /).evaluate((source) => {
      source.textContent = "Fuente: Datos que papeleria-el-lapiz.example publica";
    });
  },
  // The catalog has to be published before its public page is opened, so the road waits for the
  // notice that it is up to date. It leaves the phone on that public page.
  async catalog(phone) {
    await openPage(phone, "Catálogo");
    await tap(phone, "Publicar");
    await phone.getByText("Al día", { exact: true }).waitFor({ timeout: 60_000 });
    await phone.goto(`${site.url}/catalogo/la-esquina`);
  },
};

/**
 * The name must match completely. If several buttons have it, the last in the document is tapped.
 */
const tap = (phone: Page, name: string) => phone.getByRole("button", { name, exact: true }).last().tap();

/**
 * Loading the address afresh closes whatever the previous road left open, so these roads can start
 * from any screen. The search is limited to the side menu, because a button elsewhere may begin
 * with the same name.
 */
async function openPage(phone: Page, name: string): Promise<void> {
  await phone.goto(`${site.url}/login`);
  await tap(phone, "Abrir menú");
  await phone
    .getByRole("complementary")
    .getByRole("button", { name: new RegExp(`^${name}`) })
    .tap();
}

/** Takes a screenshot in the size of the file, so that its text is as sharp as on a phone. */
async function photograph(phone: Page, devTools: CDPSession, { file, width, height }: Picture): Promise<void> {
  // A file 1,080 pixels wide gives a scale of 3, so each CSS pixel becomes 3 by 3 pixels in the
  // picture.
  const scale = width / PHONE_WIDTH;
  // The height may be a fraction: 1,000 pixels at a scale of 3 are 333.33. The device needs a
  // whole number and gets 334, while the clip keeps the exact height.
  const screen = { width: PHONE_WIDTH, height: height / scale };
  const metrics = { ...screen, height: Math.ceil(screen.height), deviceScaleFactor: scale, mobile: true };
  await devTools.send("Emulation.setDeviceMetricsOverride", metrics);
  // The wait comes after the change of size, so the page has also settled into its new layout.
  await phone.waitForTimeout(CALM_AFTER_MS);
  const format = file.endsWith("png") ? "png" : file.endsWith("webp") ? "webp" : "jpeg";
  // The scale is 1 here because the device's own factor already enlarges the picture; giving it
  // again would enlarge it twice.
  const clip = { x: 0, y: 0, ...screen, scale: 1 };
  const { data } = await devTools.send("Page.captureScreenshot", { format, quality: 74, clip });
  writeFileSync(`${FOLDER}/${file}`, data, "base64");
}

interface Picture {
  file: string;
  width: number;
  height: number;
}

const browser = await chromium.launch({ executablePath: findChromium() });

/**
 * Each call creates a separate browser context, so the computer and the phone share neither the
 * session nor what the browser stores. Fixed language, time zone, colours and reduced motion keep
 * the pictures alike from one machine to another.
 */
async function openTill(screen: BrowserContextOptions): Promise<Page> {
  const device = await browser.newContext({
    ...screen,
    reducedMotion: "reduce",
    colorScheme: "light",
    locale: "es-CO",
    timezoneId: "America/Bogota",
    serviceWorkers: "block",
  });
  await answerInvitations(device);
  // The script runs in each document that is loaded afterwards, so it must be added before the
  // first address is opened. It sets the font on every page that the roads visit.
  await device.addInitScript(() => {
    addEventListener("DOMContentLoaded", () => document.documentElement.style.setProperty("font-family", "Inter"));
  });
  const till = await device.newPage();
  await till.goto(`${site.url}/login`);
  await signIn(till, owner);
  return till;
}

/**
 * The picture has 1,920 by 1,200 pixels: 1,280 by 800 times 1.5.
 */
const counter = await openTill({ viewport: { width: 1280, height: 800 }, deviceScaleFactor: 1.5 });
// One name occurs twice, so its button is clicked twice.
for (const name of ["Aceite de girasol 900 ml", "Aguacate", "Aguacate", "Arepas de maíz x 5"]) {
  await counter.getByRole("button", { name: `Agregar ${name} al carrito` }).click();
}
await counter.waitForTimeout(CALM_AFTER_MS);
await counter.screenshot({ path: "docs/counter.jpg", quality: 80 });

const phone = await openTill({ viewport: { width: PHONE_WIDTH, height: 780 }, isMobile: true, hasTouch: true });
/**
 * The session belongs to this one page, so the phone has to stay open for all the pictures.
 */
const devTools = await phone.context().newCDPSession(phone);
// The order of the keys in ROADS is the order of the steps, and the first two roads rely on it.
for (const [name, show] of Object.entries(ROADS)) {
  const picture = SCREENSHOTS[name as Screenshot];
  const { file, width, height } = picture;
  await show(phone);
  await photograph(phone, devTools, picture);
  // Keeps the proportions: if a picture of 1,000 by 2,000 is made 500 wide, it becomes 1,000 high.
  // The small file is a second photo of the same screen with a lower scale, so the steps aren't
  // repeated.
  const smallHeight = Math.round((height * SMALL_WIDTH) / width);
  await photograph(phone, devTools, { file: smallFile(file), width: SMALL_WIDTH, height: smallHeight });
}
await browser.close();
await site.close();
