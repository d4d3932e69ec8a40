/*
 * Checks what an owner sets up for shipping: the warehouse that parcels leave from, a carrier's
 * account and the measures of the products. Each test first writes the store's state to the cloud,
 * then works through the settings pages, which openSettings reaches from the main navigation. The
 * warehouse test cuts the network between loading and saving. The others follow one shipment from
 * label to cancellation, and a count of products that must fall by one.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { sampleApiKey } from "../backend/shipping/played/sampleAccounts";
import { test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a warehouse's address is written without a network, its city looked up, and it is saved once there is one", async ({
  openTill,
}) => {
  const owner = await createOwner("warehouse@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // Empties the origin, so that what is found after the reload can only come from this test.
  await cloud.write("stores", "la-esquina", {
    envios99Enabled: false,
    shippingOriginAddress: "",
    shippingOriginCity: "",
    shippingOriginDepartment: "",
    shippingOriginCode: "",
    shippingOriginLabel: "",
  });
  // The page needs its service worker here, because the list of cities must be kept on the device
  // to be searched without a network.
  const page = await openTill(owner, { serviceWorkers: "allow" });
  // The device loads its files one after another, and this one is the last.
  const isListKept = async () => (await caches.match("/data/municipios-dane.json")) !== undefined;
  await expect.poll(() => page.evaluate(isListKept), { timeout: 120_000 }).toBe(true);
  await page.context().setOffline(true);
  await openSettings(page, "Carrito");

  const activation = page.getByRole("switch", { name: "Activar envios a traves de 99Envios" });
  await activation.click();
  await page.getByRole("button", { name: "Aceptar" }).click();
  await page.getByLabel("Direccion completa de bodega").fill("Carrera 50 # 10-20, bodega 3");
  const city = page.getByLabel("Ciudad/departamento origen");
  await city.fill("Rione");
  // A part of a name isn't accepted as a city. One of the matches has to be chosen.
  await page.getByText("Elige una coincidencia para guardar la ciudad de origen.").waitFor();
  await city.press("ArrowDown");
  // Enter takes the option that is selected, so the selection has to be there before the key is
  // pressed.
  await page.getByRole("option", { name: /ANTIOQUIA/, selected: true }).waitFor();
  await city.press("Enter");
  await page.getByText("DANE 05615000 - RIONEGRO - ANTIOQUIA").waitFor();
  // The address and city were filled in offline. Saving them needs the network.
  await page.context().setOffline(false);
  await page.getByRole("button", { name: "Guardar cambios" }).click();
  await page.getByText("La configuración está guardada.").waitFor();

  await page.reload();
  await openSettings(page, "Carrito");
  // Polled, because the settings may arrive after the page has been drawn, and isChecked reads
  // them once.
  await expect.poll(() => activation.isChecked()).toBe(true);
  const warehouse = page.getByLabel("Direccion completa de bodega");
  await expect.poll(() => warehouse.inputValue()).toBe("Carrera 50 # 10-20, bodega 3");
  await page.getByText("DANE 05615000 - RIONEGRO - ANTIOQUIA").waitFor();
});

test("the centre connects a carrier's account, and follows, labels and cancels what was sent with it", async ({
  openTill,
}) => {
  const owner = await createOwner("shipping-centre@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", { shippingFeatureFlags: { shippingEnvia: true } });
  const createdAt = new Date().toISOString();
  // An order that already has a shipment with this carrier, so the test needn't buy one. Its
  // status "purchased" is what the page shows as "Guía creada".
  await cloud.write("orders", "sent", {
    id: "sent",
    storeId: "la-esquina",
    orderNumber: "P-900",
    status: "pending",
    items: [],
    total: 50_000,
    customerName: "Luz Marina",
    createdAt,
    updatedAt: createdAt,
    shipping: { shipmentId: "s-1", providerId: "envia", guideNumber: "7001", status: "purchased" },
  });
  const page = await openTill(owner);
  await openSettings(page, "Envíos");

  const envia = page.locator('[data-shipping-provider="envia"]');
  await envia.getByRole("button", { name: "Conectar cuenta" }).click();
  // Spaces alone must count as no key, and bring the message instead of a connection.
  await envia.getByLabel("API key").fill("  ");
  await envia.getByRole("button", { name: "Validar y conectar" }).click();
  await page.getByText("Ingresa la API key entregada por el proveedor.").waitFor();
  await envia.getByLabel("API key").fill(sampleApiKey);
  // The first try used the button. This one sends the form with Enter, so both ways are tested.
  await envia.getByLabel("API key").press("Enter");
  await envia.getByText("Conectado").waitFor();

  const shipment = page.getByRole("listitem").filter({ hasText: "Pedido P-900" });
  await shipment.getByText("7001 · envia · Guía creada").waitFor();
  // Waits for the new window from before the click, so that it can't open unnoticed.
  const label = page.waitForEvent("popup");
  await shipment.getByRole("button", { name: "Etiqueta" }).click();
  await (await label).waitForURL(/labels/);
  await shipment.getByRole("button", { name: "Actualizar" }).click();
  // The new state appears after the refresh, and the shipment is cancelled from there.
  await shipment.getByText("7001 · envia · Etiqueta lista").waitFor();
  await shipment.getByRole("button", { name: "Cancelar" }).click();
  await page.getByRole("dialog", { name: "Cancelar guía" }).getByRole("button", { name: "Confirmar" }).click();
  await shipment.getByText("7001 · envia · Cancelado").waitFor();
});

test("the centre says how many products have no measures, and leads to them one after the other", async ({
  openTill,
}) => {
  const owner = await createOwner("measures@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.connectCarriers();
  const page = await openTill(owner);
  await openSettings(page, "Envíos");
  const note = page.getByRole("status").filter({ hasText: "productos del catálogo no tienen medidas" });
  // Reads the number that the note begins with: "12 productos" would give 12.
  const countUnmeasured = async () => Number.parseInt((await note.textContent()) ?? "", 10);
  // The number depends on the sample products, so it is read here instead of being written into
  // the test.
  const before = await countUnmeasured();
  await note.getByRole("button", { name: "Poner medidas" }).click();

  const list = page.getByRole("dialog", { name: "Productos sin medidas" });
  await list.getByRole("button", { name: "Aceite de girasol 900 ml" }).click();
  const editor = page.getByRole("dialog", { name: "Editar Producto" });
  await editor.getByText("Poner medidas para este producto").click();
  const measures = { "Peso kg": "1", "Largo cm": "10", "Ancho cm": "10", "Alto cm": "30" };
  for (const [label, value] of Object.entries(measures)) await editor.getByLabel(label).fill(value);
  await editor.getByRole("button", { name: "Guardar producto" }).click();
  await editor.waitFor({ state: "detached" });
  // The list behind the editor must drop the product by itself, without being opened again.
  await expect.poll(() => list.getByText("Aceite de girasol 900 ml").count()).toBe(0);
  await list.getByRole("button", { name: "Cerrar" }).click();
  await openSettings(page, "Envíos");
  // Exactly one product has received its measures, so a count of 12 would have to become 11.
  await expect.poll(countUnmeasured).toBe(before - 1);
});

/**
 * The section's name is matched exactly, so that a button whose name merely contains it isn't
 * pressed.
 */
async function openSettings(page: Page, section: string): Promise<void> {
  await page.getByRole("button", { name: "Administración" }).click();
  await page.getByRole("button", { name: "Configuración de tienda" }).click();
  await page.getByRole("button", { name: section, exact: true }).click();
}
