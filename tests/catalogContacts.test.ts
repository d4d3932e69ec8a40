/*
 * Carries a store's contacts, payment terms and wholesale discount from the settings form to a
 * buyer's phone and compares both ends. The owner's half fills in the form, provokes a refused
 * save, corrects it and publishes; the buyer's half opens a second device at the address built
 * from the same owner. The buyer's pages are opened after `publishCatalog` has finished, since
 * they show what was published. `readFirstPrice` reads both the normal and the wholesale page, so
 * the discount is checked as a ratio and not as a fixed amount.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { createPublisher } from "./createPublisher";
import { publishCatalog } from "./publishCatalog";
import { getCatalogPath } from "./storeAddress";

test("whom buyers write to, and what they pay wholesale, goes from the settings to the published catalog", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("catalog-contacts@quorvi.test");
  const till = await openTill(owner);
  await till.getByRole("button", { name: "Administración" }).click();
  await till.getByRole("button", { name: "Configuración de tienda" }).click();
  await till.getByRole("button", { name: "Catálogo", exact: true }).click();
  await till.getByRole("switch", { name: "Crear catálogo público" }).check();

  // Seven digits without a country code, which makes the first save fail. The same field gets a
  // full number after the error.
  await till.getByLabel("Número").fill("300 12 34");
  await till.getByRole("button", { name: "Agregar", exact: true }).click();
  // The contacts repeat the same labels, so `last()` reaches the one just added and `first()` the
  // original.
  await till.getByLabel("Nombre").last().fill("Taller de bicicletas");
  await till.getByLabel("Número").last().fill("+57 310 555 0102");
  await till.getByLabel("Mensaje de WhatsApp").last().fill("Hola, necesito un arreglo");
  await till.getByRole("switch", { name: "Recibimos pagos contra entrega" }).check();
  await till.getByRole("switch", { name: "Habilitar catalogo mayorista" }).check();
  await till.getByRole("radio", { name: "Descuento global" }).click();
  await till.getByLabel("Porcentaje fijo de descuento").fill("20");
  await till.getByRole("checkbox", { name: /^Publicar ahora todos los productos/ }).check();

  // Opening another section keeps what is open here.
  const feed = till.getByRole("button", { name: /^Meta/, expanded: true });
  // `feed` matches this button only while it is expanded. Its disappearance shows that the other
  // section took over, and its return after the refused save shows that this section came back
  // still open.
  await till.getByRole("button", { name: /^Meta/ }).click();
  await till.getByRole("button", { name: "Carrito", exact: true }).click();
  await feed.waitFor({ state: "hidden" });

  // The error is reported even when the person saves from another section, and its field is shown.
  await till.getByRole("button", { name: "Guardar cambios" }).click();
  await till.getByText("Revisa los números de WhatsApp e incluye el código del país.").waitFor();
  await feed.waitFor();
  await till.getByLabel("Número").first().fill("300 123 4567");
  await till.getByRole("button", { name: "Guardar cambios" }).click();
  await till.getByText("La configuración está guardada.").waitFor(ONE_STEP);
  // The number in the form in which the store keeps it.
  await expect.poll(() => till.getByLabel("Número").first().inputValue()).toBe("573001234567");
  await till.getByRole("button", { name: "Volver a administración" }).click();
  await publishCatalog(till);

  const buyer = await (await openDevice(PHONE)).newPage();
  await buyer.goto(getCatalogPath(owner));
  await buyer.getByText("Aceptamos pagos contra entrega").waitFor();
  await buyer.getByRole("link", { name: "Contactar por WhatsApp" }).first().tap();
  const chat = buyer.getByRole("link", { name: "Escribir por WhatsApp a Taller de bicicletas" });
  const address = new URL((await chat.getAttribute("href")) ?? "");
  // The path carries the number without plus sign and spaces, and `searchParams` decodes the
  // message, so it compares as it was typed.
  expect([address.pathname, address.searchParams.get("text")]).toEqual(["/573105550102", "Hola, necesito un arreglo"]);
  const price = await readFirstPrice(buyer);
  await buyer.goto(`${getCatalogPath(owner)}/mayorista`);
  // A discount of 20 leaves 80 percent: 10000 must become 8000. Both pages have to list the same
  // product first.
  await expect.poll(() => readFirstPrice(buyer), ONE_STEP).toBe(price * 0.8);
});

async function readFirstPrice(page: Page): Promise<number> {
  // Dropping everything but digits turns "$ 12.500" into 12500, which holds for whole amounts
  // only.
  return Number((await page.getByText(/^\$/).first().innerText()).replace(/\D/g, ""));
}
