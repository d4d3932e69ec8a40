import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("money is taken out, had back and moved between accounts, with and without a network; a figure leads to its sales", async ({
  openTill,
}) => {
  const owner = await createOwner("finances@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const items = [{ id: "torta", name: "Torta de zanahoria", price: 50_000, cost: 20_000, quantity: 2 }];
  const sale = { storeId: "la-esquina", orderNumber: "QV-TORTA", date: new Date().toISOString(), status: "completed" };
  const marta = (await cloud.list("customers")).find(({ name }) => name === "Marta Rincón");
  const buyer = { customerId: marta?.id, customerName: "Marta Rincón" };
  await cloud.write("sales", "torta", { ...sale, ...buyer, items, total: 100_000, paymentMethod: "Efectivo" });
  const page = await openTill(owner);
  await page.getByRole("button", { name: "Finanzas", exact: true }).click();
  await expect.poll(() => readAccount(page, "Efectivo"), ONE_STEP).toBe(100_000);
  // The cake's 60.000, and what the sample store had earned before.
  const profit = 81_500;
  await expect.poll(() => readProfit(page), ONE_STEP).toBe(profit);

  await withdraw(page, { amount: "15000", reason: "Arriendo" });
  await expect.poll(() => readProfit(page), ONE_STEP).toBe(profit - 15_000);
  await page.context().setOffline(true);
  await withdraw(page, { amount: "8000", reason: "Domicilio del proveedor" });
  await expect.poll(() => readProfit(page), ONE_STEP).toBe(profit - 23_000);

  await page.getByRole("button", { name: "ver historial de retiros" }).click();
  const rent = page.getByRole("row").filter({ hasText: "Arriendo" });
  await rent.getByRole("button", { name: "Borrar retiro" }).click();
  await page.getByRole("button", { name: "Borrar", exact: true }).click();
  // Undoing is only possible for ten seconds, which a busy machine may need to reach the button.
  await page.getByRole("button", { name: "DESHACER" }).click();
  await page.getByText("Acción deshecha").waitFor();
  await rent.waitFor();
  await page.goBack();

  await moveMoney(page, { account: "Efectivo", press: "Retirar", amount: "20000" });
  await moveMoney(page, { account: "Transferencia general", press: "Ingresar", amount: "20000" });
  await expect.poll(() => readAccount(page, "Transferencia general"), ONE_STEP).toBe(20_000);
  expect([await readAccount(page, "Efectivo"), await readProfit(page)]).toEqual([57_000, profit - 23_000]);
  await page.context().setOffline(false);
  const listAmounts = async () => (await cloud.list("finances")).map(({ amount }) => Number(amount)).sort();
  await expect.poll(listAmounts, ONE_STEP).toEqual([15_000, 20_000, 20_000, 8_000]);

  await page.getByRole("button", { name: /^Ventas del mes/ }).click();
  const history = page.getByRole("dialog", { name: "Historial de Ventas" });
  await history.getByRole("row").filter({ hasText: "Marta Rincón" }).getByRole("button", { expanded: false }).click();
  await history.getByRole("button", { name: "Ver detalles" }).click();
  const detail = page.getByRole("dialog", { name: "Detalle de venta" });
  await detail.getByRole("button", { name: "Marta Rincón" }).click();
  await page.getByRole("button", { name: "Cerrar", exact: true }).click();
  await detail.getByText("Torta de zanahoria").waitFor();
  await page.goBack();
  await detail.waitFor({ state: "detached" });
  await history.waitFor();
});

const readMoney = (text = "") => Number(text.replace(/\D/g, ""));

async function readProfit(page: Page): Promise<number> {
  const [, available] =
    (await page.getByRole("region", { name: "Ganancias disponibles" }).innerText()).match(/\$[^\n]+/g) ?? [];
  return readMoney(available);
}

/** Reads an account's balance, even when its card is outside the visible part of the row. */
async function readAccount(page: Page, name: string): Promise<number> {
  const card = page.locator(`article[aria-label="${name}"]`);
  if ((await card.count()) === 0) return 0;
  return readMoney((await card.innerText()).match(/\$[^\n]+/)?.[0]);
}

async function withdraw(page: Page, { amount, reason }: { amount: string; reason: string }): Promise<void> {
  await page.getByRole("region", { name: "Ganancias disponibles" }).getByRole("button", { name: "Retirar" }).click();
  const form = page.getByRole("dialog", { name: "Registrar Retiro" });
  await form.getByLabel("Monto *").fill(amount);
  await form.getByRole("button", { name: "Cuenta de donde sale el dinero" }).click();
  const accounts = page.getByRole("dialog", { name: "Seleccionar cuenta de origen" });
  await accounts.getByRole("button", { name: "Efectivo" }).click();
  await form.getByRole("textbox", { name: "Motivo" }).fill(reason);
  await form.getByRole("button", { name: "Confirmar" }).click();
  await form.waitFor({ state: "detached" });
}

interface Movement {
  account: string;
  press: "Ingresar" | "Retirar";
  amount: string;
}

async function moveMoney(page: Page, { account, press, amount }: Movement): Promise<void> {
  const card = page.getByRole("article", { name: account });
  while (!(await card.isVisible())) await page.getByRole("button", { name: "Cuenta siguiente" }).click();
  await card.getByRole("button", { name: press }).click();
  const form = page.getByRole("dialog", { name: "Movimiento de cuenta" });
  await form.getByLabel(/^Valor/).fill(amount);
  await form.getByRole("button", { name: /^Registrar/ }).click();
  await form.waitFor({ state: "detached" });
}
