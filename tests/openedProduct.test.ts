/*
 * Opens sample products on a kit page and uses them as a buyer does, with swipes, spreads and
 * pulls of a simulated finger. No store or cloud is involved: buttons of the kit page choose the
 * product, and the text labelled "Agregado" tells what was ordered. Locators search again at each
 * use, so one variable serves for a dialog that is closed and opened again. Each product has to be
 * closed before the next is opened.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { createFinger } from "./finger";
import { openKit } from "./kitPage";

test("a buyer turns a product's photos, looks at one closely, chooses and orders", async ({ openDevice }) => {
  const page = await openKit(await openDevice(PHONE), "OpenedProducts");
  const finger = await createFinger(page);
  await button(page, "Diez fotos").tap();
  const product = page.getByRole("dialog", { name: "Café de origen Nariño 500 g" });
  const photo = (place: number) => product.getByAltText(`Imagen ${place} de 10`);
  // A negative distance moves the finger to the left and brings the next photo, a positive one the
  // photo before.
  await finger.swipe(photo(1), -60);
  await finger.swipe(photo(2), 60);
  await photo(1).waitFor();
  // Uses a click, since browsers take a tap right after a swipe for a part of it.
  await button(product, "Ver imagen 4").click();
  await finger.spread(photo(4), [100, 120]);
  await finger.spread(photo(4), [100, 140]);
  const viewer = page.getByRole("dialog", { name: "Imagen en pantalla completa" });
  await finger.swipe(viewer.getByAltText("Imagen 4 de 10"), -60);
  await viewer.getByAltText("Imagen 5 de 10").waitFor();
  // Escape closes just the topmost layer. The first press leaves the product open, now at photo 5,
  // the one reached in the viewer; the second closes the product.
  await page.keyboard.press("Escape");
  await viewer.waitFor({ state: "detached" });
  await photo(5).waitFor();
  await page.keyboard.press("Escape");
  await product.waitFor({ state: "detached" });

  await button(page, "Variantes").tap();
  await button(product, "Sumar unidad").tap();
  await button(product, "Elegir variable").tap();
  const choices = page.getByRole("dialog", { name: "Elegir variable" });
  expect(await choices.getByRole("button", { name: /^Grande/ }).isDisabled()).toBe(true);
  await button(choices, "Pequeña - $ 18.000").tap();
  await product.getByText("$ 18.000", { exact: true }).waitFor();
  // A unit was added before the variant was chosen, and choosing sets the amount back to one.
  expect(await product.getByLabel("Cantidad").textContent()).toBe("1");
  await button(product, "Ver fotos de Pequeña").tap();
  await viewer.getByAltText("Imagen 1 de 2").waitFor();
  await button(viewer, "Cerrar imagen").tap();
  // Three taps, for units 1, 2 and 3, lead from one unit to four. There the button stops, as four
  // is the most that can be had of this variant.
  for (let units = 1; units < 4; units++) await button(product, "Sumar unidad").tap();
  expect(await button(product, "Sumar unidad").isDisabled()).toBe(true);
  await button(product, "Agregar al carrito").tap();
  await expect.poll(() => page.getByLabel("Agregado").textContent()).toBe("4 × Café de origen Nariño 500 g");
});

test("a dish can be ordered with as many extras as it asks for", async ({ openDevice }) => {
  const page = await openKit(await openDevice(), "OpenedProducts");
  await button(page, "Plato").click();
  const dish = page.getByRole("dialog", { name: "Bandeja paisa" });
  // The button itself says how many extras are still missing, and can't be used until none are: 2,
  // then 1, then its usual name.
  expect(await button(dish, "Elige 2 adiciones").isDisabled()).toBe(true);
  await button(dish, "Ver fotos de Queso campesino").click();
  await page.getByRole("dialog", { name: "Imagen en pantalla completa" }).waitFor();
  await page.keyboard.press("Escape");
  const cheese = dish.getByRole("checkbox", { name: /^Queso/ });
  // Looking at an extra's photos mustn't choose it.
  expect(await cheese.isChecked()).toBe(false);
  await cheese.check();
  await button(dish, "Elige 1 adición").waitFor();
  await dish.getByRole("checkbox", { name: /^Arequipe/ }).check();
  await dish.getByText("$ 26.500", { exact: true }).waitFor();
  await button(dish, "Agregar al pedido").click();
  await expect.poll(() => page.getByLabel("Agregado").textContent()).toBe("1 × Bandeja paisa");
});

test("a finger that drags an opened product far enough down closes it", async ({ openDevice }) => {
  const page = await openKit(await openDevice(PHONE), "OpenedProducts");
  const finger = await createFinger(page);
  for (const isEditorial of [false, true]) {
    // The switch stays on once it is tapped, so the second round repeats the same pulls in the
    // other layout.
    if (isEditorial) await page.getByRole("switch", { name: "Revista" }).tap();
    await button(page, "Una foto").tap();
    const product = page.getByRole("dialog", { name: "Café de origen Nariño 500 g" });
    const photo = product.getByAltText("Imagen del producto");
    const top = async () => Math.round((await product.boundingBox())?.y ?? 0);
    const atRest = await top();
    await finger.pullDown(photo, 100);
    // A pull of 100 is too short: the product returns to where it was. Polls, since it takes a
    // moment to move back.
    await expect.poll(top).toBe(atRest);
    await finger.pullDown(photo, 170);
    await product.waitFor({ state: "detached" });
  }
});

test("an opened product leaves the catalog's header in its place", async ({ openDevice }) => {
  const page = await openKit(await openDevice(PHONE), "OpenedProducts");
  // Makes the page long enough to scroll and its header sticky. Ways of stopping the page behind a
  // dialog from scrolling can shift such a header.
  await page.addStyleTag({ content: "main { min-height: 300dvh } main > header { position: sticky; top: 0 }" });
  // A page behind a dialog can be hidden from the accessibility tree, where roles are looked up,
  // so hidden headings count too.
  const header = page.getByRole("heading", { name: "Componentes", includeHidden: true });
  const top = async () => Math.round((await header.boundingBox())?.y ?? 0);
  await page.getByRole("switch", { name: "Revista" }).tap();
  await page.evaluate(() => window.scrollTo(0, 120));
  const before = await top();
  await button(page, "Texto largo").tap();
  await page.getByRole("dialog").waitFor();
  expect(await top()).toBe(before);
});

test("where its code can't be had, a buyer stays in the catalog and can try again", async ({ openDevice }) => {
  const device = await openDevice(PHONE);
  const page = await openKit(device, "OpenedProducts");
  // The code for an opened product is a file of its own that is fetched when needed, so it can be
  // blocked after the catalog has loaded.
  const code = "**/ProductDetail-*.js";
  await device.route(code, (route) => route.abort());
  await button(page, "Una foto").tap();
  await page.getByText("No se pudo abrir").waitFor();
  await device.unroute(code);
  await button(page, "Reintentar").tap();
  await page.getByRole("dialog", { name: "Café de origen Nariño 500 g" }).waitFor();
});

/**
 * Without exact, Playwright would accept any button whose name contains the text, whatever its
 * case.
 */
const button = (place: Page | ReturnType<Page["getByRole"]>, name: string) =>
  place.getByRole("button", { name, exact: true });
