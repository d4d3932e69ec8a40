/*
 * Draws catalogs and menus, feeds them to the import on a kit page and compares the products that
 * come out with those that went in. The studio is a second page for drawing: it makes the photos,
 * prints the PDFs and photographs a menu. `read` uploads one file and returns the JSON that the
 * kit page shows, either products or an error. The files go through the same page one after
 * another.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import type { CatalogImportResult } from "../src/inventory/import/importResult";
import { test } from "./browserTest";
import { columnMenu, dottedMenu, photoCatalog } from "./catalogs/menuLayouts";
import { drawLongPdf, type InvoiceFile, openStudio, photographInvoice, printInvoice } from "./invoices/drawnInvoices";
import { openKit } from "./kitPage";

/** Reading a photo takes long while many tests run. */
const ONE_READING = { timeout: 90_000 };

async function read(page: Page, file: InvoiceFile): Promise<CatalogImportResult & { error?: string }> {
  await page.getByLabel("Catálogo o menú").setInputFiles(file);
  const result = page.getByLabel("Se leyó");
  // Text in the result means that the reading has ended. From the second file on, this relies on
  // the page emptying the result when a new file is chosen.
  await expect.poll(() => result.innerText(), ONE_READING).not.toBe("");
  return JSON.parse(await result.innerText());
}

/**
 * Replaces what the studio shows, so the photos are taken before the catalog that contains them is
 * drawn.
 */
async function takePhoto(studio: Page, colour: string): Promise<string> {
  await studio.setContent(`<body style="background: ${colour}">`);
  const photo = await studio.screenshot({ type: "jpeg", clip: { x: 0, y: 0, width: 120, height: 100 } });
  return `data:image/jpeg;base64,${photo.toString("base64")}`;
}

test("a catalog's cards and a photographed menu give each product its own name, price and photo", async ({
  browser,
  openDevice,
}) => {
  const page = await openKit(await openDevice(), "CatalogReading");
  const studio = await openStudio(browser);
  const clothes = [
    { name: "Camisa de lino", price: 80_000, description: "Tallas: S, M y L", photo: await takePhoto(studio, "red") },
    { name: "Falda larga", price: 65_000, description: "Algodón", photo: await takePhoto(studio, "blue") },
  ];
  // The sizes "S, M y L" have to become three variants, while a plain description such as
  // "Algodón" stays a description.
  const { products } = await read(page, await printInvoice(studio, photoCatalog("Ropa de verano", clothes)));
  expect(products).toMatchObject([
    { name: "Camisa de lino", price: 80_000, variants: [{ name: "S" }, { name: "M" }, { name: "L" }] },
    { name: "Falda larga", price: 65_000, description: "Algodón" },
  ]);
  const photos = products.flatMap(({ images }) => images);
  // The first 15 characters are just "data:image/webp". The photos went in as JPEG, so they were
  // converted on the way.
  expect(photos.map((photo) => photo.slice(0, 15))).toEqual(["data:image/webp", "data:image/webp"]);
  // Two different pictures; one photo given to both products would leave a size of 1.
  expect(new Set(photos).size).toBe(2);

  const dishes = [
    { name: "Limonada natural", price: 6_000, description: "En vaso grande" },
    { name: "Sopa de verduras", price: 12_500, description: "Con arroz blanco" },
  ];
  expect(await read(page, await printInvoice(studio, columnMenu("Nuestra carta", dishes)))).toMatchObject({
    products: dishes,
  });
  // The same dishes in another layout, photographed at a slight tilt, must give the same products
  // as the printed menu.
  const menu = await photographInvoice(studio, dottedMenu("Nuestra carta", dishes), { tilt: -2 });
  expect(await read(page, menu)).toMatchObject({ source: { type: "image" }, products: dishes });

  const tooLong = "El PDF tiene 161 paginas. El limite por importacion es 160.";
  // One page above the limit of 160, and the answer consists of the error alone.
  expect(await read(page, await drawLongPdf(161))).toEqual({ error: tooLong });
});
