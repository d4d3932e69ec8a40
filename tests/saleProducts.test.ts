/*
 * Tries the part of the till where products are found and chosen, on a kit page of its own instead
 * of in a whole store. The phone tests begin with the search already open, while those on a larger
 * screen use the panel and the keyboard. The kit page writes the cart and the last notice as plain
 * text, so each test ends by comparing a short string. In it, lines are separated by a bar and
 * amounts have no thousands separator.
 */
import type { BrowserContext, Locator, Page } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { openKit } from "./kitPage";

test("the search finds a product by its name, a variant or a code, and stays open while things are added", async ({
  openDevice,
}) => {
  const page = await openSearch(await openDevice(PHONE));
  // One search leaves out the accent of Café, one names a variant and one is a code. Each must
  // leave exactly one card, as the whole list is compared.
  for (const [search, product] of [
    ["cafe 500", "Café de origen 500 g"],
    ["talla m", "Camiseta de algodón"],
    ["9520000000055", "Atún en aceite 160 g"],
  ] as const) {
    await searchField(page).fill(search);
    await expect.poll(() => cards(page).allTextContents()).toEqual([expect.stringContaining(product)]);
  }
  await searchField(page).fill("arepa");
  await cards(page).tap();
  await cards(page).tap();
  await page.getByRole("img", { name: "2 unidades agregadas al carrito" }).waitFor();
  await page.getByRole("button", { name: "Cerrar búsqueda" }).tap();
  await expect.poll(() => readCart(page)).toBe("2 Arepa de maíz x 5 4200");
});

test("variants are counted in rows that stay open, up to what is there", async ({ openDevice }) => {
  const page = await openSearch(await openDevice(PHONE));
  await cards(page).filter({ hasText: "Camiseta" }).tap();
  const more = page.getByRole("button", { name: "Agregar una unidad de Talla S" });
  await more.tap();
  await more.tap();
  // Two units are all there is of Talla S, so the button is disabled after the second. Taking one
  // away below leaves one of each size.
  await expect.poll(() => more.isDisabled()).toBe(true);
  await page.getByRole("button", { name: "Agregar una unidad de Talla M" }).tap();
  await page.getByRole("button", { name: "Quitar una unidad de Talla S" }).tap();
  await expect
    .poll(() => readCart(page))
    .toBe("1 Camiseta de algodón Talla S 32000 | 1 Camiseta de algodón Talla M 35000");
});

test("what is weighed asks for its weight and shows what it comes to", async ({ openDevice }) => {
  const page = await openSearch(await openDevice(PHONE));
  await cards(page).filter({ hasText: "Queso" }).tap();
  const scale = page.getByRole("dialog", { name: "Ingresar peso" });
  // Pressed without a weight, the button must only give a notice. The dialog stays open, and the
  // next steps go on in it.
  await scale.getByRole("button", { name: "Agregar" }).tap();
  await expect.poll(() => notice(page)).toBe("Ingresa un peso mayor que cero en kg.");
  await scale.getByLabel("Peso a vender (kg)").fill("0,5");
  // The price is shown before anything is added: half a kilo comes to 11.450, at 22.900 a kilo.
  // The weight is typed with a decimal comma.
  await scale.getByText("11.450").waitFor();
  await scale.getByRole("button", { name: "Agregar" }).tap();
  await expect.poll(() => readCart(page)).toBe("1 Queso campesino 11450");
});

test("a made-up add-on needs a price before it can be sold", async ({ openDevice }) => {
  const page = await openSearch(await openDevice(PHONE));
  await cards(page).filter({ hasText: "Desayuno" }).tap();
  await page.getByRole("checkbox", { name: /Globo/ }).tap();
  await page.getByRole("checkbox", { name: /Mensaje/ }).tap();
  await page.getByRole("button", { name: "Guardar personalizado" }).tap();
  await page.getByRole("button", { name: "Agregar al carrito" }).tap();
  // The same button is pressed twice in this test: here it is refused for want of a price, and
  // after 5000 has been saved it fills the cart.
  await expect.poll(() => notice(page)).toContain("Ingresa el valor de venta del opcional personalizado");
  await page.getByRole("button", { name: "Editar", exact: true }).tap();
  await page.getByRole("textbox", { name: "Venta", exact: true }).fill("5000");
  await page.getByRole("button", { name: "Guardar personalizado" }).tap();
  await page.getByRole("button", { name: "Agregar al carrito" }).tap();
  await expect.poll(() => readCart(page)).toContain("103000");
});

