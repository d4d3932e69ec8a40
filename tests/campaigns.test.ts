/*
 * Creates a campaign with a fixed price, sells under it, pauses it and sells again, then compares
 * the two totals in the cloud. The helpers below work on the same page and rely on their order: a
 * cart has to be charged before the next one is filled, or the totals would run together.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import type { SaleRecord } from "../src/sales/records/saleRecords";
import { ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a campaign lowers a product's price at the counter until it is paused", async ({ openTill }) => {
  const owner = await createOwner("campaigns@quorvi.test");
  const page = await openTill(owner);
  const editor = await openCampaigns(page);
  await editor.getByRole("button", { name: "Crear campaña" }).last().click();
  await page.getByLabel("Nombre").fill("Semana del arroz");

  // The draft is kept when the editor is closed.
  await page.getByRole("button", { name: "Cancelar" }).click();
  await editor.getByRole("button", { name: "Crear campaña" }).last().click();
  await expect.poll(() => page.getByLabel("Nombre").inputValue()).toBe("Semana del arroz");

  await page.getByRole("radio", { name: "Precio" }).click();
  await page.getByRole("button", { name: "Seleccionar productos" }).click();
  const picker = page.getByRole("dialog", { name: "Productos de la campaña" });
  await picker.getByLabel("Buscar productos").fill("arroz");
  await picker.getByRole("button", { name: "Arroz 500 g" }).click();
  await picker.getByRole("button", { name: "Listo" }).click();
  // The dot groups thousands, so this is a price of two thousand.
  await page.getByLabel("Nuevo precio de Arroz 500 g").fill("2.000");
  await page.getByRole("button", { name: "Guardar", exact: true }).click();
  await page.getByRole("button", { name: "Ahora no" }).click();
  await editor.getByText("1 precios puntuales | 1 productos | Sin fecha límite").waitFor();
  await editor.getByRole("button", { name: "Cerrar" }).click();

  await addRice(page);
  await page.getByRole("button", { name: "Sí, aplicar" }).click();
  // The question about the campaign appears only once for each cart.
  await addRice(page);
  // Two packets at the campaign's 2,000 make 4,000. The second one was added without answering
  // anything, so a repeated question would be left standing in the way of the sale.
  await expectTotal(page, "$\u00a04.000");
  await charge(page);

  await openCampaigns(page);
  // The editor's locator is looked up anew with each use, so it also works for the dialog that was
  // just opened again.
  await editor.getByRole("button", { name: "Pausar campaña" }).click();
  await page.getByRole("button", { name: "Ahora no" }).click();
  await editor.getByText("Pausada").waitFor();
  await editor.getByRole("button", { name: "Cerrar" }).click();
  await addRice(page);
  // With the campaign paused, one packet costs its usual 2,600 and no question has to be answered.
  await expectTotal(page, "$\u00a02.600");
  await charge(page);

  const cloud = await openOwnerCloud(owner);
  const listTotals = async () => ((await cloud.list("sales")) as unknown as SaleRecord[]).map(({ total }) => total);
  // Sales may reach the cloud after the counter is already empty, hence the poll. Sorting without
  // a comparison function orders numbers as text, which is enough here because both totals have
  // four digits.
  await expect.poll(async () => (await listTotals()).sort(), ONE_STEP).toEqual([2_600, 4_000]);
});

async function openCampaigns(page: Page) {
  await page.getByRole("button", { name: "Mas acciones de venta" }).click();
  await page.getByRole("menuitem", { name: "Campañas y descuentos" }).click();
  return page.getByRole("dialog", { name: "Campañas y descuentos" });
}

const addRice = (page: Page) => page.getByRole("button", { name: "Agregar Arroz 500 g al carrito" }).click();

/**
 * Compares the whole text, including the no-break space between the sign and the amount. An
 * ordinary space there would not match.
 */
const expectTotal = (page: Page, total: string) =>
  expect.poll(() => page.getByRole("status", { name: "Total" }).textContent()).toBe(total);

/**
 * Waits until the total is back at zero, so that the next product goes into an empty cart.
 */
async function charge(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Procesar" }).click();
  await expectTotal(page, "$\u00a00");
}
