/*
 * Checks the way from a figure to the records behind it, and the way the account cards answer to
 * touch. The first test writes two sales to the cloud, opens the history from the month's profit,
 * narrows it to one customer and goes down to the sale and its buyer, then closes each layer to
 * find the one below still there. The second needs no cloud: it opens a kit page and moves a
 * simulated finger over the cards and their list.
 */
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { createFinger } from "./finger";
import { openKit } from "./kitPage";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("from a month's profit to one of its sales, to who bought it, and back", async ({ openTill }) => {
  const owner = await createOwner("sales-history@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const marta = (await cloud.list("customers")).find(({ name }) => name === "Marta Rincón");
  const sale = {
    storeId: "la-esquina",
    date: new Date().toISOString(),
    status: "completed",
    paymentMethod: "Efectivo",
  };
  // Two cakes at 50,000 make 100,000. The discount of 10% takes off 10,000, which leaves the total
  // of 90,000, and the cost of 40,000 leaves a profit of 50,000.
  const items = [{ name: "Torta de zanahoria", price: 50_000, cost: 20_000, quantity: 2 }];
  const discount = { discountAmount: 10_000, discountPercent: 10 };
  const customer = { customerId: String(marta?.id), customerName: "Marta Rincón" };
  const cake = { ...sale, ...customer, ...discount, id: "torta", orderNumber: "QV-TORTA", items, total: 90_000 };
  await cloud.write("sales", "torta", cake);
  // This sale has no customer, so the filter below must drop it.
  await cloud.write("sales", "pan", { ...sale, id: "pan", orderNumber: "QV-PAN", items: [], total: 4_000 });

  const page = await openTill(owner);
  await page.getByRole("button", { name: "Finanzas", exact: true }).click();
  await page.getByRole("button", { name: /^Ganancias del mes/ }).click();
  const history = page.getByRole("dialog", { name: "Historial de Ventas" });
  // Shows that the unfiltered list has arrived, so that its shrinking later is the filter's doing.
  await history.getByRole("row").filter({ hasText: "QV-PAN" }).waitFor();
  await history.getByRole("button", { name: "Filtrar" }).click();
  // Written without the accent, it must still find "Rincón".
  await history.getByLabel("Cliente").fill("rincon");
  // Two rows stand for one sale, as the "1" in the summary below confirms.
  await expect.poll(() => history.getByRole("row").count(), ONE_STEP).toBe(2);
  await expect
    .poll(() => history.getByRole("definition").allTextContents())
    .toEqual(["1", "$\u00a090.000", "$\u00a050.000"]);
  // Going back closes the filter's fields but must keep the filter, which the button then counts.
  await page.goBack();
  await history.getByLabel("Cliente").waitFor({ state: "detached" });
  await history.getByRole("button", { name: "Filtrar (1)" }).waitFor();

  await history.getByRole("button", { name: "QV-TORTA" }).click();
  await history.getByRole("button", { name: "Ver detalles" }).click();
  const detail = page.getByRole("dialog", { name: "Detalle de venta" });
  await detail.getByText("10% - $\u00a010.000").waitFor();
  await detail.getByRole("button", { name: "Marta Rincón" }).click();
  await page.getByRole("region", { name: "Información del cliente" }).getByRole("button", { name: "Cerrar" }).click();
  await detail.waitFor();
  // Takes away the sale's detail alone. The history under it has to stay.
  await page.goBack();
  await detail.waitFor({ state: "detached" });
  await history.waitFor();
});

test("a finger brings the next account, and puts them in an order that the phone keeps", async ({ openDevice }) => {
  const page = await openKit(await openDevice(PHONE), "FinancesOfAStore");
  const finger = await createFinger(page);
  const cards = page.getByRole("region", { name: "Cuentas financieras" });
  const seen = cards.getByRole("article");
  await page.getByText("1 de 4").waitFor();
  // Too short a swipe: the same card must stay. The longer one below brings the next.
  await finger.swipe(cards, -30);
  expect(await seen.getAttribute("aria-label")).toBe("Saldo contra entrega");
  await finger.swipe(cards, -80);
  await page.getByText("2 de 4").waitFor();
  expect(await seen.getAttribute("aria-label")).toBe("Efectivo");

  await page.getByRole("button", { name: "Abrir lista de cuentas" }).click();
  const entries = page.getByRole("menu", { name: "Cuentas disponibles" }).getByRole("menuitemradio");
  // A long press on the last entry turns on the reordering, and the finger stays down until the
  // lift below.
  await finger.press(entries.last());
  await page.locator("[data-quorvi-filter-reorder-mode=true]").waitFor();
  await finger.moveTo(entries.first(), { fromBottom: 40 });
  // The entry has to take its new place while the finger still holds it.
  await expect.poll(() => entries.first().textContent()).toBe("Tarjeta / pasarela");
  await finger.lift();
  await page.reload();
  // After the reload nothing is left of the page's own state, so the order must have been stored
  // on the device.
  await expect.poll(() => seen.getAttribute("aria-label")).toBe("Tarjeta / pasarela");
});
