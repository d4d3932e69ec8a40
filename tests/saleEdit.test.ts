/*
 * Sells on one till, edits that sale there, and watches a second till of the same store follow
 * each change. Store settings and an open shift are written to the cloud before the tills open, so
 * both start with the same drawer. The amounts tell the stages apart: 100.000 at first, 106.600
 * after the cash sale, and 100.000 again once it is paid by transfer.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a sale of three that a cashier turns into two, paid by transfer, is right in the drawer of another device too", async ({
  openTill,
}) => {
  const owner = await createOwner("sale-edit@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", { cashierMode: true });
  await cloud.write("shifts", "today", {
    id: "today",
    storeId: "la-esquina",
    profileId: "cashier",
    status: "open",
    baseAmount: 100_000,
    startTime: "2026-01-10T08:00:00.000Z",
  });
  const openCashier = async () => {
    const page = await openTill(owner);
    await page.getByRole("button", { name: "Caja 1" }).click();
    await page.getByLabel("Clave del perfil").fill("1234");
    // The base amount shows that the shift has reached this till, so nothing is sold before that.
    await page.getByText("$\u00a0100.000").waitFor();
    return page;
  };
  const till = await openCashier();
  const otherTill = await openCashier();

  for (let unit = 0; unit < 3; unit++) {
    await till.getByRole("button", { name: "Agregar Agua 600 ml al carrito" }).click();
  }
  await till.getByRole("button", { name: "Procesar" }).click();
  await till.getByText("Carrito vacío").waitFor();
  // Three waters at 2.200 add 6.600 in cash. Without this wait, the later one for 100.000 could be
  // met by the amount from before the sale.
  await otherTill.getByText("$\u00a0106.600").waitFor();

  await openToday(till);
  await till.getByRole("button", { name: "Editar en carrito" }).click();
  await till.getByRole("button", { name: "Quitar una unidad de Agua 600 ml" }).click();
  await till.getByRole("button", { name: /^Pago/ }).click();
  await till.getByRole("menuitemradio", { name: "Transferencia" }).click();
  await till.getByRole("button", { name: "Procesar" }).click();
  await till.getByText(/^Venta QV-\S+ actualizada sin duplicar pedido\.$/).waitFor();

  // A transfer puts no cash in the drawer. Had only the quantity changed, it would show 104.400.
  await otherTill.getByText("$\u00a0100.000").waitFor();
  await otherTill.getByLabel("Buscar producto").fill("Agua 600 ml");
  // The edit must give one unit back: with three still taken, the stock would be 45.
  await expect.poll(() => otherTill.getByText(/^Stock: /).innerText(), ONE_STEP).toBe("Stock: 46");
  await openToday(otherTill);
  const today = otherTill.getByRole("dialog", { name: "Mis transacciones de hoy" });
  // The s flag lets the dots run across line breaks, and \s also matches the no-break space after
  // the sign.
  await expect
    .poll(() => today.getByRole("listitem").first().innerText())
    .toMatch(/\$\s4\.400.*Transferencia.*2x Agua 600 ml/s);
});

async function openToday(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Listas" }).click();
  await page.getByRole("menuitem", { name: /^Transacciones de hoy/ }).click();
}
