/*
 * Changes many parts of a published catalog in one visit to the settings and checks on a buyer's
 * phone that a single save delivered them. The helpers `putAvocadoSecond`, `prepareForGoogle` and
 * `writePolicies` each expect the catalog section to be open and return to it, leaving their
 * changes unsaved in the form. The save in the main test then covers them together, so it has to
 * come after the last helper. The cloud is filled before the till opens, which gives it an enabled
 * catalog and a product with a photo on the web.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { createPublisher } from "./createPublisher";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { getCatalogPath } from "./storeAddress";

test("how a store arranges its catalog, what it promises and where it is followed reach buyers with one save", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("catalog-settings@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", { catalogEnabled: true });
  const lamp = { id: "lampara", storeId: "la-esquina", name: 'Lámpara "Luna", 30 cm', price: 85_000, stock: 2 };
  await cloud.write("inventory", "lampara", { ...lamp, images: ["https://fotos.example/lampara.jpg"] });
  const till = await openTill(owner);
  // Publishing comes before the changes, so what the buyer sees later can only have arrived with
  // the save.
  await publishCatalog(till);

  await till.getByRole("button", { name: "Administración" }).click();
  await till.getByRole("button", { name: "Configuración de tienda" }).click();
  await till.getByRole("navigation", { name: "Secciones" }).getByRole("button", { name: "Catálogo" }).click();
  await till.getByRole("radio", { name: "Lista" }).check();
  await till.getByLabel("Slogan del catálogo").fill("Todo para tu casa");
  await putAvocadoSecond(till);
  await till.getByRole("button", { name: "Agregar red" }).click();
  await till.getByRole("button", { name: "Red social 1: Seleccionar" }).click();
  await till.getByRole("menuitemradio", { name: "Instagram" }).click();
  await till.getByLabel("Link de la red 1").fill("instagram.com/laesquina");
  await prepareForGoogle(till);
  await writePolicies(till);
  await till.getByRole("button", { name: "Guardar cambios" }).click();
  // The message names both the store and the catalog, so the buyer's page is opened only after the
  // update was reported.
  await till.getByText("Tienda actualizada. Catálogo público actualizado.").waitFor();

  const buyer = await (await openDevice(PHONE)).newPage();
  await buyer.goto(getCatalogPath(owner));
  await buyer.getByText("Todo para tu casa").first().waitFor();
  // "Agua" also matches the start of "Aguacate", so the pattern finds three products, and their
  // order shows whether the avocado stands second.
  const products = buyer.getByRole("link", { name: /Aceite de girasol|Agua/ });
  // `allTextContents` doesn't wait for anything and returns an empty list on a page still loading,
  // hence the poll.
  await expect
    .poll(() => products.allTextContents())
    .toEqual(["Aceite", "Aguacate", "Agua 600"].map((name) => expect.stringContaining(name)));
  const readToken = () => buyer.locator("meta[name=google-site-verification]").getAttribute("content");
  await expect.poll(readToken, ONE_STEP).toBe("Abc_123-xyz");
  const instagram = buyer.getByRole("link", { name: "Instagram" }).first();
  expect(await instagram.getAttribute("href")).toBe("https://instagram.com/laesquina");
  await buyer.getByRole("link", { name: "Políticas de garantía y devolución" }).click();
  await buyer.getByRole("heading", { name: "Cambios y garantía" }).waitFor();
  // The address was typed as plain text. Buyers get a link, named without the protocol.
  await buyer.getByRole("link", { name: "garantia.co" }).waitFor();
});

/** Moves the product to the first place with the mouse, and from there to the second with the keyboard. */
async function putAvocadoSecond(till: Page): Promise<void> {
  await till.getByRole("button", { name: "Cambiar orden de productos" }).click();
  const view = till.getByRole("dialog", { name: "Configuracion vista de categorias" });
  // The exact name keeps a longer product name that starts the same from matching too.
  const grip = (name: string) => view.getByRole("button", { name: `Mover ${name}`, exact: true });
  // Looks up the row by its product and not by its position, so it follows the avocado as it
  // moves.
  const place = view.getByRole("listitem").filter({ hasText: "Aguacate" }).getByText(/^#/);
  await grip("Aguacate").dragTo(grip("Aceite de girasol 900 ml"));
  // Waits until the drag has taken effect. A key pressed sooner could move the product from its
  // old place, and "#2" would prove nothing.
  await expect.poll(() => place.textContent()).toBe("#1");
  await grip("Aguacate").press("ArrowDown");
  await expect.poll(() => place.textContent()).toBe("#2");
  // Closing keeps the new order in the form; the store gets it with the later save.
  await view.getByRole("button", { name: "Cerrar" }).click();
}

/** Pastes the tag as Google provides it, and checks which products Google would read. */
async function prepareForGoogle(till: Page): Promise<void> {
  await till.getByRole("button", { name: "Google Merchant Center" }).click();
  const tag = till.getByLabel("Etiqueta HTML de verificación");
  await tag.fill("<meta name='google-site-verification' content='Abc_123-xyz' />");
  // The field extracts the token from the pasted tag when it loses the focus.
  await tag.blur();
  expect(await tag.inputValue()).toBe("Abc_123-xyz");
  // Requires at least one product that is ready, such as "1/12"; "0/12" doesn't match. The total
  // is left open.
  await till.getByText(/^Listos para feed: [1-9]\d*\/\d+\. Omitidos: \d+\./).waitFor();
  // Set up before the click, so that a quick download isn't missed.
  const download = till.waitForEvent("download");
  await till.getByRole("button", { name: "Descargar CSV de prueba" }).click();
  const file = await download;
  expect(file.suggestedFilename()).toBe("catalogo-google-la-esquina.csv");
  // With the `m` flag the pattern may match at the start of any line, so the lamp can stand
  // anywhere among the products. Quotes in its name are doubled, and the price gets two decimals
  // and the currency.
  expect(await readFile(await file.path(), "utf8")).toMatch(
    /^lampara,"Lámpara ""Luna"", 30 cm",.*,in stock,85000\.00 COP,new,/m,
  );
}

async function writePolicies(till: Page): Promise<void> {
  await till.getByRole("switch", { name: "Agregar página de políticas" }).check();
  await till.getByRole("button", { name: "Configurar página" }).click();
  const policies = till.getByRole("dialog", { name: "Configurar políticas" });
  // Empties the title before typing, because `pressSequentially` adds to what a field holds.
  await policies.getByLabel("Título").clear();
  await policies.getByLabel("Título").pressSequentially("Cambios y garantía");
  const content = policies.getByRole("textbox", { name: "Contenido de la página" });
  await content.pressSequentially("Cinco días: https://garantia.co con la factura.");
  // The address turns into a link in the middle of the sentence. The text must still read as
  // typed, with no character lost or moved by a jumping cursor.
  expect(await content.textContent()).toBe("Cinco días: https://garantia.co con la factura.");
  // Closes the dialog only; the page of policies reaches buyers when the settings are saved.
  await policies.getByRole("button", { name: "Listo" }).click();
}
