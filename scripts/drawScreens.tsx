// Draws the application's screens for the public home page: run `npx tsx scripts/drawScreens.tsx`
// on a machine with the font Inter.
import { chromium } from "playwright-core";
import type { ComponentType } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import { findChromium } from "./chromium";
import { SCREEN_STYLE } from "./screens/parts";
import {
  CatalogImportScreen,
  CatalogScreen,
  FinanceScreen,
  InventoryScreen,
  MenuScreen,
  OrdersScreen,
  SaleScreen,
} from "./screens/screens";

const PHONE_WIDTH = 360;

const PICTURES: { file: string; width: number; height: number; Screen: ComponentType }[] = [
  { file: "finanzas-real.jpg", width: 1080, height: 2264, Screen: FinanceScreen },
  { file: "pos-real.jpg", width: 1080, height: 2340, Screen: SaleScreen },
  { file: "inventario-real.jpg", width: 1080, height: 2265, Screen: InventoryScreen },
  { file: "menu-real.jpg", width: 1079, height: 2267, Screen: MenuScreen },
  { file: "pedidos-real.jpg", width: 1080, height: 2271, Screen: OrdersScreen },
  { file: "catalogo-real.jpg", width: 1080, height: 2243, Screen: CatalogScreen },
  { file: "importar-catalogo-real.png", width: 591, height: 1220, Screen: CatalogImportScreen },
];

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();
for (const { file, width, height, Screen } of PICTURES) {
  await page.setViewportSize({ width, height });
  const scale = width / PHONE_WIDTH;
  const style = `${SCREEN_STYLE} html { zoom: ${scale} } .screen { height: ${height / scale}px }`;
  await page.setContent(`<style>${style}</style>${renderToStaticMarkup(<Screen />)}`);
  const path = `public/landing-real-owner/${file}`;
  await page.screenshot(file.endsWith(".jpg") ? { path, type: "jpeg", quality: 78 } : { path });
}
await browser.close();
