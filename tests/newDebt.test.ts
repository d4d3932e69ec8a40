/*
 * Writes down a loan and pays its first installment while the phone is offline, then checks that
 * the cloud receives the result once the network is back. The finance and debt pages are opened
 * beforehand, while there is still a network. The amounts form one chain: the installment follows
 * from the loan, and both the remaining debt and the available capital follow from the
 * installment.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a loan is written down and its first installment paid without a network: the finances have less, and the cloud hears of it", async ({
  openTill,
}) => {
  const owner = await createOwner("new-debt@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const page = await openTill(owner, PHONE);
  await press(page, "Finanzas");
  await page.getByText("Capital", { exact: true }).first().tap();
  await page.getByRole("region", { name: "Capital disponible" }).getByText("$ 50.500").waitFor();
  await press(page, "Abrir menú de Finanzas");
  await page.getByText("Deudas", { exact: true }).tap();
  await page.getByRole("button", { name: "Crear deuda" }).waitFor();

  await page.context().setOffline(true);
  await press(page, "Crear deuda");
  const form = page.getByRole("dialog", { name: "Crear deuda" });
  await form.getByText("Credito completo").tap();
  await press(form, /^Contacto/);
  const contact = page.getByRole("dialog", { name: "Asignar contacto" });
  await contact.getByLabel("Nombre").fill("Banco de la Plaza");
  await press(contact, "Crear y asignar");
  await form.getByPlaceholder("Nombre de la deuda").fill("Vitrina");
  await form.getByLabel("Capital", { exact: true }).fill("200000");
  await form.getByLabel("Tasa", { exact: true }).fill("2");
  await form.getByLabel("Numero de cuotas").fill("10");
  // At 2 % per period over 10 installments, 200,000 × 0.02 / (1 − 1.02^−10) is about 22,265.3,
  // which the form shows as 22,266.
  await form.getByText("$ 22.266").waitFor();
  await form.getByText("Esta deuda debe afectar finanzas de Quorvi").tap();
  await press(form, "Guardar deuda");

  const debt = page.getByRole("dialog", { name: "Vitrina" });
  await debt.getByText("Cuota 10", { exact: true }).waitFor();
  // While a menu is open, a press elsewhere only closes it.
  await press(debt, "Mas opciones");
  await press(debt, "Pagar");
  // The second press may come only after the menu is gone, or it could be spent on closing it too.
  await page.getByRole("menu").waitFor({ state: "detached" });
  await press(debt, "Pagar");
  const payment = page.getByRole("dialog", { name: "Registrar pago" });
  await payment.getByText("Capital", { exact: true }).tap();
  await press(payment, "Registrar y descontar");
  // The first period's interest is 2 % of 200,000, or 4,000. The other 18,266 of the installment
  // pay off the loan: 200,000 − 18,266 = 181,734.
  await debt.getByText("$ 181.734", { exact: true }).first().waitFor();

  await press(debt, "Cerrar");
  await press(page, "Volver a finanzas");
  // The whole installment leaves the capital, interest included: 50,500 − 22,266 = 28,234.
  await page.getByRole("region", { name: "Capital disponible" }).getByText("$ 28.234").waitFor();
  await page.context().setOffline(false);
  const readDebts = async () =>
    (await cloud.list("finance_debts")).map(({ name, currentBalance }) => [name, currentBalance]);
  // Exactly one debt may arrive, with the payment already taken off.
  await expect.poll(readDebts, ONE_STEP).toEqual([["Vitrina", 181_734]]);
});

/**
 * Takes a page or a dialog, to keep the search inside it. tap() needs a device with touch, which
 * is why the till is opened as a phone.
 */
const press = (place: Pick<Page, "getByRole">, name: string | RegExp) =>
  place.getByRole("button", { name, exact: true }).first().tap();