test("a product that is gone says why it can't be sold", async ({ openDevice }) => {
  const page = await openKit(await openDevice(), "SaleProducts");
  // On a larger screen the product is pressed in the panel, on the phone further down in the
  // search. Both must give the same reason.
  await panel(page).getByText("Trucha fresca").click();
  await expect.poll(() => notice(page)).toBe("Producto sin stock: Trucha fresca");
  expect(await readCart(page)).toBe("");

  const phone = await openSearch(await openDevice(PHONE));
  const gone = cards(phone).filter({ hasText: "Trucha" });
  await gone.getByText("Agotado").waitFor();
  // The card is marked as disabled, for which a tap would wait.
  await gone.tap({ force: true });
  await expect.poll(() => notice(phone)).toBe("Producto sin stock: Trucha fresca");
});

test("a counter is served by keyboard alone, with 20,000 products of which few are in the page", async ({
  openDevice,
}) => {
  const page = await openKit(await openDevice(), "SaleProducts");
  await page.getByRole("radio", { name: "20.000" }).click();
  const shown = panel(page).getByRole("listitem");
  await page.keyboard.press("/");
  expect(await searchField(page).evaluate((field) => field === document.activeElement)).toBe(true);
  await searchField(page).fill("sol 19");
  // With many results, Enter moves from the field to the cards, and End then goes to the last of
  // them.
  await page.keyboard.press("Enter");
  await page.keyboard.press("End");
  // Both conditions must hold for one element: a button that adds a product, and the one with the
  // focus.
  const last = panel(page)
    .getByRole("button", { name: /^Agregar/ })
    .and(page.locator(":focus"));
  await last.waitFor();
  // Position and set size count all results, not just the cards in the page. So this shows that
  // End reached the true last one, even if it had to be rendered first.
  expect(
    await last.evaluate((button) => button.closest("li")?.ariaPosInSet === button.closest("li")?.ariaSetSize),
  ).toBe(true);
  expect(await shown.count()).toBeLessThan(80);
  await page.keyboard.press("Home");
  // The focused card must react to the keyboard even after it was scrolled out of sight.
  await panel(page).getByRole("list").hover();
  // The wheel acts on what is under the mouse, which is why the list is hovered first.
  await page.mouse.wheel(0, 3_000);
  // The last card in the page must have a position from 50 to 99. That proves that the list has
  // moved well away from the first card, which Home had focused.
  await expect.poll(() => shown.last().getAttribute("aria-posinset")).toMatch(/^[5-9]\d$/);
  await page.keyboard.press("Enter");
  // Enter adds the first card, though it is out of sight by now. The 1 in front shows that it was
  // added only once.
  await expect.poll(() => readCart(page)).toMatch(/^1 Gaseosa Sol 8196/);
  // A letter typed while a card has the focus goes to the search field and replaces the old search
  // there.
  await page.keyboard.press("v");
  await expect.poll(() => searchField(page).inputValue()).toBe("v");
  await searchField(page).fill("vela andino 10048");
  // Enter must wait until the old results are gone. With a single one left, it adds that product
  // straight from the field.
  await expect.poll(() => shown.count()).toBe(1);
  await page.keyboard.press("Enter");
  await expect.poll(() => readCart(page)).toContain("| 1 Vela");
});

async function openSearch(device: BrowserContext): Promise<Page> {
  const page = await openKit(device, "SaleProducts");
  await page.getByRole("button", { name: "Abrir búsqueda" }).tap();
  // The search is ready only when its first card is there. Tests that tap need a device with
  // touch, such as PHONE.
  await cards(page).first().waitFor();
  return page;
}

const searchField = (page: Page): Locator => page.getByRole("searchbox", { name: "Buscar producto" });
const cards = (page: Page): Locator => page.locator("[data-quorvi-pos-add-feedback]");
const panel = (page: Page): Locator => page.getByRole("region", { name: "Productos", exact: true });

async function readCart(page: Page): Promise<string> {
  // A reading of the moment, so callers poll it while the cart may still change.
  return (await page.getByLabel("Carrito", { exact: true }).first().textContent()) ?? "";
}

async function notice(page: Page): Promise<string> {
  return (await page.getByLabel("Aviso de la venta", { exact: true }).textContent()) ?? "";
}
