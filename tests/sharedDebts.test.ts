/*
 * Has two devices of one owner record a payment on the same loan while both are offline, then
 * checks that the cloud and both devices end up with the two payments. Afterwards one payment is
 * deleted on the second device, and the first must show the balance and the profit without it. The
 * loan's figures are chosen so that balance and profit tell one payment from two.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("two devices collect installments of one loan without a network: both count, until one is taken back", async ({
  openTill,
}) => {
  const owner = await createOwner("shared-debts@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const now = new Date().toISOString();
  // The balances below follow from a rate of 2 per cent for each instalment. Twelve equal ones
  // come to about 94,560, of which 20,000 is interest at first and 74,560 is capital.
  await cloud.write("finance_debts", "loan", {
    id: "loan",
    storeId: "la-esquina",
    name: "Préstamo a Rosa",
    direction: "charge",
    mode: "credit",
    principal: 1_000_000,
    totalInstallments: 12,
    annualRate: 2,
    affectsFinance: true,
    financeApplication: "ask",
    nextDueDate: now,
    createdAt: now,
    updatedAt: now,
  });

  // Both are opened while there is a network, before either records anything.
  const devices = [await openTill(owner), await openTill(owner)] as const;
  for (const page of devices) {
    await openCharges(page);
    await page.getByText("Saldo por cobrar $ 1.000.000").waitFor();
    // Goes offline after the balance has been seen, since the loan has to be on the device by
    // then.
    await page.context().setOffline(true);
    await page.getByRole("button", { name: "Recibir", exact: true }).click();
    const payment = page.getByRole("dialog", { name: "Recibir cobro" });
    await payment.getByText("Capital a capital e intereses a ganancias").click();
    await payment.getByRole("button", { name: "Recibir", exact: true }).click();
    // 1,000,000 less 74,560. The second device gets the same figure, as it can't know of the first
    // one's payment.
    await page.getByText("Saldo por cobrar $ 925.440").waitFor();
  }
  // The network returns after both have paid, so neither payment was made with knowledge of the
  // other.
  for (const page of devices) await page.context().setOffline(false);
  const countPayments = async () => (await cloud.list("finance_debts")).flatMap(({ payments }) => payments).length;
  await expect.poll(countPayments, ONE_STEP).toBe(2);

  const [till, phone] = devices;
  await till.reload();
  await openCharges(till);
  // Both payments take off the same capital: 1,000,000 less 2 x 74,560 is 850,880. The second
  // isn't worked out again from the lower balance.
  await till.getByText("Saldo por cobrar $ 850.880").waitFor();
  await till.getByRole("button", { name: "Volver a finanzas" }).click();
  // The interest of both instalments, added to what the sample store had earned.
  const profit = till.getByRole("region", { name: "Ganancias disponibles" });
  // Twice 20,000 of interest on top of 21,500.
  await profit.getByText("$ 61.500").waitFor();

  await phone.reload();
  await openCharges(phone);
  await phone.getByText("Saldo por cobrar $ 850.880").waitFor();
  await phone.getByRole("button", { name: "Préstamo a Rosa", exact: true }).first().click();
  // One of the two payments is folded away, so the list has to be unfolded before its last entry
  // is taken.
  await phone.getByText("Ver 1 pago anterior").click();
  await phone.getByRole("region", { name: "Cuotas recibidas" }).getByText("Cobro recibido").last().click();
  await phone.getByRole("button", { name: "Eliminar pago", exact: true }).click();
  await phone.getByText("Pago recibido eliminado.").waitFor();
  await expect.poll(countPayments, ONE_STEP).toBe(1);
  // This device isn't reloaded here, so the deletion has to reach it while it is open.
  await openCharges(till);
  await till.getByText("Saldo por cobrar $ 925.440").waitFor();
  await till.getByRole("button", { name: "Volver a finanzas" }).click();
  // 61,500 less the 20,000 of interest that went with the deleted payment.
  await profit.getByText("$ 41.500").waitFor();
});

/**
 * Begins at the main navigation, so it also works right after a reload. The exact name keeps the
 * first button apart from others whose names contain the same word.
 */
async function openCharges(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Finanzas", exact: true }).click();
  await page.getByRole("button", { name: "Abrir menú de Finanzas" }).click();
  await page.getByText("Deudas", { exact: true }).click();
  await page.getByText("Mis cobros", { exact: true }).click();
}
