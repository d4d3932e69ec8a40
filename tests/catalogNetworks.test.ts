/*
 * Changes a catalog's look, social network and Google verification after it was published, and
 * checks that one save takes them to buyers. The cloud is prepared first with an enabled catalog
 * and one extra product, so the till opens with both. Along the way the product file for Google is
 * downloaded and read from disk, before the settings are saved. The last part opens the public
 * address on a phone and reads the slogan, the meta tag and the link.
 */
import { readFile } from "node:fs/promises";
import { expect } from "vitest";
import { accountUid } from "../backend/auth/samplePeople";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { createOwner } from "./signIn";

test("a store's style, its networks and Google's tag reach buyers with a save, and its products Google as a file", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createOwner("catalog-networks@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", { catalogEnabled: true });
  // The quotes and the comma in the name force the file to escape it. The `storeId` ties the
  // product to the store written above.
  const lamp = { id: "lampara", storeId: "la-esquina", name: 'Lámpara "Luna", 30 cm', price: 85_000, stock: 2 };
  // Networks load no photo from this machine, where all others are.
  await cloud.write("inventory", "lampara", { ...lamp, images: ["https://fotos.example/lampara.jpg"] });
  const till = await openTill(owner);
  await publishCatalog(till);
  await till.getByRole("button", { name: "Administración" }).click();
  await till.getByRole("button", { name: "Configuración de tienda" }).click();
  await till.getByRole("navigation", { name: "Secciones" }).getByRole("button", { name: "Catálogo" }).click();

  await till.getByRole("radio", { name: "Lista" }).check();
  await till.getByLabel("Slogan del catálogo").fill("Todo para tu casa");
  await till.getByRole("button", { name: "Agregar red" }).click();
  await till.getByRole("button", { name: "Red social 1: Seleccionar" }).click();
  await till.getByRole("menuitemradio", { name: "Instagram" }).click();
  await till.getByLabel("Link de la red 1").fill("instagram.com/laesquina");

  await till.getByRole("button", { name: "Google Merchant Center" }).click();
  const tag = till.getByLabel("Etiqueta HTML de verificación");
  // Pastes the whole tag. Leaving the field reduces it to the value of `content`, so the blur has
  // to come before the value is read.
  await tag.fill("<meta name='google-site-verification' content='Abc_123-xyz' />");
  await tag.blur();
  expect(await tag.inputValue()).toBe("Abc_123-xyz");
  await till.getByText(/^Listos para feed: 1\/\d+\. Omitidos: \d+\./).waitFor();
  // Waiting starts before the click, because a download that began earlier would be missed.
  const download = till.waitForEvent("download");
  await till.getByRole("button", { name: "Descargar CSV de prueba" }).click();
  const file = await download;
  expect(file.suggestedFilename()).toBe("catalogo-google-la-esquina.csv");
  // Drops the header line. Comparing the remaining lines as a whole also proves that there is
  // exactly one product and no line after it.
  const [, ...products] = (await readFile(await file.path(), "utf8")).split("\n");
  expect(products).toEqual([
    expect.stringMatching(/^lampara,"Lámpara ""Luna"", 30 cm",.*,in stock,85000\.00 COP,new,/),
  ]);
  // Nothing is published by hand after this, so the save itself has to update the catalog.
  await till.getByRole("button", { name: "Guardar cambios" }).click();
  await till.getByText("La configuración está guardada.").waitFor(ONE_STEP);

  const buyer = await (await openDevice(PHONE)).newPage();
  // The address names the store, then the account and the store again, joined by an underscore.
  await buyer.goto(`/catalogo/la-esquina-${accountUid(owner.email)}_la-esquina`);
  await buyer.getByText("Todo para tu casa").first().waitFor();
  const readToken = () => buyer.locator("meta[name=google-site-verification]").getAttribute("content");
  await expect.poll(readToken, ONE_STEP).toBe("Abc_123-xyz");
  expect(await buyer.getByRole("link", { name: "Instagram" }).first().getAttribute("href")).toBe(
    "https://instagram.com/laesquina",
  );
});
