/*
 * Kills real browsers in the middle of their work and starts them again on the same profile
 * folder, to see what the device's database kept. One test does this to sales at random moments on
 * several tills at once, the other to a debt's payment made without a network. After each cut
 * during a sale, the records are read straight from IndexedDB and compared with each other, and
 * the sale is then completed if it was lost. The folder has to outlive each kill, and is removed
 * at the end.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, inject, test } from "vitest";
import { answerInvitations } from "./answeredInvitations";
import { type KillableBrowser, startKillableBrowser } from "./killableBrowser";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner, signIn } from "./signIn";

/**
 * Each name gets its own owner and browser folder, so the tills can run side by side without
 * sharing a database.
 */
const TILLS = ["norte", "sur", "centro", "playa"];
/**
 * A till starts its browser once and again after each cut, so 4 tills with 1 + 5 starts make 24.
 */
const CUTS = 5;
/** The power is cut within this time after the press: before, while or after the device writes the sale. */
const LONGEST_WAIT_MS = 40;
const PRODUCT = "Arroz 500 g";

/** The browser starts more than twenty times, while all other tests run. */
const LIMIT_MS = 400_000;
const ONE_STEP_MS = 60_000;

test("a sale survives a power cut at any moment whole or not at all, and is never sold twice", {
  timeout: LIMIT_MS,
}, async () => {
  await Promise.all(TILLS.map(sellThroughPowerCuts));
});

test("a power cut takes neither a debt's payment nor the money that it took out of the profit", {
  timeout: LIMIT_MS,
}, async () => {
  const owner = await createOwner("power-cut-debt@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const now = new Date().toISOString();
  const added = { storeId: "la-esquina", createdAt: now, updatedAt: now };
  await cloud.write("finance_debts", "bank", {
    ...added,
    id: "bank",
    name: "Banco",
    principal: 90_000,
    totalInstallments: 3,
    nextDueDate: now,
    affectsFinance: true,
    financeApplication: "profit",
  });
  const earned = { type: "profit", financeDirection: "income", amount: 1_000_000, date: now };
  await cloud.write("finances", "earned", { ...added, ...earned, id: "earned" });
  const folder = await mkdtemp(join(tmpdir(), "quorvi-power-cut-"));
  let browser = await openTill(folder);
  await signIn(browser.page, owner);
  await openDebts(browser.page);
  await browser.page.getByText("Capital $ 90.000").waitFor();

  // Without a network, the payment exists only on the device when the browser is killed, so the
  // next start has to find it in the folder.
  await browser.page.context().setOffline(true);
  await press(browser.page, "Pagar");
  await press(browser.page, "Registrar y descontar");
  await browser.page.getByText("Pago registrado.").waitFor();
  await browser.kill();
  browser = await openTill(folder);
  await openDebts(browser.page);
  // One of 3 installments of 90.000 is 30.000, which leaves 60.000.
  await browser.page.getByText("Capital $ 60.000").waitFor();
  // The restarted browser is online again, because the offline setting ended with the killed one.
  // The payment's entry can now reach the cloud.
  await expect.poll(() => cloud.list("finances")).toContainEqual(expect.objectContaining({ amount: 30_000 }));
  await browser.kill();
  await rm(folder, { recursive: true, force: true });
});

async function openDebts(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Finanzas" }).click();
  await page.getByRole("button", { name: "Abrir menú de Finanzas" }).click();
  await page.getByText("Deudas", { exact: true }).click();
}

async function sellThroughPowerCuts(till: string): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), "quorvi-power-cut-"));
  let browser = await openTill(folder);
  await signIn(browser.page, await createOwner(`power-cut-${till}@quorvi.test`));
  const { stock } = await readDevice(browser.page);

  for (let round = 1; round <= CUTS; round++) {
    await fillCart(browser.page);
    const wait = Math.random() * LONGEST_WAIT_MS;
    const wasConfirmed = await chargeAndCut(browser, wait);
    browser = await openTill(folder);
    const found = await readDevice(browser.page);
    const moment = `${wasConfirmed ? "confirmed" : "unconfirmed"} sale ${round}, power cut after ${wait.toFixed(1)} ms`;
    // Takes the number of sales as found and demands that the rest agrees with it. With a stock of
    // 20 and 2 sales found, there must be 2 operations and 18 left.
    expect(found, moment).toEqual({ sales: found.sales, operations: found.sales, stock: stock - found.sales });
    // A confirmed sale must be there, while an unconfirmed one may be missing. In round 3 that
    // means 3 sales, or else 2 or 3.
    expect(wasConfirmed ? [round] : [round - 1, round], moment).toContain(found.sales);

    // A sale that survived must have emptied the cart, or it could be sold again. A lost one is
    // repeated, so that each round ends with as many sales as its number.
    if (found.sales === round) {
      await browser.page.getByText("Carrito vacío").waitFor();
    } else {
      await fillCart(browser.page);
      await press(browser.page, "Procesar");
      await browser.page.getByText(/^Venta QV-/).waitFor();
    }
    expect((await readDevice(browser.page)).sales, moment).toBe(round);
  }
  await browser.kill();
  await rm(folder, { recursive: true, force: true });
}

