/*
 * Tries the side menu and the bottom bar with touch gestures on a phone-sized page of the kit. The
 * finger helper splits a gesture into press, move and lift, so the tests can look at the page
 * while the finger is still down. Reordering takes two gestures: a long press that starts the
 * arranging, then a drag by a handle.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { createFinger } from "./finger";
import { openKit } from "./kitPage";

/**
 * Names given as text must match in full, so that "Inventario" doesn't also find the buttons whose
 * names merely contain it.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name, exact: true });

test("a long press lets a person arrange the side menu: Escape drops the new order, Listo keeps it", async ({
  openDevice,
}) => {
  const page = await openKit(await openDevice(PHONE), "NavigationBars");
  const finger = await createFinger(page);
  const menu = page.getByRole("navigation", { name: "Menú", exact: true });
  const entries = menu.getByRole("listitem");
  // A function, so that a poll reads the order anew each time.
  const first = () => entries.first().textContent();
  const banner = page.locator('[data-quorvi-menu-reorder-banner="true"]');
  // The first press only opens the arranging and has to be lifted before the handle can be taken.
  // The new order is checked before the second lift, as the entries must already move under the
  // finger.
  const arrange = async () => {
    await finger.press(menu.getByRole("button", { name: "Inventario" }));
    await banner.waitFor();
    await finger.lift();
    await finger.press(entries.filter({ hasText: "Inventario" }).getByRole("button", { name: "Arrastrar seccion" }));
    await finger.moveTo(entries.first());
    await expect.poll(first).toBe("Inventario");
    await finger.lift();
  };

  await button(page, "Abrir el menú").tap();
  await arrange();
  await page.keyboard.press("Escape");
  await banner.waitFor({ state: "detached" });
  // Escape brings back the order from before the drag, which also lets arrange run a second time
  // from the same start.
  expect(await first()).toBe("Ventas");

  await arrange();
  await button(page, "Listo").tap();
  await banner.waitFor({ state: "detached" });
  // The reload shows that the order was stored and not just kept in the open page. It also closes
  // the menu, which has to be opened again.
  await page.reload();
  await button(page, "Abrir el menú").tap();
  expect(await first()).toBe("Inventario");
});

test("the side menu opens a page with a tap, and goes with a swipe or with back", async ({ openDevice }) => {
  const page = await openKit(await openDevice(PHONE), "NavigationBars");
  const finger = await createFinger(page);
  const menu = page.getByRole("navigation", { name: "Menú", exact: true });
  const orders = menu.getByRole("button", { name: /^Pedidos/ });
  // The tap comes first and makes this the current page. The swipe begins on the same entry and
  // must close the menu without choosing anything, as must going back; the check after the loop
  // sees that the page is still current.
  const leave = [() => orders.tap(), () => finger.swipe(orders, -120), () => page.goBack()];
  for (const close of leave) {
    await button(page, "Abrir el menú").tap();
    await orders.waitFor();
    await close();
    await menu.waitFor({ state: "hidden" });
  }
  await button(page, "Abrir el menú").tap();
  expect(await orders.getAttribute("aria-current")).toBe("page");
});

test("a menu that is longer than the screen scrolls under the finger", async ({ openDevice }) => {
  // The viewport replaces the phone's own, to make the screen lower than the menu.
  const page = await openKit(await openDevice({ ...PHONE, viewport: { width: 360, height: 420 } }), "NavigationBars");
  const finger = await createFinger(page);
  const menu = page.getByRole("navigation", { name: "Menú", exact: true });
  await button(page, "Abrir el menú").tap();
  const entries = menu.getByRole("listitem");
  await finger.press(entries.nth(4).getByRole("button"));
  // The finger goes from the fifth entry up to the first, one entry at a time. Dragging upwards
  // moves the content up, so scrollTop grows.
  for (const above of [3, 2, 1, 0]) await finger.moveTo(entries.nth(above));
  await finger.lift();
  // On so low a screen all of it scrolls, with what stands below the pages.
  await expect.poll(() => menu.locator("..").evaluate((column) => column.scrollTop)).toBeGreaterThan(40);
});

test("a long press on the bottom bar offers to change it, and the finished bar stays", async ({ openDevice }) => {
  const page = await openKit(await openDevice(PHONE), "NavigationBars");
  const finger = await createFinger(page);
  await page.getByRole("switch", { name: "Barra inferior" }).check();
  const bar = page.getByRole("navigation", { name: "Navegación principal móvil" });
  const readBar = () =>
    bar
      .getByRole("listitem")
      .getByRole("button")
      .evaluateAll((all) => all.map((it) => it.ariaLabel));

  await finger.press(bar.getByRole("button", { name: "Inventario" }));
  // The finger may lift only after the cue is confirmed; an earlier lift would be no long press.
  await page.locator('[data-quorvi-bottom-nav-edit-cue][data-quorvi-long-press-cue-state="confirmed"]').waitFor();
  await finger.lift();
  await button(page, "Editar").tap();
  await finger.press(button(page, "Arrastrar Finanzas"));
  // Finanzas is dropped at the front, and Inventario is then taken out in the list of shortcuts.
  // That leaves Finanzas, Pedidos and Carrito, in this order.
  await finger.moveTo(bar.getByRole("listitem").first());
  await finger.lift();
  await button(page, "Añadir o quitar accesos").tap();
  await button(page, "Inventario").tap();
  await button(page, "Volver a ordenar").tap();
  await button(page, "Terminar edición").tap();
  await page.getByText("Accesos de la barra actualizados").waitFor();
  expect(await readBar()).toEqual(["Finanzas", "Pedidos", "Carrito"]);
});

test("a long press on the bar's menu button opens the menu to be arranged", async ({ openDevice }) => {
  const page = await openKit(await openDevice(PHONE), "NavigationBars");
  const finger = await createFinger(page);
  await page.getByRole("switch", { name: "Barra inferior" }).check();
  await finger.press(page.getByRole("button", { name: /^Abrir menú/ }));
  // The menu must be ready for arranging while the finger is still down, and must stay so after
  // the lift. count() doesn't wait, so this wait also has to come before it.
  await button(page, "Listo").waitFor();
  await finger.lift();
  expect(await button(page, "Arrastrar seccion").count()).toBeGreaterThan(5);
});
