/*
 * Takes one phone till through two sales in a row, paying the first into a transfer account
 * created during checkout and checking that the second offers the same account.
 */
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { createOwner } from "./signIn";

test("a transfer goes to an account that is set up on the way, and the next one starts there", async ({ openTill }) => {
  const page = await openTill(await createOwner("transfers@quorvi.test"), PHONE);
  await page.getByRole("button", { name: "Buscar", exact: true }).tap();
  await page.getByRole("button", { name: /^Agua 600 ml/ }).tap();
  await page.goBack();

  const payment = page.getByRole("region", { name: "Venta" }).locator('[aria-haspopup="menu"]', { hasText: "Pago" });
  const payByTransfer = async () => {
    await payment.tap();
    await page.getByRole("menuitemradio", { name: "Transferencia" }).tap();
  };
  await payByTransfer();
  await page.getByRole("button", { name: "Configurar cuenta de transferencia" }).tap();
  await page.getByRole("button", { name: "Crear cuenta" }).tap();
  await page.getByRole("button", { name: "Nequi" }).tap();
  await page.getByRole("button", { name: "Crear cuenta" }).tap();
  // Matches only once the button reports itself as pressed, so this tap also proves that the new
  // account was selected.
  await page.getByRole("button", { name: "Nequi", pressed: true }).tap();
  await expect.poll(() => payment.innerText()).toContain("Nequi");

  await page.getByRole("button", { name: "Procesar" }).tap();
  // The processed sale puts the till back to cash. Without this wait, the last check could pass on
  // the text left from the first sale.
  await expect.poll(() => payment.innerText()).toContain("Efectivo");
  await payByTransfer();
  await expect.poll(() => payment.innerText()).toContain("Nequi");
});