async function openTill(folder: string): Promise<KillableBrowser> {
  const browser = await startKillableBrowser(folder);
  browser.page.setDefaultTimeout(ONE_STEP_MS);
  await answerInvitations(browser.page);
  await browser.page.goto(`${inject("siteUrl")}/login`);
  return browser;
}

async function fillCart(page: Page): Promise<void> {
  await page.getByLabel("Buscar producto").fill(PRODUCT);
  const line = page.getByRole("list", { name: "Carrito" }).getByRole("listitem");
  // The cart may have survived the cut. Adding the product again would sell two, and the stock
  // would no longer fall by one for each sale.
  if ((await line.count()) === 0) await page.getByRole("button", { name: `Agregar ${PRODUCT} al carrito` }).click();
  await line.waitFor();
}

/**
 * Cuts the power after the wait, and returns whether the sale had been confirmed by then. The message about the
 * previous sale may still be visible.
 */
async function chargeAndCut({ page, kill }: KillableBrowser, wait: number): Promise<boolean> {
  const confirmations = page.getByText(/^Venta QV-/);
  const earlier = await confirmations.allTextContents();
  await press(page, "Procesar");
  await new Promise((resolve) => setTimeout(resolve, wait));
  // Must be read before the kill, which takes the page away. A confirmation that appears in
  // between counts as unconfirmed, for which both outcomes are allowed.
  const shown = await confirmations.allTextContents();
  await kill();
  return shown.some((text) => !earlier.includes(text));
}

/** Presses the button without the checks that delay a normal click. */
function press(page: Page, name: string): Promise<void> {
  return page.getByRole("button", { name }).evaluate((button: HTMLButtonElement) => button.click());
}

/** Reads the shop's data from the device's database, without the application. */
async function readDevice(page: Page): Promise<{ sales: number; operations: number; stock: number }> {
  // A visible stock shows that the application has created and filled its database. Opening it
  // earlier could create an empty one.
  await page
    .getByText(/^Stock: /)
    .first()
    .waitFor();
  return page.evaluate(async (product) => {
    const settle = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const database = await settle(indexedDB.open("quorvi-local-first"));
    const transaction = database.transaction(["sales", "outbox", "inventory"]);
    // All three reads are requested at once in one transaction, so they show the same state even
    // if the application writes meanwhile.
    const [sales, operations, products] = await Promise.all(
      ["sales", "outbox", "inventory"].map((name) => settle(transaction.objectStore(name).getAll())),
    );
    database.close();
    const stock = products?.find(({ name }) => name === product)?.stock;
    return { sales: sales?.length ?? 0, operations: operations?.length ?? 0, stock };
  }, PRODUCT);
}
