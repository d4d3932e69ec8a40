import type { Page } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { createFinger } from "./finger";
import { createRestaurantOwner } from "./openKitchen";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("on a tablet the whole menu opens over the sale, which stays as it is", async ({ openTill }) => {
  const page = await openTill(await createOwner("tablet@quorvi.test"), { viewport: { width: 820, height: 1_180 } });
  const cart = page.getByRole("region", { name: "Venta" });
  await cart.waitFor();
  // Positions are rounded, since a pixel that is split between two neighbours may go to either.
  const findPlace = async () => Object.values((await cart.boundingBox()) ?? {}).map(Math.round);
  const place = await findPlace();
  const open = page.getByRole("button", { name: "Expandir menú lateral" });
  const entry = page.getByText("Estado de encargos");
  const leave = [() => page.mouse.click(700, 600), () => page.keyboard.press("Escape"), () => page.goBack()];
  for (const close of leave) {
    await open.click();
    await expect.poll(async () => (await entry.boundingBox())?.width).toBeGreaterThan(100);
    expect(await findPlace()).toEqual(place);
    await close();
    await open.waitFor();
  }

  await page.setViewportSize({ width: 1_180, height: 820 });
  await expect.poll(async () => (await page.getByRole("main").boundingBox())?.x).toBe(288);
  await expect.poll(() => listMisfits(page)).toEqual([]);

  // The size of a laptop's window at a zoom of 200 %.
  await page.setViewportSize({ width: 683, height: 384 });
  for (const name of [/Efectivo/, "Procesar"]) {
    const button = cart.getByRole("button", { name });
    await expect.poll(() => button.evaluate(showsWhole)).toBe(true);
  }
  // Typed more slowly than a code reader would.
  await page.keyboard.type("panela", { delay: 110 });
  await page
    .getByRole("dialog")
    .getByRole("button", { name: /^Panela 500 g/ })
    .waitFor();
  for (const key of ["Enter", "Escape"]) await page.keyboard.press(key);
  await cart.getByLabel("Cantidad de Panela 500 g").waitFor();

  // Beside the menu each part scrolls by itself, and never the page, which would push its own top out of sight.
  await page.setViewportSize({ width: 800, height: 360 });
  await expect.poll(() => page.evaluate(() => document.documentElement.scrollHeight)).toBe(360);
});

/** Scrolls the list alone to its end, as a finger does, and returns true when nothing covers its last entry. */
function endsListInSight(entry: Element): boolean {
  entry.parentElement?.scrollTo({ top: entry.parentElement.scrollHeight });
  const { x, y, width, height } = entry.getBoundingClientRect();
  return entry.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}

/** Scrolls to the element and returns true when nothing covers it. */
function showsWhole(element: Element): boolean {
  element.scrollIntoView({ block: "nearest" });
  const { x, width, top, bottom } = element.getBoundingClientRect();
  return [top + 2, bottom - 2].every((y) => element.contains(document.elementFromPoint(x + width / 2, y)));
}

test("with large letters and endless words a small phone shows everything whole", async ({ openTill }) => {
  const page = await openTill(await createOwner("large-letters@quorvi.test"), PHONE);
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  // The Android application also uses the area under the phone's own bars.
  const bars = "--quorvi-native-safe-top: 32px; --quorvi-native-safe-bottom: 48px";
  await page.addStyleTag({ content: `html { font-size: 150%; ${bars} }` });
  const findEdges = async (name: string) => {
    const { y = 0, height = 0 } = (await button(name).boundingBox()) ?? {};
    return { top: y, bottom: y + height };
  };
  expect((await findEdges("Mas acciones de venta")).top).toBeGreaterThan(32);
  const menu = await findEdges("Abrir menú");
  expect((await findEdges("Procesar")).bottom).toBeLessThan(menu.top);
  expect(menu.bottom).toBeLessThanOrEqual(PHONE.viewport.height - 48);
  await button("Buscar").tap();
  await page.getByRole("button", { name: /^Aceite de girasol/ }).tap();
  await expect.poll(() => listMisfits(page)).toEqual([]);
  await button("Cerrar búsqueda").tap();

  await button("Mas acciones de venta").tap();
  await page.getByText("Añadir nota").tap();
  await page
    .getByLabel("Nota para este pedido")
    .fill(`https://ejemplo.com/${"muy-largo/".repeat(12)}${"x".repeat(80)}`);
  await button("Guardar").tap();
  await button("Mas acciones de venta").tap();
  await page.getByText("Añadir nota (activa)").waitFor();
  await expect.poll(() => listMisfits(page)).toEqual([]);
  await page.goBack();

  await button(/devuelta/i).tap();
  await page.getByLabel("Recibido", { exact: true }).fill("50000000");
  await expect.poll(() => listMisfits(page)).toEqual([]);
  await button("Abrir menú").tap();
  await page.getByTitle("Cambiar perfil operativo").waitFor();
  await expect.poll(() => listMisfits(page)).toEqual([]);
  await page.getByTitle("Cambiar perfil operativo").tap();
  await button("Bloquear perfil").waitFor();
  await expect.poll(() => listMisfits(page)).toEqual([]);
});

