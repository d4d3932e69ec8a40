/*
 * A browser test on a phone takes one loan through its whole life and reads the balance after each
 * step. Payments are made, refused, undone, corrected and deleted, and the debt is raised and
 * lowered again. Each figure builds on the one before, so the steps can't be reordered. At the end
 * the debt must be gone from the screen and from the cloud.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a payment is undone, corrected and deleted, and a debt raised: what is owed is right each time", async ({
  openTill,
}) => {
  const owner = await createOwner("debt-movements@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const now = new Date().toISOString();
  // At 2 percent for each instalment, the payment is 94.560. The first pays 20.000 of interest and
  // 74.560 of principal, which leaves 925.440.
  await cloud.write("finance_debts", "loan", {
    id: "loan",
    storeId: "la-esquina",
    name: "Banco",
    mode: "credit",
    affectsFinance: true,
    principal: 1_000_000,
    totalInstallments: 12,
    annualRate: 2,
    nextDueDate: now,
    createdAt: now,
    updatedAt: now,
  });
  const page = await openTill(owner, PHONE);
  await press(page, "Finanzas");
  await press(page, "Abrir menú de Finanzas");
  await page.getByText("Deudas", { exact: true }).tap();

  await press(page, "Pagar");
  await press(page, "Ninguno, no registrar pago en finanzas");
  await page.getByText("Saldo capital $ 925.440").waitFor();
  // The notice about the receipt stays at the lower edge and covers nothing that is needed.
  await page.getByText("Comprobante listo").waitFor();
  await press(page, "Pagar");
  // The store's profit doesn't cover the payment, so this choice is refused. The question stays
  // open, and the payment then goes through without touching the finances.
  await press(page, "Registrar y descontar");
  await page.getByText("No tienes suficiente ganancia disponible.").waitFor();
  await press(page, "Ninguno, no registrar pago en finanzas");
  // Interest on 925.440 is 18.509, so 76.051 of the second payment goes to principal: 849.389
  // remain. Undoing it has to restore the earlier balance exactly.
  await page.getByText("Saldo capital $ 849.389").waitFor();
  await press(page, "DESHACER");
  await page.getByText("Saldo capital $ 925.440").waitFor();

  await press(page, "Banco");
  const debt = page.getByRole("dialog", { name: "Banco" });
  const seeBalance = (amount: string) => debt.getByText(`$ ${amount}`, { exact: true }).first().waitFor();
  await debt.getByText("Pago de cuota").tap();
  await press(debt, "Editar pago");
  const edit = page.getByRole("dialog", { name: "Editar pago" });
  // The payment is raised by 100.000, from 94.560 to 194.560. The interest is already covered, so
  // the surplus all goes to principal: 925.440 becomes 825.440.
  await edit.getByLabel("Nuevo valor").fill("194560");
  await edit.getByText("Excedente como abono a capital").tap();
  await press(edit, "Guardar");
  await seeBalance("825.440");

  await press(debt, "Aumentar");
  await page.getByLabel("Saldo a añadir").fill("100000");
  await press(page, "Guardar aumento");
  await seeBalance("925.440");
  // Deleting the increase leaves the corrected payment in place. Deleting that payment too brings
  // back the full 1.000.000, interest included.
  await press(debt, "Eliminar aumento de saldo");
  await seeBalance("825.440");
  await press(debt, "Eliminar pago");
  await seeBalance("1.000.000");

  await press(debt, "Eliminar deuda");
  await press(page.getByRole("dialog", { name: "Eliminar deuda" }), "Eliminar");
  await page.getByText("No hay deudas registradas.").waitFor();
  await expect.poll(() => cloud.list("finance_debts"), ONE_STEP).toEqual([]);
});

/**
 * A page and a dialog both fit as the place. Passing the dialog keeps a button of the same name
 * behind it from being pressed.
 */
const press = (place: Pick<Page, "getByRole">, name: string) =>
  place.getByRole("button", { name, exact: true }).first().tap();
