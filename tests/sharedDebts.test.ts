import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("two devices collect installments of one loan without a network: both count, and stay in the finances", async ({
  openTill,
}) => {
  const owner = await createOwner("shared-debts@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const now = new Date().toISOString();
  await cloud.write("finance_debts", "loan", {
    ...{ id: "loan", storeId: "la-esquina", name: "Préstamo a Rosa", direction: "charge", mode: "credit" },
    ...{ principal: 1_000_000, totalInstallments: 12, annualRate: 2, affectsFinance: true, financeApplication: "ask" },
    ...{ nextDueDate: now, createdAt: now, updatedAt: now },
  });

  const devices = [await openTill(owner), await openTill(owner)] as const;
  for (const page of devices) {
    await openCharges(page);
    await page.getByText("Saldo por cobrar $ 1.000.000").waitFor();
    await page.context().setOffline(true);
    await page.getByRole("button", { name: "Recibir", exact: true }).click();
    const payment = page.getByRole("dialog", { name: "Recibir cobro" });
    await payment.getByText("Capital a capital e intereses a ganancias").click();
    await payment.getByRole("button", { name: "Recibir", exact: true }).click();
    await page.getByText("Saldo por cobrar $ 925.440").waitFor();
  }
  for (const page of devices) await page.context().setOffline(false);
  const countPayments = async () => (await cloud.list("finance_debts")).flatMap(({ payments }) => payments).length;
  await expect.poll(countPayments, ONE_STEP).toBe(2);

  const [till] = devices;
  await till.reload();
  await openCharges(till);
  await till.getByText("Saldo por cobrar $ 850.880").waitFor();
  await till.getByRole("button", { name: "Volver a finanzas" }).click();
  // Of the interest, on top of what the sample store has earned.
  await till.getByRole("region", { name: "Ganancias disponibles" }).getByText("$ 41.500").waitFor();
});

async function openCharges(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Finanzas", exact: true }).click();
  await page.getByRole("button", { name: "Abrir menú de Finanzas" }).click();
  await page.getByText("Deudas", { exact: true }).click();
  await page.getByText("Mis cobros", { exact: true }).click();
}
