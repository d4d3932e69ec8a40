import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { openKit } from "./kitPage";

test("the inventory is a table where there is room for one, and cards elsewhere", async ({ openDevice }) => {
  const page = await openKit(await openDevice({ viewport: { width: 1440, height: 900 } }), "InventoryList");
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
  await expect.poll(measure).toBe("96 × 96");
  await page.getByRole("switch", { name: "Fotos verticales" }).click();
  await expect.poll(measure).toBe("72 × 96");
});

test("of 20,000 products those in sight are in the page, and the one that holds the focus", async ({ openDevice }) => {
  const page = await openKit(await openDevice({ viewport: { width: 1440, height: 900 } }), "InventoryList");
  await page.getByRole("radio", { name: "Muchos" }).click();
  const rows = listOf(page).locator("tbody tr");
  await rows.first().getByRole("button", { name: "Editar producto" }).focus();
  await listOf(page).evaluate((list) => list.scrollTo(0, list.scrollHeight));
  await expect.poll(() => rows.last().getAttribute("aria-rowindex")).toBe("20001");
  expect(await rows.count()).toBeLessThan(30);
  await page.keyboard.press("Enter");
  await expect
    .poll(() => page.getByLabel("Aviso del inventario", { exact: true }).textContent())
    .toMatch(/^Editar: Arroz/);
});

function listOf(page: Page) {
  return page.locator("[data-quorvi-inventory-list-layout]");
}
