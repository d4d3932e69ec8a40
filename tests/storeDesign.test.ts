/*
 * Takes a store design from a draft to the page that buyers see. The cover's title serves as the
 * marker: it is changed in the designer, recovered after a reload, saved with the settings and
 * finally published. In between, the catalog is published with a new product, and buyers must
 * still get the old cover. Drafts, saved settings and the published shop are thus three separate
 * stages, and the order of the steps keeps them apart.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { designSampleStore } from "../src/store-design/testing/designStore";
import { test } from "./browserTest";
import { createPublisher } from "./createPublisher";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { getCatalogPath } from "./storeAddress";

const COMPUTER = { viewport: { width: 1440, height: 900 } };

test("a design is there again the next day, and buyers see it once it is published, whatever else is published before", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("store-design@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // The design is in the cloud before the till opens, so the first publishing already includes it.
  await cloud.write("stores", "la-esquina", { catalogEnabled: true, premiumStoreConfig: designSampleStore() });
  const till = await openTill(owner, COMPUTER);
  await publishCatalog(till);
  /** Reads the cover on a new device. Others show what they have stored until the new files are loaded. */
  const readCover = async () => {
    const buyer = await (await openDevice(COMPUTER)).newPage();
    // The shop has the same address as the catalog, except for the first part of the path.
    await buyer.goto(getCatalogPath(owner).replace("/catalogo/", "/tienda/"));
    return buyer.getByRole("heading", { level: 1 }).first().textContent();
  };
  const cover = await readCover();
  expect(cover).toBe("El mercado de la semana, a la vuelta de su casa");

  await openDesigner(till);
  const title = till.getByLabel("Titulo hero");
  // Only describes where to look. It is looked up anew at each use, first to find the offer and
  // later to find none.
  const offer = till.getByText("hay un diseño que no llegó a guardarse");
  await title.fill("Domingo de mercado");
  // Saving in the designer does not yet store the design with the shop. That takes the button of
  // the settings, which is pressed only after the recovery.
  await till.getByRole("button", { name: "Guardar", exact: true }).click();
  await till.getByText("Tu diseño aún no está guardado").waitFor();

  // The browser is closed before the settings were saved.
  await till.reload();
  await openDesigner(till);
  await offer.waitFor();
  await till.getByRole("button", { name: "Seguir con ese diseño" }).click();
  await till.getByText("Punto restaurado al borrador local.").waitFor();
  await till.getByRole("button", { name: "Guardar", exact: true }).click();
  await till.getByRole("button", { name: "Guardar cambios" }).click();
  await till.getByText("Tienda actualizada").waitFor();

  // The new product gives the catalog something to publish that has nothing to do with the design.
  const lamp = { id: "lampara", storeId: "la-esquina", name: "Lámpara", price: 85_000, stock: 2 };
  await cloud.write("inventory", "lampara", lamp);
  await till.reload();
  await publishCatalog(till);
  await till.getByText(/^Catalogo actualizado: \d+ productos/).waitFor();
  // The new title is saved by now but not published, so buyers must still get the former cover.
  expect(await readCover()).toBe(cover);

  await openDesigner(till);
  expect(await title.inputValue()).toBe("Domingo de mercado");
  await till.getByRole("button", { name: "Publicar", exact: true }).click();
  await till.getByRole("dialog", { name: "Confirmar publicacion premium" }).waitFor();
  // The design was saved with the settings this time, so there is no lost draft to offer.
  expect(await offer.count()).toBe(0);
  await till.getByRole("button", { name: "Confirmar publicacion" }).click();
  await till.getByText("Publica el catálogo.").waitFor();
  // Confirming is not enough: the settings have to be saved and the catalog brought up to date
  // before buyers see the design.
  await till.getByRole("button", { name: "Guardar cambios" }).click();
  await till.getByRole("button", { name: "Ir al catálogo" }).click();
  await till.getByRole("button", { name: "Pendiente actualizar" }).click();
  // The cover is read just once and not polled, so the update has to be finished first.
  await till.getByText("Al día", { exact: true }).waitFor();
  expect(await readCover()).toBe("Domingo de mercado");
});

async function openDesigner(till: Page): Promise<void> {
  await till.getByRole("button", { name: "Administración" }).click();
  await till.getByRole("button", { name: "Configuración de tienda" }).click();
  await till.getByRole("navigation", { name: "Secciones" }).getByRole("button", { name: "Catálogo" }).click();
  await till.getByRole("button", { name: "Tienda Online Premium" }).click();
  await till.getByRole("button", { name: "Diseñar tienda web premium" }).click();
  await till.getByRole("dialog", { name: "Disenador web premium en pantalla completa" }).waitFor();
  // The dialog can be there before its controls are, so callers get it only when the button for
  // saving has appeared.
  await till.getByRole("button", { name: "Guardar", exact: true }).waitFor();
}
