import { readFile } from "node:fs/promises";
import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { addToCart, sell } from "./counterPage";
import { findProduct, openInventory } from "./inventoryPage";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner, signIn } from "./signIn";

test("a sale made without a network reaches the cloud once, and the owner's other device by itself", async ({
  openTill,
}) => {
  const owner = await createOwner("offline-sale@quorvi.test");
  const till = await openTill(owner);
  const office = await openTill(owner);
  await expect.poll(() => readStock(office, "Pan campesino"), ONE_STEP).toBe("Stock: 12");

  await loseNetwork(till);
  await sell(till, "Pan campesino", 5);
  await till.getByText("Sin conexion · 1 pendiente(s)").waitFor();
  await till.context().setOffline(false);
  await till.getByText("1 pendiente(s)").waitFor({ state: "hidden" });

  const cloud = await openOwnerCloud(owner);
  await expect.poll(() => readStock(office, "Pan campesino"), ONE_STEP).toBe("Stock: 7");
  await till.reload();
  await expect.poll(() => readStock(till, "Pan campesino"), ONE_STEP).toBe("Stock: 7");
  const sales = await cloud.list("sales");
  expect(sales.filter(({ items }) => JSON.stringify(items).includes("Pan campesino"))).toHaveLength(1);
});

test("a sale that the stock no longer covers says so, also to support, and goes up once new units came in", async ({
  openTill,
}) => {
  const owner = await createOwner("shortage@quorvi.test");
  const till = await openTill(owner);
  const office = await openTill(owner);
  await till.getByLabel("Cliente", { exact: true }).fill("Marta");
  await till.getByRole("option", { name: "Marta Rincón" }).click();
  await loseNetwork(till);
  await sell(till, "Huevos AA x 30", 5);
  await sell(office, "Huevos AA x 30", 6);
  const cloud = await openOwnerCloud(owner);
  const readCloudStock = async () =>
    (await cloud.list("inventory")).find(({ name }) => name === "Huevos AA x 30")?.stock;
  await expect.poll(readCloudStock, ONE_STEP).toBe(2);

  await till.context().setOffline(false);
  await till.getByRole("button", { name: "Revisar" }).click();
  const waiting = till.getByRole("dialog", { name: "Sincronizacion local" });
  await waiting.getByText("No alcanza el stock de Huevos AA x 30: se necesitan 5 y hay 2.").waitFor();
  const report = await exportReport(till, waiting);
  expect(report).toContain("stock-insufficient");
  expect(report).not.toMatch(/Marta|Rincón|99[.,]?500/);
  await cloud.receiveStock("Huevos AA x 30", 10);
  await waiting.getByRole("button", { name: "Volver a enviar" }).click();
  await waiting.getByText("Todo está sincronizado.").waitFor();
  expect(await readCloudStock()).toBe(7);
  const sold = JSON.stringify(await cloud.list("sales"));
  expect([sold.includes("Marta Rincón"), sold.includes("99500")]).toEqual([true, true]);
  await waiting.getByRole("button", { name: "Cerrar" }).last().click();
  await expect.poll(() => readStock(till, "Huevos AA x 30"), ONE_STEP).toBe("Stock: 7");
});

async function exportReport(till: Page, center: Locator): Promise<string> {
  await center.getByText("Respaldo, recuperación y reportes").click();
  await center.getByText("Exportar reporte").click();
  const saving = till.waitForEvent("download");
  await center.getByRole("button", { name: "Exportar JSON" }).click();
  return readFile(await (await saving).path(), "utf8");
}

test("a sale of a product that was deleted meanwhile is in the books whole, and somebody hears of its stock", async ({
  openTill,
}) => {
  const owner = await createOwner("deleted-product@quorvi.test");
  const till = await openTill(owner);
  const office = await openTill(owner);
  await loseNetwork(till);
  await addToCart(till, "Pan campesino", 1);
  await sell(till, "Tinto", 2);

  await openInventory(office);
  const product = await findProduct(office, "Tinto");
  await product.getByRole("button", { name: "Eliminar producto" }).click();
  await office.getByRole("dialog", { name: "Eliminar Producto" }).getByRole("button").last().click();
  const cloud = await openOwnerCloud(owner);
  const listNames = async (collection: string) => (await cloud.list(collection)).map(({ name }) => name);
  await expect.poll(() => listNames("inventory"), ONE_STEP).not.toContain("Tinto");

  const known = (await cloud.list("sales")).length;
  await till.context().setOffline(false);
  await expect.poll(async () => (await cloud.list("sales")).length, ONE_STEP).toBe(known + 1);
  await till.getByRole("button", { name: "Revisar" }).click();
  const waiting = till.getByRole("dialog", { name: "Sincronizacion local" });
  await waiting.getByText("Sin descontar 2 de Tinto: ya no está en el inventario.").waitFor();
  await waiting.getByRole("button", { name: "Entendido" }).click();
  await waiting.getByText("Todo está sincronizado.").waitFor();
  await waiting.getByRole("button", { name: "Cerrar" }).last().click();
  await expect.poll(() => readStock(till, "Pan campesino"), ONE_STEP).toBe("Stock: 11");
});

