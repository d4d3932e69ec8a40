/*
 * Follows a catalog through its states on the owner's page: unpublished, up to date, changed,
 * paused and active again, with a second test for its categories. What the page tells is compared
 * with the store's record in the cloud and, for a price, with the products on another device.
 * `openCatalogStore` has to run before the till is opened, because it enables the catalog;
 * `openCatalogPage` then leads to the page from wherever the till is. The first test's steps build
 * on each other, as each state is reached from the one before.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { editProduct, openInventory } from "./inventoryPage";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { readPublishedProducts } from "./publishedProducts";
import { createOwner, type Person } from "./signIn";

test("a shopkeeper publishes, changes a price without a network, pauses and comes back, and always sees what buyers see", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createOwner("catalog-page@quorvi.test");
  const { cloud, readStore } = await openCatalogStore(owner);
  const page = await openTill(owner);
  await openCatalogPage(page);
  await page.getByText("Sin publicar", { exact: true }).waitFor();
  await publishCatalog(page);
  // Kept to tell the first publication from the next, which must leave another signature in the
  // store.
  const { catalogPublishedSignature: first } = await readStore();

  // Cuts off the whole browser context, so everything up to the return of the network has to work
  // with what the till already holds.
  await page.context().setOffline(true);
  await openInventory(page);
  const form = await editProduct(page, "Arroz 500 g");
  await form.getByRole("textbox", { name: "Venta" }).fill("2900");
  await form.getByRole("button", { name: "Guardar producto" }).click();
  await form.waitFor({ state: "hidden" });
  await openCatalogPage(page);
  await page.getByText("Con cambios sin publicar").waitFor();
  // Without a network the press only brings the message.
  await page.getByRole("button", { name: "Pendiente actualizar" }).click();
  await page.getByText("Actualizar catalogo requiere conexion.").waitFor();
  // Nothing is pressed after this. The new price and the publication have to go through on their
  // own, which the status, the signature, the inventory and the buyer's products confirm in turn.
  await page.context().setOffline(false);
  await page.getByText("Al día", { exact: true }).waitFor();
  await expect.poll(async () => (await readStore()).catalogPublishedSignature, ONE_STEP).not.toBe(first);
  expect((await cloud.list("inventory")).find(({ name }) => name === "Arroz 500 g")).toMatchObject({ price: 2_900 });
  const products = await readPublishedProducts(await (await openDevice()).newPage(), owner);
  expect(products.find(({ name }) => name === "Arroz 500 g")).toMatchObject({ price: 2_900 });

  // The order matters, since a catalog can only be activated again after it was paused.
  for (const [action, told, status] of [
    ["Pausar catálogo", "Catálogo pausado.", "En pausa"],
    ["Activar catálogo", "Catálogo activado.", "Al día"],
  ] as const) {
    await page.getByRole("button", { name: action }).click();
    // The dialog and its confirming button bear the same name as the button that opened it, so the
    // second press is limited to the dialog.
    await page.getByRole("dialog", { name: action }).getByRole("button", { name: action }).click();
    await page.getByText(told, { exact: true }).waitFor();
    await page.getByText(status, { exact: true }).waitFor();
    // Expects exactly true and then false, so a missing value wouldn't pass. The cloud is polled
    // because it may follow the screen with a delay.
    await expect.poll(async () => (await readStore()).catalogPaused, ONE_STEP).toBe(status === "En pausa");
  }
});

test("the catalog opens with categories that a shopkeeper arranged, one of them with its own cover", async ({
  openTill,
}) => {
  const owner = await createOwner("catalog-view@quorvi.test");
  const { readStore } = await openCatalogStore(owner);
  const page = await openTill(owner);
  await openCatalogPage(page);
  await page.getByRole("button", { name: "Editar vista" }).click();
  const editor = page.getByRole("dialog", { name: "Editar vista de catalogo" });
  await editor.getByRole("radio", { name: /Categorias/ }).check();
  await editor.getByRole("button", { name: "Crear categoria" }).click();
  // Relies on the editor placing the cursor in the new category's name field.
  await page.locator("input:focus").fill("Para el desayuno");
  await editor.getByRole("button", { name: "Mover Para el desayuno" }).press("ArrowUp");
  await editor.getByRole("button", { name: "Habilitar portadas manuales" }).click();
  // Any valid PNG will do as a cover, so a screenshot of the page saves keeping a file for it.
  await editor.getByLabel("Portada de Para el desayuno").setInputFiles({
    name: "portada.png",
    mimeType: "image/png",
    buffer: await page.screenshot(),
  });
  await page.getByRole("dialog", { name: "Ajustar portada" }).getByRole("button", { name: "Usar portada" }).click();
  // This button appears once the category has its own cover, so saving waits until the picture was
  // taken over.
  await editor.getByRole("button", { name: "Ajustar portada de Para el desayuno" }).waitFor();
  await editor.getByRole("button", { name: "Guardar cambios" }).click();
  // Buyers only see the change after it was published.
  await page.getByText("Vista de catalogo guardada. El catalogo quedo pendiente").waitFor();
  await page.getByText("Sin publicar", { exact: true }).waitFor();

  const { catalogShowCategoriesFirst, catalogCategories } = await readStore();
  expect(catalogShowCategoriesFirst).toBe(true);
  // Needs both the name and a web address as cover; without such a category the index is -1.
  const breakfast = (catalogCategories as { name: string; imageUrl: string }[]).findIndex(
    ({ name, imageUrl }) => name === "Para el desayuno" && imageUrl.startsWith("http"),
  );
  // Third from the end: with six categories the index is 3.
  expect(breakfast).toBe((catalogCategories as object[]).length - 3);
});

async function openCatalogStore(owner: Person) {
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", { catalogEnabled: true });
  // `readStore` lists the stores anew at each call, so a poll can see later changes. It takes the
  // first one, which suits an owner with a single store.
  return { cloud, readStore: async () => (await cloud.list("stores"))[0] ?? {} };
}

async function openCatalogPage(page: Page): Promise<void> {
  // Waits for the heading, so callers can act on the page at once.
  await page.getByRole("button", { name: "Catálogo", exact: true }).first().click();
  await page.getByRole("heading", { name: "Catálogo público" }).waitFor();
}
