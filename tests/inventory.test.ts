/*
 * Drives the inventory through the browser: creating, editing, sorting, deleting and recovering
 * products, in one browser or in two that share an owner. Tests sign in with an owner of their
 * own, act through the shared page helpers and then poll what the list or the sales page shows.
 * Polling matters because changes reach the list, the local storage and the other browser some
 * time after the action that caused them.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { readOffer } from "./counterPage";
import { createFinger } from "./finger";
import { editProduct, fillProduct, findField, openInventory } from "./inventoryPage";
import { createOwner, signIn } from "./signIn";

test("a product made without a network is on sale at once, and with it in the cashier's browser", async ({
  openTill,
}) => {
  const owner = await createOwner("new-product@quorvi.test");
  const office = await openInventory(await openTill(owner));
  const till = await openTill(owner);
  // From here until the network returns, the product, its category and its supplier exist in the
  // office's browser alone.
  await office.context().setOffline(true);

  await office.getByRole("button", { name: "Nuevo", exact: true }).click();
  const form = office.getByRole("dialog", { name: "Nuevo Producto" });
  await fillProduct(form, { Nombre: "Vela de cumpleaños", Costo: "1500", Venta: "2800", "Stock del producto": "12" });
  await form.getByRole("button", { name: "Categoria", exact: true }).click();
  await office.getByRole("button", { name: "Crear categoria" }).click();
  await office.getByLabel("Nombre de la categoria").fill("fiesta");
  // The product form behind this dialog has a button named "Crear" as well, so the last one on the
  // page is the dialog's.
  await office.getByRole("button", { name: "Crear", exact: true }).last().click();
  // This is the form's own button, which asks for the name of a new supplier.
  await form.getByRole("button", { name: "Crear", exact: true }).click();
  await office.getByLabel("Nombre del proveedor").fill("Velas Andinas");
  await office.getByRole("button", { name: "Crear", exact: true }).last().click();
  await form.getByRole("button", { name: "Guardar producto" }).click();
  await form.waitFor({ state: "hidden" });
  // Names are capitalized when they are saved: "fiesta" is shown as "Fiesta", and the product as
  // "Vela De Cumpleaños".
  await office.getByRole("button", { name: "Fiesta", exact: true }).click();
  await expect.poll(() => listNames(office)).toEqual(["Vela De Cumpleaños"]);
  await openPage(office, "Ventas");
  await expect.poll(() => readOffer(office, "Vela")).toMatch(/2\.800.*Stock: 12/);

  await office.context().setOffline(false);
  await expect.poll(() => readOffer(till, "Vela"), ONE_STEP).toMatch(/2\.800.*Stock: 12/);
  await openPage(till, "Inventario");
  await till.getByRole("button", { name: "Fiesta", exact: true }).click();
  await expect.poll(() => listNames(till)).toEqual(["Vela De Cumpleaños"]);
  // The list doesn't show the supplier, so the editor is opened to see that it came across with
  // the product.
  await till.getByRole("button", { name: "Editar producto" }).click();
  await till.getByRole("dialog", { name: "Editar Producto" }).getByText("Velas Andinas").waitFor();
});

test("an article that the till doesn't know is made in the office, and sold", async ({ openTill }) => {
  const page = await openTill(await createOwner("unknown-article@quorvi.test"));
  const code = page.getByRole("searchbox", { name: "Código" });
  await code.fill("7700000000017");
  await code.press("Enter");
  await page.getByRole("button", { name: /^Crear/ }).click();
  const form = page.getByRole("dialog", { name: "Nuevo Producto" });
  // The code that was typed at the till is carried over into the form.
  expect(await findField(form, "Código").inputValue()).toBe("7700000000017");
  // The cost is left out on purpose, so that the first attempt to save is refused and the form
  // marks the missing field.
  await fillProduct(form, { Nombre: "Cometa", Venta: "9000", "Stock del producto": "3" });
  await form.getByRole("button", { name: "Guardar producto" }).click();
  await form.getByText("Completa este dato.").waitFor();
  // Gives the distance of a field from the top of the window. Two fields are read one after the
  // other, so a form that scrolls between the reads gives unequal values for fields that are
  // level.
  const findTop = async (name: string) => (await findField(form, name).boundingBox())?.y;
  // The form may still be on its way to the first missing field.
  const areLevel = async () => (await findTop("Venta")) === (await findTop("Costo"));
  await expect.poll(areLevel, { message: "beside a field that lacks something" }).toBe(true);
  await fillProduct(form, { Costo: "5000" });
  await form.getByRole("button", { name: "Guardar producto" }).click();
  await page.getByText("Cometa creado. Escanea o busca para venderlo.").waitFor();
  // The same code as before now finds the product and puts it in the cart, where its quantity can
  // be edited.
  await code.fill("7700000000017");
  await code.press("Enter");
  await page.getByLabel("Cantidad de Cometa").waitFor();
});

test("a new store is greeted, and asked once how its photos look", async ({ page }) => {
  await signIn(page, { name: "Rosa Díaz", email: "first-product@quorvi.test" });
  await page.getByLabel("Nombre del local").fill("El Faro");
  await page.getByLabel("Nombre del administrador").fill("Rosa");
  await page.getByRole("button", { name: "Comenzar" }).click();
  await page.getByRole("button", { name: /Tiendas y minimercados/ }).click();
  await page.getByRole("button", { name: "Continuar" }).click();
  await page.getByRole("button", { name: "Preparar mi negocio" }).click();
  await page.getByRole("button", { name: "Entendido" }).click();
  await openPage(page, "Inventario");
  await page.getByRole("dialog", { name: "Bienvenido al inventario" }).getByText("Entendido").click();
  const create = page.getByRole("button", { name: "Nuevo", exact: true });
  await create.click();
  // The question about the photos comes up before the form does, on the first product.
  await page.getByRole("button", { name: /Vertical/ }).click();
  const form = page.getByRole("dialog", { name: "Nuevo Producto" });
  await fillProduct(form, { Nombre: "Cometa", Costo: "5000", Venta: "9000" });
  await form.getByRole("button", { name: "Guardar producto" }).click();
  await expect.poll(() => listNames(page)).toEqual(["Cometa"]);
  // If the question came up a second time, the form wouldn't open and the wait below would time
  // out.
  await create.click();
  await form.waitFor();
});

test("a price and a stock that two browsers change at the same time both hold", async ({ openTill }) => {
  const owner = await createOwner("two-editors@quorvi.test");
  const [office, home] = [await openInventory(await openTill(owner)), await openInventory(await openTill(owner))];
  // Both forms are opened before either is saved. The second one therefore started from the old
  // price, and saving its stock of 20 must not put that price back over 8500.
  const forms = [await editProduct(office, "Pan campesino"), await editProduct(home, "Pan campesino")] as const;
  await fillProduct(forms[0], { Venta: "8500" });
  await fillProduct(forms[1], { "Stock del producto": "20" });
  for (const form of forms) {
    await form.getByRole("button", { name: "Guardar producto" }).click();
    await form.waitFor({ state: "hidden" });
  }
  // Both browsers are checked, since each of them has to receive the field that the other one
  // changed.
  for (const page of [office, home]) {
    await openPage(page, "Ventas");
    await expect.poll(() => readOffer(page, "Pan campesino"), ONE_STEP).toMatch(/8\.500.*Stock: 20/);
  }
});

test("the list is searched, sorted and gone through by category, and a deleted product comes back", async ({
  openTill,
}) => {
  const page = await openInventory(await openTill(await createOwner("find-products@quorvi.test")));
  // This button opens the menu with the sort orders, although its name is that of the current
  // choice.
  await page.getByRole("button", { name: "Todos" }).click();
  await page.getByRole("menuitemradio", { name: "Por agotarse" }).click();
  await page.getByRole("button", { name: "Panadería" }).click();
  const byStock = ["Torta de cumpleaños", "Pan campesino", "Pan tajado 450 g", "Arepas de maíz x 5", "Almojábana"];
  await expect.poll(() => listNames(page)).toEqual(byStock);
  await page.getByLabel("Buscar productos").fill("pan camp");
  await expect.poll(() => listNames(page)).toEqual(["Pan campesino"]);

  await page.getByRole("button", { name: "Eliminar producto" }).click();
  await page.getByRole("dialog", { name: "Eliminar Producto" }).getByRole("button").last().click();
  // The search is still "pan camp", so an empty list means that its one match is gone.
  await expect.poll(() => listNames(page)).toEqual([]);
  await page.getByRole("button", { name: "DESHACER" }).click();
  await expect.poll(() => listNames(page)).toEqual(["Pan campesino"]);

  await page.reload();
  await openPage(page, "Inventario");
  await page.getByRole("button", { name: "Panadería" }).click();
  // The sort isn't chosen again after the reload, so this order shows that it was remembered. The
  // five names also show that the search wasn't kept and that the restored product stayed.
  await expect.poll(() => listNames(page)).toEqual(byStock);
});

test("on a phone a swipe shows the next category, in the order that the person gave them", async ({ openTill }) => {
  const page = await openInventory(await openTill(await createOwner("swipe-categories@quorvi.test"), PHONE));
  const finger = await createFinger(page);
  // The locators below are looked up at each use: `nth(1)` is whichever category is second at that
  // moment, before and after the move.
  const categories = page.getByRole("group", { name: "Filtrar inventario por categoría" }).getByRole("button");
  await finger.press(categories.nth(1));
  // The finger stays down until the overlay appears. Moving earlier wouldn't drag the category.
  await page.locator("[data-quorvi-reorder-overlay]").waitFor();
  // Dropping near the right edge of the third category puts the dragged one behind it, so the
  // third becomes the second.
  await finger.moveTo(categories.nth(2), { fromRight: 4 });
  await finger.lift();
  await expect.poll(() => categories.nth(1).textContent()).toBe("Lácteos y huevos");
  const product = page.locator("[data-quorvi-inventory-root]").getByRole("listitem").nth(1);
  // A swipe to the left selects the category that is now second, and the opposite swipe returns to
  // the first. This ties the swipes to the new order.
  await finger.swipe(product, -160);
  await expect.poll(() => categories.nth(1).getAttribute("aria-pressed")).toBe("true");
  await finger.swipe(product, 160);
  await expect.poll(() => categories.nth(0).getAttribute("aria-pressed")).toBe("true");
});

test("a product that wasn't saved is offered again after a reload", async ({ openTill }) => {
  const page = await openInventory(await openTill(await createOwner("unsaved-product@quorvi.test")));
  const create = page.getByRole("button", { name: "Nuevo", exact: true });
  await create.click();
  await fillProduct(page.getByRole("dialog", { name: "Nuevo Producto" }), { Nombre: "Cometa", Venta: "9000" });
  // The draft is stored some time after typing, and a reload before that would lose it. The price
  // is filled in last, so once it is stored the name is too.
  await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).toContain("9000");
  await page.reload();
  await openPage(page, "Inventario");
  await create.click();
  await page.getByRole("button", { name: "Recuperar" }).click();
  const form = page.getByRole("dialog", { name: "Nuevo Producto" });
  expect(await findField(form, "Nombre").inputValue()).toBe("Cometa");
  // The field may show the price with or without a thousands separator.
  expect(await findField(form, "Venta").inputValue()).toMatch(/^9\.?000$/);
});

/**
 * Takes the first match, because a page's name can be on several buttons.
 */
const openPage = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).first().click();

/** Lists the visible products. The first button on each card has its name. */
function listNames(page: Page): Promise<(string | undefined)[]> {
  // Reading the cards doesn't wait for them and gives an empty list when there are none, so
  // callers poll. That empty list is also what the deletion test expects.
  const cards = page.locator("[data-quorvi-inventory-root] article");
  return cards.evaluateAll((all) => all.map((card) => card.querySelector("button")?.textContent));
}
