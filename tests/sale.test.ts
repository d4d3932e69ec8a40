/*
 * Sells through the till's own screens and checks the cart, the recorded sales and what stays in
 * sight. Most steps go through two helpers: one searches for a product and presses its button, the
 * other reads the number of lines and the total. Since the page changes after a click returns,
 * results are mostly polled rather than read once. Two tests open a second window in the same
 * browser context, so both windows share one local storage.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import type { SaleRecord } from "../src/sales/records/saleRecords";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { isInSight } from "./isInSight";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner, signIn } from "./signIn";

test("products fill the cart, which is right to the peso and survives a reload", async ({ page }) => {
  await signIn(page, await createOwner("counter@quorvi.test"));
  const add = (name: string) => addProduct(page, name);
  await add("Arroz 500 g");
  // Two quick presses must both count: with the one before they make three units, 3 x 2.600 =
  // 7.800 of the total below.
  await page.getByRole("button", { name: "Agregar Arroz 500 g al carrito" }).dblclick();
  await add("Gaseosa 1,5 L");
  const variants = page.getByRole("dialog", { name: "Configurar producto" });
  // The dialog has to stay open between the two presses, and Escape closes it before the next
  // product is searched.
  await variants.getByRole("button", { name: /Agregar.*Naranja/ }).dblclick();
  await page.keyboard.press("Escape");
  await add("Queso campesino");
  await page.getByLabel("Peso a vender (kg)").fill("0,375");
  await page.getByRole("dialog").getByRole("button", { name: "Agregar", exact: true }).click();

  // Lines are counted, not units: rice, soda and cheese make three, although five units and a
  // weight were added.
  await expect.poll(() => readCart(page)).toEqual({ lines: 3, total: "$\u00a030.550" });
  const otherWindow = await page.context().newPage();
  await otherWindow.goto("/login");
  await otherWindow.getByRole("button", { name: "Limpiar" }).click();
  await addProduct(otherWindow, "Azúcar 1 kg");
  await add("Arroz 500 g");
  await page.reload();
  // One more rice brings 30.550 to 33.150 and no new line. What the other window cleared and added
  // must not show up here, even after a reload has read the cart back from storage.
  await expect.poll(() => readCart(page)).toEqual({ lines: 3, total: "$\u00a033.150" });
  await otherWindow.reload();
  await expect.poll(() => readCart(otherWindow)).toMatchObject({ lines: 1 });
});

test("two windows with one cart that charge it at the same moment sell everything once", async ({ openTill }) => {
  const owner = await createOwner("two-windows@quorvi.test");
  const first = await openTill(owner);
  await addProduct(first, "Arroz 500 g");
  // The second window takes its cart from the saved draft, so it may open only once that draft is
  // in storage. Its two lines below are the rice from there and its own sugar.
  await first.waitForFunction(() => Object.keys(localStorage).some((key) => key.startsWith("quorvi-pos-cart-draft")));
  const second = await first.context().newPage();
  await second.goto("/login");
  await addProduct(second, "Azúcar 1 kg");
  await expect.poll(() => readCart(second)).toMatchObject({ lines: 2 });

  const windows = [first, second];
  const charge = async (window: Page) => {
    const button = window.getByRole("button", { name: "Procesar" });
    // Clicking from within the page skips Playwright's own waiting and mouse moves, which brings
    // the two presses as close together as possible.
    await button.evaluate((element: HTMLButtonElement) => element.click());
    await window.getByText(/^(Venta )?QV-/).waitFor();
  };
  await Promise.all(windows.map(charge));
  // Either window may end up with something left in its cart. That is charged too, one window
  // after the other, so the check below holds however the two presses were ordered.
  for (const window of windows) if ((await readCart(window)).lines > 0) await charge(window);

  const cloud = await openOwnerCloud(owner);
  const listSold = async () => {
    const sales = (await cloud.list("sales")) as unknown as SaleRecord[];
    // The units of all sales go into one sorted list, as neither the number of sales nor their
    // order is fixed. Rice sold twice would appear as two entries, or as one with a 2.
    return sales.flatMap(({ items }) => items.map(({ quantity, name }) => `${quantity} ${name}`)).sort();
  };
  await expect.poll(listSold, ONE_STEP).toEqual(["1 Arroz 500 g", "1 Azúcar 1 kg"]);
});

test("on a phone the search does all that the panel does", async ({ openTill }) => {
  const page = await openTill(await createOwner("pocket@quorvi.test"), PHONE);
  await page.getByRole("button", { name: "Buscar", exact: true }).tap();
  const sheet = page.getByRole("dialog", { name: "Buscar producto" });
  await sheet.getByRole("button", { name: /^Agua 600 ml/ }).tap();
  await sheet.getByRole("button", { name: /^Aguacate/ }).tap();
  await page.goBack();
  // One water at 2.200 and one avocado at 4.500 make 6.700.
  await expect.poll(() => readCart(page)).toEqual({ lines: 2, total: "$\u00a06.700" });
});

test("what is told after a sale covers nothing that the next one needs", async ({ openTill }) => {
  const page = await openTill(await createOwner("told-sale@quorvi.test"));
  const wideScreen = { width: 1280, height: 800 };
  for (const viewport of [PHONE.viewport, wideScreen]) {
    // The product is added at the wide size, where the panel and its buttons are at hand, and only
    // then does the screen get the size to be checked.
    await page.setViewportSize(wideScreen);
    await addProduct(page, "Arroz 500 g");
    await page.setViewportSize(viewport);
    // The wait begins before the press, so a notice that is shown only for a moment isn't missed.
    const covered = page.waitForFunction(listCoveredButtons, "");
    await page.getByRole("button", { name: "Procesar" }).click();
    expect(await (await covered).jsonValue()).toEqual([]);
    await page.getByText("Carrito vacío").waitFor();
  }

  // Notices that a page shows when it opens must not cover anything, either.
  await page.setViewportSize({ width: 820, height: 1_180 });
  await page.getByRole("complementary").getByRole("button", { name: "Finanzas" }).click();
  const covered = await page.waitForFunction(listCoveredButtons, "Finanzas actualizadas.");
  expect(await covered.jsonValue()).toEqual([]);
  await page.setViewportSize(PHONE.viewport);
  const onPhone = await page.waitForFunction(listCoveredButtons, "Finanzas actualizadas.");
  expect(await onPhone.jsonValue()).toEqual([]);
});

/** Runs in the page. Lists the controls and amounts that the notice covers, or returns nothing while there is no such notice. */
function listCoveredButtons(text: string): (string | null)[] | undefined {
  const notice = document.querySelector(".quorvi-top-banner");
  // Returning nothing makes waitForFunction ask again. An empty list does count as an answer, so a
  // notice that covers nothing ends the wait as well.
  if (!notice?.textContent.includes(text)) return;
  const { left, right, top, bottom } = notice.getBoundingClientRect();
  const pressed = [...document.querySelectorAll("button, input, .tabular-nums")].filter((element) => {
    const place = element.getBoundingClientRect();
    // Two boxes overlap if each begins before the other ends, both across and down. Edges that
    // only touch don't count: with a notice that ends at 56, a button that starts at 56 is free.
    const isBelow = place.left < right && place.right > left && place.top < bottom && place.bottom > top;
    return isBelow && element.checkVisibility({ visibilityProperty: true });
  });
  return pressed.map((element) => element.getAttribute("aria-label") ?? element.textContent);
}