test("with letters twice as large a phone's shortcuts and its first article can be pressed, and all over a counter's products", async ({
  openTill,
}) => {
  const owner = await createOwner("twice-as-large@quorvi.test");
  const phone = await openTill(owner, PHONE);
  await enlargeLetters(phone);
  const shortcuts = phone.getByRole("navigation", { name: "Navegación principal móvil" });
  const shortcut = shortcuts.getByRole("button", { name: "Finanzas", exact: true });
  await expect.poll(async () => (await shortcut.boundingBox())?.width).toBeGreaterThanOrEqual(36);
  await phone.getByRole("button", { name: "Buscar", exact: true }).tap();
  await phone.getByRole("button", { name: /^Aguacate/ }).tap();
  await phone.getByRole("button", { name: "Cerrar búsqueda", exact: true }).tap();
  await expect.poll(() => phone.getByLabel("Cantidad de Aguacate").evaluate(isInReach)).toBe(true);

  const counter = await openTill(owner, { viewport: { width: 1_280, height: 800 } });
  await enlargeLetters(counter);
  for (const name of [/^Listas/, "Cotiza Envio"]) {
    await expect.poll(() => counter.getByRole("button", { name }).evaluate(isInReach)).toBe(true);
  }
});

/** As in the browser's settings: what asks for the window's width in letters follows, too. */
async function enlargeLetters(page: Page): Promise<void> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Page.setFontSizes", { fontSizes: { standard: 32 } });
}

/** Returns true when nothing covers the element's middle, without scrolling. */
function isInReach(element: Element): boolean {
  const { x, y, width, height } = element.getBoundingClientRect();
  return element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}

test("on a phone that lies on its side every page can be chosen, and the menu put in order", async ({ openTill }) => {
  const viewport = { width: 640, height: 360 };
  const page = await openTill(await createOwner("on-its-side@quorvi.test"), { ...PHONE, viewport });
  await page.getByRole("combobox", { name: /Cliente/ }).tap();
  const lastCustomer = page.getByRole("listbox", { name: "Clientes" }).getByRole("option").last();
  await expect.poll(() => lastCustomer.evaluate(endsListInSight)).toBe(true);
  await page.keyboard.press("Escape");

  const menu = page.getByRole("navigation", { name: "Menú", exact: true });
  const entry = (name: RegExp) => menu.getByRole("button", { name });
  await page.getByRole("button", { name: "Abrir menú", exact: true }).tap();
  for (const name of [/^Finanzas/, /^Ventas/]) await expect.poll(() => entry(name).evaluate(showsWhole)).toBe(true);

  const finger = await createFinger(page);
  await finger.press(entry(/^Ventas/));
  const done = page.getByRole("button", { name: "Listo" });
  await done.waitFor();
  await finger.lift();
  const lastHandle = entry(/^Arrastrar seccion/).last();
  await expect.poll(() => lastHandle.evaluate(showsWhole)).toBe(true);
  // It stays in sight, however far down somebody is.
  expect((await done.boundingBox())?.y).toBeGreaterThanOrEqual(0);
});

test("on a phone the titles of all pages stand at one place, and what can be done there fits", async ({ openTill }) => {
  const page = await openTill(await createOwner("page-heads@quorvi.test"), PHONE);
  const pages = {
    Pedidos: "Pedidos",
    "Estado de encargos": "Estado de encargos",
    Inventario: "Inventario",
    Proveedores: "Proveedores",
    Finanzas: "Panel Financiero",
    Administración: "Administración general",
  };
  const places = new Set<string>();
  for (const [entry, title] of Object.entries(pages)) {
    await page.getByRole("button", { name: "Abrir menú", exact: true }).tap();
    await page.getByRole("complementary").getByRole("button", { name: entry }).tap();
    const heading = page.getByRole("heading", { name: title, exact: true, level: 1 });
    const { x, y } = (await heading.boundingBox()) ?? {};
    places.add(`${x}, ${y}`);
    await expect.poll(() => listMisfits(page, "main header")).toEqual([]);
  }
  expect([...places]).toHaveLength(1);
});

