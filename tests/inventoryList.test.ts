/*
 * Checks the inventory list by itself on a kit page, where radios and switches choose the sample
 * data and the photo format. It covers the change of layout, the photo sizes, the rows kept in the
 * page while scrolling and the area around the stock that reacts to a press. A labelled notice on
 * the kit page tells which action the list called.
 */
import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { openKit } from "./kitPage";

test("the inventory is a table where there is room for one, and cards elsewhere", async ({ openDevice }) => {
  const page = await openKit(await openDevice({ viewport: { width: 1440, height: 900 } }), "InventoryList");
  // The table needs 1040 pixels and gives way to cards one pixel below that. The width is set on
  // the list while the window stays at 1440, so the layout has to follow the list's own room.
  for (const [width, layout] of [
    [1040, "table"],
    [1039, "compact"],
  ] as const) {
    await listOf(page).evaluate((list, pixels) => {
      list.style.width = `${pixels}px`;
    }, width);
    await expect.poll(() => listOf(page).getAttribute("data-quorvi-inventory-list-layout")).toBe(layout);
    await listOf(page).getByText("Arepa de maíz x 5").waitFor();
  }
  await page.getByRole("radio", { name: "Sin productos" }).click();
  await listOf(page).getByText("No hay productos para mostrar.").waitFor();
});

test("the table's photos are large enough to know a product by, in the store's format", async ({ openDevice }) => {
  const page = await openKit(await openDevice({ viewport: { width: 1440, height: 900 } }), "InventoryList");
  const measure = () =>
    listOf(page)
      .getByRole("row", { name: /^Café de origen/ })
      .locator("img")
      .evaluate(({ clientWidth, clientHeight }) => `${clientWidth} × ${clientHeight}`);
  // Photos are square at first. The vertical format keeps the height of 96 and narrows the width
  // to 72, which is 3:4.
  await expect.poll(measure).toBe("96 × 96");
  await page.getByRole("switch", { name: "Fotos verticales" }).click();
  await expect.poll(measure).toBe("72 × 96");
});

test("of 20,000 products those in sight are in the page, and the one that holds the focus", async ({ openDevice }) => {
  const page = await openKit(await openDevice({ viewport: { width: 1440, height: 900 } }), "InventoryList");
  await page.getByRole("radio", { name: "Muchos" }).click();
  const rows = listOf(page).locator("tbody tr");
  // The focus is placed before scrolling, so that the first row has to outlast its move out of
  // sight.
  await rows.first().getByRole("button", { name: "Editar producto" }).focus();
  await listOf(page).evaluate((list) => list.scrollTo(0, list.scrollHeight));
  // The header counts as row 1, so the last of 20,000 products has index 20001.
  await expect.poll(() => rows.last().getAttribute("aria-rowindex")).toBe("20001");
  expect(await rows.count()).toBeLessThan(30);
  // Enter goes to the focused button. If its row had been removed, the notice wouldn't name the
  // first product.
  await page.keyboard.press("Enter");
  await expect
    .poll(() => page.getByLabel("Aviso del inventario", { exact: true }).textContent())
    .toMatch(/^Editar: Arroz/);
});

test("a press close to a product's stock shows where its units came from, and elsewhere opens the product", async ({
  openDevice,
}) => {
  const page = await openKit(await openDevice({ viewport: { width: 1440, height: 900 } }), "InventoryList");
  const stock = listOf(page).getByRole("button", { name: /^Ver stock de Café de origen/ });
  const { x, y } = await findPlace(stock);
  const told = page.getByLabel("Aviso del inventario", { exact: true });
  // Distances from the button's top left corner: 5 pixels to the left or 15 above still count as
  // the stock, and 30 to the left is part of the row.
  for (const [left, above, opened] of [
    [5, 0, "Ver stock"],
    [0, 15, "Ver stock"],
    [30, 0, "Abrir"],
  ] as const) {
    await page.mouse.click(x - left, y - above);
    await expect.poll(() => told.textContent()).toMatch(new RegExp(`^${opened}: Café de origen`));
  }
});

async function findPlace(element: Locator) {
  // An element that isn't visible has no box, and then the place is 0, 0.
  const { x = 0, y = 0 } = (await element.boundingBox()) ?? {};
  return { x, y };
}

function listOf(page: Page) {
  return page.locator("[data-quorvi-inventory-list-layout]");
}