test("a long cart shows what was added last and, above a phone's keyboard, what is being counted", async ({
  openTill,
}) => {
  const page = await openTill(await createOwner("long-cart@quorvi.test"), PHONE);
  await page.getByRole("button", { name: "Buscar", exact: true }).tap();
  const search = page.getByRole("dialog", { name: "Buscar producto" });
  // The order matters: Huevo AA is added last and must be in sight first, while Tinto is the one
  // counted later. The names go into a pattern as they are, so they can't hold characters with a
  // meaning there.
  const names = ["Aguacate", "Arroz 500 g", "Azúcar 1 kg", "Panela 500 g", "Sal 500 g", "Tinto", "Huevo AA"];
  for (const name of names) {
    await search.getByLabel("Buscar producto").fill(name);
    await search.getByRole("button", { name: new RegExp(`^${name}`) }).tap();
  }
  await page.goBack();
  const amountOf = (name: string) => page.getByLabel(`Cantidad de ${name}`);
  await expect.poll(() => isInSight(amountOf("Huevo AA"))).toBe(true);

  await amountOf("Tinto").tap();
  // Playwright opens no on-screen keyboard, so a lower viewport stands in for the room that one
  // leaves.
  await page.setViewportSize({ ...PHONE.viewport, height: 370 });
  await expect.poll(() => isInSight(amountOf("Tinto"))).toBe(true);

  // The list returns to where it was before somebody searched for a customer.
  await page.getByLabel("Cliente", { exact: true }).tap();
  await page.keyboard.press("Escape");
  await page.getByLabel("Cliente", { exact: true }).blur();
  await page.setViewportSize(PHONE.viewport);
  await page.getByRole("button", { name: "Cotizar" }).waitFor();
  await expect.poll(() => isInSight(amountOf("Huevo AA"))).toBe(true);
});

async function addProduct(page: Page, name: string): Promise<void> {
  await page.getByLabel("Buscar producto").first().fill(name);
  // For a product with variants or a weight this press only opens a dialog, which the caller has
  // to complete.
  await page.getByRole("button", { name: `Agregar ${name} al carrito` }).click();
}

/**
 * The count returns at once, with 0 if there is no list yet, while the total is waited for. The
 * two are read one after the other, so a cart that is still changing should be polled.
 */
async function readCart(page: Page) {
  return {
    lines: await page.getByRole("list", { name: "Carrito" }).getByRole("listitem").count(),
    total: await page.getByRole("status", { name: "Total" }).textContent(),
  };
}
