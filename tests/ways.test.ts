/*
 * Checks where people land in the till: first by the permissions of their profile, then by
 * keyboard focus. The first test prepares the store, its profiles and a sale in the cloud, then
 * lets two profiles use the same till one after the other, each entering through the same helper.
 * The second test moves between pages with the Enter key and reads which element has the focus.
 * Absent things are counted only after something that appears with them has been awaited, because
 * count() doesn't wait.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { addToCart } from "./counterPage";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("at one till each person is led to their own pages, reads who opens the others, and takes nobody else there", async ({
  openTill,
}) => {
  const owner = await createOwner("ways@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.connectCarriers();
  // Store credit is switched on, so that the refusal of Fiados further down comes from the profile
  // and not from the store.
  await cloud.write("stores", "la-esquina", { fiadosEnabled: true, cashierMode: false, requireProfileSelection: true });
  await cloud.write("customers", "cliente-1", { email: "marta@correo.co" });
  const cashier = (await cloud.list("profiles")).find(({ name }) => name === "Caja 1");
  await cloud.write("profiles", "cashier", { permissions: [] });
  // Copies the cashier as listed before the permissions were emptied, so both profiles differ only
  // in id, name and permissions. The helper that enters can thus type the same code for both.
  await cloud.write("profiles", "books", { ...cashier, id: "books", name: "Contadora", permissions: ["finances"] });
  await cloud.write("sales", "cake", {
    id: "cake",
    storeId: "la-esquina",
    customerId: "cliente-1",
    customerName: "Marta Rincón",
    date: new Date().toISOString(),
    paymentMethod: "Efectivo",
    total: 9_000,
    items: [{ name: "Torta de zanahoria", price: 9_000, quantity: 1 }],
  });
  const till = await openTill(owner);

  await enter(till, "Caja 1");
  await addToCart(till, "Café de origen 500 g", 3);
  await till.getByLabel("Cliente", { exact: true }).fill("Marta");
  await till.getByRole("option", { name: /Marta/ }).click();
  await quoteParcel(till);
  await till.getByRole("button", { name: "Procesar" }).click();
  // Someone without permissions can still sell with a parcel, but is told where the guide waits
  // instead of getting the dialog that makes it.
  await till.getByText("Su guía queda pendiente en Pedidos").waitFor();
  expect(await till.getByRole("dialog", { name: "Generar guia 99Envios" }).count()).toBe(0);

  // Opens the address to which the reminder about store credit leads, while nobody has chosen a profile.
  await till.goto("/?open=fiados&storeId=la-esquina");
  await enter(till, "Caja 1");
  await till.getByText("Este perfil no puede abrir Fiados. Pídeselo a un administrador.").waitFor();

  await till.reload();
  await enter(till, "Contadora");
  // The second person must start at the counter: neither the page refused to the first nor the
  // message about it may carry over.
  await till.locator('[data-quorvi-active-tab="pos"]').waitFor();
  expect(await till.getByText("no puede abrir Fiados").count()).toBe(0);
  await till.getByRole("button", { name: "Finanzas", exact: true }).click();
  await openBuyer(till);
  await till.getByRole("region", { name: "Información del cliente" }).getByRole("article").first().waitFor();
  // The customer's purchases are shown, but finances alone gives no way from there to the order.
  expect(await till.getByRole("button", { name: "Ver pedido" }).count()).toBe(0);
});

/**
 * Needs the question about the profile to be on screen, or to appear soon. The name matches as a
 * part, so it must fit a single button. Nothing is pressed after the code: filling it in has to be
 * enough.
 */
async function enter(till: Page, name: string): Promise<void> {
  await till.getByText("¿Qué perfil vas a usar?").waitFor();
  await till.getByRole("button", { name }).click();
  await till.getByLabel("Clave del perfil").fill("1234");
}

async function quoteParcel(till: Page): Promise<void> {
  await till.getByRole("button", { name: "Cotiza Envio" }).click();
  await till.getByRole("button", { name: "Aceptar" }).click();
  const quote = till.getByRole("dialog", { name: "Cotiza Envio 99Envios" });
  await quote.getByRole("checkbox", { name: "Envio contra entrega" }).check();
  await quote.getByRole("button", { name: "Cotizar" }).click();
  await quote.getByRole("button", { name: /^Seleccionar Coordinadora/ }).click();
  await quote.getByRole("button", { name: "Agregar" }).click();
  // Returns only once the carrier shows at the till, so that the caller can't process the sale
  // before the parcel belongs to it.
  await till.getByTitle("Transportadora: Coordinadora").waitFor();
}

async function openBuyer(till: Page): Promise<void> {
  await till.getByRole("button", { name: /^Ventas del mes/ }).click();
  const history = till.getByRole("dialog", { name: "Historial de Ventas" });
  // Looks for the row's button that is still closed; the details can be reached once it has
  // opened.
  await history.getByRole("row").filter({ hasText: "Marta Rincón" }).getByRole("button", { expanded: false }).click();
  await history.getByRole("button", { name: "Ver detalles" }).click();
  await till.getByRole("dialog", { name: "Detalle de venta" }).getByRole("button", { name: "Marta Rincón" }).click();
}

test("by keyboard, another page goes on from its title, and what lay below the settings from where it was left", async ({
  openTill,
}) => {
  const page = await openTill(await createOwner("focus@quorvi.test"));
  const main = page.getByRole("main");
  // press() focuses the button and sends the key to it, so the pointer plays no part in these
  // steps.
  const press = async (name: string) => main.getByRole("button", { name, exact: true }).press("Enter");
  const readFocused = () => page.evaluate(() => document.activeElement?.textContent);
  await page
    .getByRole("complementary")
    .getByRole("button", { name: /^Pedidos/ })
    .click();
  await press("Clientes");
  await expect.poll(readFocused).toBe("Clientes");
  await page.getByRole("complementary").getByRole("button", { name: "Administración" }).click();
  await press("Configuración de tienda");
  await expect.poll(() => page.evaluate(() => document.activeElement?.tagName)).toBe("H1");
  await press("Volver a administración");
  await expect.poll(readFocused).toBe("Configuración de tienda");
  // A heading may bear the same words, so the tag shows that the focus is back on the button that
  // led away.
  expect(await page.evaluate(() => document.activeElement?.tagName)).toBe("BUTTON");
});
