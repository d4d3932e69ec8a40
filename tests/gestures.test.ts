import type { BrowserContext } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { createFinger } from "./finger";
import { openKit } from "./kitPage";

test("a row dragged by its handle moves once, at the release", async ({ openDevice }) => {
  const { page, finger } = await openGestures(await openDevice(PHONE));
  const rows = page.getByRole("list", { name: "Tareas" }).getByRole("listitem");
  const moves = page.getByLabel("Movimientos", { exact: true });
  await finger.press(page.getByRole("button", { name: "Mover Coser" }));
  await finger.moveTo(rows.nth(0));
  await expect.poll(() => moves.textContent()).toBe("Moviendo: Coser");
  await finger.lift();
  await expect.poll(() => rows.first().textContent()).toBe("Coser");
  expect(await moves.textContent()).toBe("1");
});

test("Escape puts the dragged row back", async ({ openDevice }) => {
  const { page, finger } = await openGestures(await openDevice(PHONE));
  const rows = page.getByRole("list", { name: "Tareas" }).getByRole("listitem");
  const readRows = () =>
    rows.evaluateAll((all) => all.map((row) => [row.textContent, row.getAttribute("style") || ""]));
  const before = await readRows();
  await finger.press(page.getByRole("button", { name: "Mover Coser" }));
  await finger.moveTo(rows.first());
  await expect.poll(readRows).not.toEqual(before);
  await page.keyboard.press("Escape");
  await finger.lift();
  await expect.poll(() => page.getByLabel("Movimientos", { exact: true }).textContent()).toBe("0");
  expect(await readRows()).toEqual(before);
});

test("a row dragged to the edge scrolls the list under it, and can be dropped at its end", async ({ openDevice }) => {
  const { page, finger } = await openGestures(await openDevice(PHONE));
  const list = page.getByRole("list", { name: "Tareas" });
  await finger.press(page.getByRole("button", { name: "Mover Comprar cinta" }));
  await finger.moveTo(list, { fromBottom: 4 });
  await expect.poll(() => list.evaluate((it) => it.scrollHeight - it.clientHeight - it.scrollTop)).toBeLessThan(1);
  await finger.lift();
  await expect.poll(() => list.getByRole("listitem").last().textContent()).toBe("Comprar cinta");
});

test("the arrow keys move a row, keep the focus and tell its new place", async ({ openDevice }) => {
  const { page } = await openGestures(await openDevice());
  const handle = page.getByRole("button", { name: "Mover Coser" });
  await handle.focus();
  await page.keyboard.press("ArrowDown");
  await page.getByRole("status").getByText("Posición 4 de 7").waitFor({ state: "attached" });
  await page.keyboard.press("ArrowUp");
  await page.getByRole("status").getByText("Posición 3 de 7").waitFor({ state: "attached" });
  expect(await handle.evaluate((element) => element === document.activeElement)).toBe(true);
});

test("a held filter is dragged to its place, which the device keeps", async ({ openDevice }) => {
  const { page, finger } = await openGestures(await openDevice(PHONE));
  const filters = page.getByRole("toolbar", { name: "Estado" }).getByRole("button");
  await finger.press(filters.nth(0));
  await page.locator("[data-quorvi-reorder-overlay]").waitFor();
  await finger.moveTo(filters.nth(1), { fromRight: 4 });
  await expect.poll(() => filters.nth(0).textContent()).toBe("Por pagar");
  await finger.lift();
  await page.locator("[data-quorvi-filter-reorder-mode=false]").waitFor();
  expect(await filters.and(page.locator("[aria-pressed=true]")).count()).toBe(0);
  await page.reload();
  await expect.poll(() => filters.nth(1).textContent()).toBe("Nuevos");
});

test("a swipe shows the next filter; at the end of the strip it changes nothing, and opens no order", async ({
  openDevice,
}) => {
  const { page, finger } = await openGestures(await openDevice(PHONE));
  const filter = (name: string) => page.getByRole("button", { name, exact: true });
  const order = page.getByRole("list", { name: "Pedidos" }).getByRole("button", { name: "Ana" });
  const isChosen = (name: string) => expect.poll(() => filter(name).getAttribute("aria-pressed")).toBe("true");
  await filter("Enviados").tap();
  await isChosen("Enviados");
  await finger.swipe(order, -80);
  await isChosen("Entregados");
  // Simulates browsers that send a click after a swipe.
  await order.evaluate((element: HTMLElement) => addEventListener("touchend", () => element.click(), { once: true }));
  await finger.swipe(order, -80);
  expect(await page.getByLabel("Pedido abierto", { exact: true }).textContent()).toBe("");
  await isChosen("Entregados");
  const strip = page.getByRole("toolbar", { name: "Estado" });
  const before = await strip.evaluate((element) => element.scrollLeft);
  await finger.swipe(filter("Entregados"), 80);
  await expect.poll(() => strip.evaluate((element) => element.scrollLeft)).toBeLessThan(before);
  await isChosen("Entregados");
});

async function openGestures(device: BrowserContext) {
  const page = await openKit(device, "LongPressRows", "ReorderableRows", "SwipeableFilters");
  return { page, finger: await createFinger(page) };
}