test("with large letters a restaurant's finances show every amount whole", async ({ openTill }) => {
  const page = await openTill(await createRestaurantOwner("whole-amounts@quorvi.test"), PHONE);
  await page.addStyleTag({ content: "html { --quorvi-text-scale: 1.3 !important }" });
  await page.getByRole("button", { name: "Abrir menú", exact: true }).tap();
  await page.getByRole("complementary").getByRole("button", { name: "Caja y resultados" }).tap();
  await page.getByRole("region", { name: "Cobros del período" }).getByText("$").waitFor();
  await expect.poll(() => page.getByRole("main").evaluate(listBrokenAmounts)).toEqual([]);
});

test("on a phone the window of a purchase stays as wide as the screen, whatever its drawer has paid for", async ({
  openTill,
}) => {
  const owner = await createRestaurantOwner("paid-before@quorvi.test");
  const payout = { drawerPurpose: "purchase", note: "Pescado de la plaza de mercado", amount: 50_000 };
  const now = new Date().toISOString();
  const common = { id: "payout", storeId: "el-fogon", date: now, updatedAt: now };
  await (await openOwnerCloud(owner)).write("finances", "payout", { ...common, ...payout });
  const page = await openTill(owner, PHONE);
  await page.getByRole("button", { name: "Abrir menú", exact: true }).tap();
  await page.getByRole("complementary").getByRole("button", { name: "Compras e insumos" }).tap();
  await page.getByRole("button", { name: "Acciones de compras y proveedores" }).tap();
  await page.getByRole("menuitem", { name: "Registrar compra de insumos" }).tap();
  await page.getByRole("button", { name: /No ha salido de la caja/ }).tap();
  await page.getByRole("button", { name: /^Ya salió de la caja: Pescado/ }).tap();
  await page.getByRole("button", { name: /Ya salió de la caja: Pescado/ }).waitFor();
  await expect.poll(() => listMisfits(page, "[role=dialog]")).toEqual([]);
});

/** Lists amounts that go on in the next line, or end at the edge of what holds them: each reads as another one. */
function listBrokenAmounts(place: Element): string[] {
  const texts = document.createTreeWalker(place, NodeFilter.SHOW_TEXT);
  const broken: string[] = [];
  while (texts.nextNode()) {
    const { data = "", parentElement: holder } = texts.currentNode as Text;
    const amount = /\$\s?\d[\d.]*/.exec(data);
    if (!amount || !holder) continue;
    const range = document.createRange();
    range.setStart(texts.currentNode, amount.index);
    range.setEnd(texts.currentNode, amount.index + amount[0].length);
    const isCut = holder.scrollWidth > holder.clientWidth + 1 && getComputedStyle(holder).overflowX === "hidden";
    if (isCut || range.getClientRects().length > 1) broken.push(data);
  }
  return broken;
}

/** Lists elements that reach beyond the screen's edge, and texts that are cut without an ellipsis. */
function listMisfits(page: Page, place = "body"): Promise<string[]> {
  return page.evaluate((selector) => {
    const shown = [...document.querySelectorAll<HTMLElement>(selector)].filter(
      (element) => element.checkVisibility({ visibilityProperty: true }) && element.clientWidth > 1,
    );
    // A number on a button's corner doesn't cut the button's text, so it is hidden for the measurement.
    const measureText = (element: HTMLElement) => {
      const marks = element.querySelectorAll<HTMLElement>(":scope > .absolute");
      for (const mark of marks) mark.style.display = "none";
      const { scrollWidth } = element;
      for (const mark of marks) mark.style.display = "";
      return scrollWidth;
    };
    const misfits = shown.filter((element) => {
      const { left, right } = element.getBoundingClientRect();
      const isCut = measureText(element) > element.clientWidth + 1 && getComputedStyle(element).textOverflow === "clip";
      return left < -1 || right > innerWidth + 1 || isCut;
    });
    return misfits.map(({ tagName, ariaLabel, textContent }) => `${tagName}: ${ariaLabel ?? textContent}`);
  }, `${place} :is(button, input, fieldset, p, h1, h2, output)`);
}
