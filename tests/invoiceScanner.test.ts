/*
 * Takes supplier invoices through the scanner on a phone, from choosing the file to the purchase,
 * its stock and its debt. The four invoices build on one another: the first creates the purchase
 * and teaches a name, the second uses that name, the third repeats the first and is refused, and
 * the fourth is read offline and creates a product. Reordering them would break the later
 * expectations. The cloud is read directly to check stock and debts.
 */
import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";
import { buildUblInvoice, type UblLineSample } from "../src/suppliers/testing/ublInvoices";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

/**
 * The supplier's name for a product that the store calls "Huevos AA x 30". Nothing in the text
 * links the two, so a person has to choose the product once.
 */
const EGGS = "HVS AA CUBETA X30";

test("an invoice becomes a purchase with stock and a debt, once, and teaches the scanner the supplier's names", async ({
  openTill,
}) => {
  const owner = await createOwner("invoice-scanner@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const now = new Date().toISOString();
  const supplier = { id: "sol", storeId: "la-esquina", name: "Distribuidora El Sol", status: "active" };
  await cloud.write("suppliers", "sol", { ...supplier, createdAt: now, updatedAt: now });
  const page = await openTill(owner, PHONE);
  await press(page, "Abrir menú");
  await press(page, "Proveedores");
  const scanner = await openScanner(page);

  // The first name has a spelling mistake and letters in place of zeros. It is corrected by hand
  // below and then matches the store's product exactly.
  const goods = [
    { description: "Arros 5OO g", quantity: 10, unitPrice: 2_150 },
    { description: EGGS, quantity: 2, unitPrice: 15_000 },
  ];
  // It is paid later, and doesn't say until when.
  const payment = { code: "2" };
  await read(scanner, buildUblInvoice({ number: "FE-1", lines: goods, charge: 5_000, cufe: "", payment }));
  await scanner.getByRole("textbox", { name: "Producto 1" }).fill("Arroz 500 g");
  await press(scanner, "Confirmar revision y preparar aplicacion");
  const rice = scanner.getByRole("article", { name: "Arroz 500 g" });
  await rice.getByText("Nombre exacto").waitFor();
  // Even an exact match has to be confirmed before the purchase can be applied.
  await rice.getByLabel(/^Confirmar asociacion/).check();
  const eggs = scanner.getByRole("article", { name: EGGS });
  await press(eggs, /^Selecciona producto/);
  await page.getByPlaceholder("Buscar por nombre o código").fill("huevos");
  await press(page, /^Huevos AA x 30 · stock 8/);
  await eggs.getByText("Seleccion manual").waitFor();
  await eggs.getByLabel(/^Confirmar asociacion/).check();
  await choose(page, "Proveedor", "Distribuidora El Sol");
  // The invoice gives no due date, so one is picked. Day 28 exists in every month, and the last
  // match is taken because a calendar may begin with the final days of the month before.
  await press(scanner, "Fecha de vencimiento");
  await page
    .getByRole("dialog", { name: "Fecha de vencimiento" })
    .getByRole("button", { name: /^\D+, 28 de/ })
    .last()
    .tap();
  await press(scanner, "Confirmar y aplicar movimiento");
  await scanner.getByText("Operacion confirmada").waitFor();
  const bought = (await cloud.list("inventory")).filter(({ name }) =>
    /^(Arroz 500 g|Huevos AA x 30)$/.test(String(name)),
  );
  // The eggs had 8 in stock and 2 were bought, which makes 10. The rice gained 10 and ends at 74.
  expect(bought.map(({ name, stock }) => [name, stock]).sort()).toEqual([
    ["Arroz 500 g", 74],
    ["Huevos AA x 30", 10],
  ]);
  // The list has to match in length too, so this also means that there is a single debt.
  expect(await cloud.list("supplier_payables")).toMatchObject([{ supplierId: "sol" }]);

  await press(scanner, "Escanear otra factura");
  // Once reviewed, the same description finds the eggs without a manual choice. This invoice isn't
  // applied, so it adds nothing to the debt shown below.
  await read(scanner, writeInvoice("FE-2", [{ description: EGGS, quantity: 1, unitPrice: 15_000 }]));
  await press(scanner, "Confirmar revision y preparar aplicacion");
  await scanner.getByRole("button", { name: /Huevos AA x 30/ }).waitFor();
  await scanner.getByText("Coincidencia aprendida").waitFor();

  // The page behind the scanner shows the purchase. From now on, the same invoice isn't read again, even from a file with
  // the unique code that the first one lacked.
  await press(scanner, "Cerrar");
  // 10 × 2.150 + 2 × 15.000 + the charge of 5.000 = 56.500.
  await page.getByText("$ 56.500 pendiente").waitFor();
  await openScanner(page);
  // Uses `choosePaper` and not `read`, because a repeated invoice doesn't get as far as the review
  // that `read` waits for.
  await choosePaper(scanner, writeInvoice("FE-1", goods));
  await scanner.getByText(/^Esta factura ya fue escaneada\./).waitFor();

  await page.context().setOffline(true);
  await scanner.getByText("Modo sin conexion: puedes capturar y revisar.").waitFor();
  await read(scanner, writeInvoice("FE-3", [{ description: "Velas x 6", quantity: 1, unitPrice: 2_600 }]));
  await scanner.getByText("Puedes revisar sin conexion.").waitFor();
  // Offline, the invoice can be read and reviewed, but the step that applies it stays closed until
  // the network returns.
  expect(await scanner.getByRole("button", { name: "Conectate para continuar" }).isDisabled()).toBe(true);
  await page.context().setOffline(false);
  await expect
    .poll(() => scanner.getByRole("button", { name: "Confirmar revision y preparar aplicacion" }).isEnabled(), ONE_STEP)
    .toBe(true);

  // New products are sold at their cost until somebody sets a price, to which the scanner's last screen leads.
  await press(scanner, "Confirmar revision y preparar aplicacion");
  const candles = scanner.getByRole("article", { name: "Velas x 6" });
  await press(candles, /^Selecciona producto/);
  await press(page, /^Crear producto nuevo/);
  await candles.getByLabel(/^Confirmar asociacion/).check();
  await choose(page, "Proveedor", "Distribuidora El Sol");
  await press(scanner, "Confirmar y aplicar movimiento");
  // The new product's name is capitalized, so "Velas x 6" becomes "Velas X 6".
  await scanner.getByRole("heading", { name: "Velas X 6" }).waitFor();
  await press(scanner, "Ponle precio de venta");
  const editor = page.getByRole("dialog", { name: "Editar Producto" });
  await expect.poll(() => editor.getByLabel("Nombre").first().inputValue(), ONE_STEP).toBe("Velas X 6");
});

/**
 * Taps, which needs a page with touch such as the phone's. A plain string matches part of a name,
 * and the first match is taken.
 */
const press = (place: Page | Locator, name: string | RegExp) => place.getByRole("button", { name }).first().tap();

async function openScanner(page: Page): Promise<Locator> {
  await page.locator("[data-quorvi-suppliers-root] [data-quorvi-menu-button]").first().tap();
  await page.getByText("Escaner inteligente de facturas").tap();
  return page.getByRole("dialog", { name: "Escáner Inteligente de Facturas" });
}

/**
 * Derives a code of 96 characters from the digits of the number, so different numbers give
 * different codes: "FE-1" becomes 95 times "f" and then "1".
 */
const writeInvoice = (number: string, lines: UblLineSample[]) =>
  buildUblInvoice({ number, lines, cufe: number.replace(/\D/g, "").padStart(96, "f") });

async function choosePaper(scanner: Locator, invoice: string): Promise<void> {
  const file = { name: "factura.xml", mimeType: "text/xml", buffer: Buffer.from(invoice) };
  await scanner.getByLabel("Seleccionar factura").setInputFiles(file);
  await press(scanner, "Leer y preparar revisión");
}

async function read(scanner: Locator, invoice: string): Promise<void> {
  await choosePaper(scanner, invoice);
  await scanner.getByText("Revisión obligatoria").waitFor();
}

async function choose(page: Page, field: string, choice: string): Promise<void> {
  // The button's name starts with the field and goes on with its current value, so just the start
  // is matched. The field becomes part of a pattern and must not contain special characters.
  await press(page, new RegExp(`^${field}: `));
  await page.getByRole("dialog", { name: field }).getByRole("button", { name: choice }).tap();
}
