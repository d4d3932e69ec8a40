// Draws the application's screens for the public home page: run `npx tsx scripts/drawScreens.tsx`
// on a machine with the font Inter.
import { writeFileSync } from "node:fs";
import { chromium } from "playwright-core";
import type { ComponentType } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import { SMALL_WIDTH, smallFile } from "../src/marketing/landing/screenshots";
import { findChromium } from "./chromium";
import { CatalogImportScreen, CatalogScreen } from "./screens/catalogScreens";
import { SCREEN_STYLE } from "./screens/parts";
import { FinanceScreen, InventoryScreen, MenuScreen, OrdersScreen, SaleScreen } from "./screens/staffScreens";

/**
 * Layout width in CSS pixels that the screens are built for. The zoom is reckoned from it, so a
 * picture 1080 wide is drawn at 1080 / 360 = 3 times the size.
 */
const PHONE_WIDTH = 360;

/**
 * Sizes are in pixels of the finished picture. The ending of the file name decides between JPEG
 * and PNG below.
 */
const PICTURES: { file: string; width: number; height: number; Screen: ComponentType }[] = [
  { file: "finanzas-real.jpg", width: 1080, height: 2264, Screen: FinanceScreen },
  { file: "pos-real.jpg", width: 1080, height: 2340, Screen: SaleScreen },
  { file: "inventario-real.jpg", width: 1080, height: 2265, Screen: InventoryScreen },
  { file: "menu-real.jpg", width: 1079, height: 2267, Screen: MenuScreen },
  { file: "pedidos-real.jpg", width: 1080, height: 2271, Screen: OrdersScreen },
  { file: "catalogo-real.jpg", width: 1080, height: 2243, Screen: CatalogScreen },
  { file: "importar-catalogo-real.png", width: 591, height: 1220, Screen: CatalogImportScreen },
];

const FOLDER = "public/landing-real-owner";

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();
const devTools = await page.context().newCDPSession(page);

async function draw(Screen: ComponentType, width: number, height: number): Promise<void> {
  await page.setViewportSize({ width, height });
  // For 1080 × 2264 the scale is 3 and the screen gets 2264 / 3 ≈ 754.7px, which the zoom brings
  // back to 2264. The rule stands after SCREEN_STYLE so that it wins over the 100vh there.
  const scale = width / PHONE_WIDTH;
  const style = `${SCREEN_STYLE} html { zoom: ${scale} } .screen { height: ${height / scale}px }`;
  await page.setContent(`<style>${style}</style>${renderToStaticMarkup(<Screen />)}`);
}

for (const { file, width, height, Screen } of PICTURES) {
  const path = `${FOLDER}/${file}`;
  await draw(Screen, width, height);
  // Quality goes with JPEG only, since Playwright refuses it for PNG.
  await page.screenshot(file.endsWith(".jpg") ? { path, type: "jpeg", quality: 78 } : { path });

  // Drawn anew at the small width instead of shrinking the large picture; the height keeps the
  // proportions.
  await draw(Screen, SMALL_WIDTH, Math.round((height * SMALL_WIDTH) / width));
  // Asked of the browser directly to get WebP. The answer is base64 text, which writeFileSync
  // decodes.
  const { data } = await devTools.send("Page.captureScreenshot", { format: "webp", quality: 80 });
  writeFileSync(`${FOLDER}/${smallFile(file)}`, data, "base64");
}
await browser.close();