test("whoever signs out hears of the sales that wait, and they go up once the owner is back", async ({ openTill }) => {
  const owner = await createOwner("signed-out@quorvi.test");
  const till = await openTill(owner);
  await expect.poll(() => readStock(till, "Pan campesino"), ONE_STEP).toBe("Stock: 12");
  await till.context().setOffline(true);
  await sell(till, "Pan campesino", 2);
  await till.getByRole("button", { name: "Desconectar tienda" }).click();
  const question = till.getByRole("dialog", { name: "Cerrar Sesión General" });
  await question.getByText("1 venta de La Esquina está solo en este dispositivo.").waitFor();
  await question.getByText("Venta #").waitFor();
  await question.getByRole("button", { name: "Sí, confirmar" }).click();
  // Waits until the person is signed out: with a network before that, the sale would still be uploaded.
  await till.getByRole("button", { name: "Iniciar con Google" }).waitFor();
  await till.context().setOffline(false);

  const reminder = till.getByRole("status").getByText("1 venta de La Esquina está solo en este dispositivo.");
  await reminder.waitFor();
  await signIn(till, owner);
  const cloud = await openOwnerCloud(owner);
  await expect.poll(async () => (await cloud.list("sales")).length, ONE_STEP).toBe(1);
  await reminder.waitFor({ state: "hidden" });
});

test("a sale voided without a network gives its stock back everywhere, and nobody voids it twice", async ({
  openTill,
}) => {
  const owner = await createOwner("voided-sale@quorvi.test");
  const till = await openTill(owner, { serviceWorkers: "allow" });
  const office = await openTill(owner);
  await sell(till, "Pan campesino", 5);
  await expect.poll(() => readStock(office, "Pan campesino"), ONE_STEP).toBe("Stock: 7");
  const officeVoid = await startVoid(office, "Cobro duplicado");

  await till.getByText("1 pendiente(s)").waitFor({ state: "hidden" });
  await expect.poll(() => till.evaluate(isWholeBuildStored), ALL_SCREENS).toBe(true);
  await till.context().setOffline(true);
  const tillVoid = await startVoid(till, "El cliente devolvió el pan");
  await tillVoid.getByRole("button", { name: "Anular" }).click();
  await till.getByRole("dialog").getByText("Anulacion pendiente de sincronizar").waitFor();
  await till.getByRole("dialog").getByRole("button", { name: "Cerrar" }).first().click();
  await till.getByRole("button", { name: "Ver centro" }).click();
  await till.getByRole("button", { name: "Ver solo reversos" }).click();
  const voids = till.getByRole("dialog", { name: "Pendientes locales" });
  await voids.getByText("El cliente devolvió el pan").waitFor();
  await voids.getByText("Anulacion pendiente de subir").first().waitFor();
  await till.context().setOffline(false);
  await voids.getByText("Sincronizado correctamente").first().waitFor();

  await officeVoid.getByRole("button", { name: "Anular" }).click();
  await office.getByText("Esta operación ya está anulada.").waitFor();
  await office.keyboard.press("Escape");
  await office.getByRole("dialog").getByText("Anulada").waitFor();
  await office.keyboard.press("Escape");
  await expect.poll(() => readStock(office, "Pan campesino"), ONE_STEP).toBe("Stock: 12");
});

/** Hundreds of files have to be stored, which checking without a pause would prevent. */
const ALL_SCREENS = { timeout: 2 * ONE_STEP.timeout, interval: 1_000 };

/** Returns true when the device has the code of all screens. Those that nobody has opened are loaded one by one. */
async function isWholeBuildStored(): Promise<boolean> {
  const fileList = await caches.match("/app-files.json", { ignoreVary: true });
  if (!fileList) return false;
  const { otherScreens } = await fileList.json();
  const stored = await Promise.all(otherScreens.map((address: string) => caches.match(address, { ignoreVary: true })));
  return stored.every(Boolean);
}

async function startVoid(page: Page, reason: string): Promise<Locator> {
  await page.getByRole("button", { name: "Listas" }).click();
  await page.getByRole("menuitem", { name: "Transacciones de hoy" }).click();
  await page.getByRole("button", { name: "Eliminar" }).click();
  const question = page.getByRole("dialog", { name: "Anular transacción" });
  await question.getByLabel("Justificacion obligatoria").fill(reason);
  return question;
}

/** Turns off the network once the products are loaded, with which the till continues to work. */
async function loseNetwork(till: Page): Promise<void> {
  await till
    .getByText(/^Stock: /)
    .first()
    .waitFor();
  await till.context().setOffline(true);
}

async function readStock(page: Page, productName: string): Promise<string | null> {
  await page.getByLabel("Buscar producto").fill(productName);
  return page
    .getByText(/^Stock: /)
    .first()
    .textContent();
}
