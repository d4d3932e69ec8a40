/*
 * Goes through the payment settings on a phone: a method with a key, then the Wompi surcharge,
 * then the general save button. Both parts are first refused with a message and then corrected. A
 * reload at the end separates what was stored from what the page merely remembered.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { createOwner } from "./signIn";

test("a shopkeeper sets up how buyers pay, and saves it with the other settings", async ({ openTill }) => {
  const page = await openTill(await createOwner("payment-settings@quorvi.test"), PHONE);
  await openPayments(page);
  await page.getByRole("button", { name: "Configurar", exact: true }).tap();
  await page.getByRole("button", { name: "Añadir" }).tap();
  await page.getByRole("radio", { name: "Llave Bre-B" }).tap();
  await page.getByLabel("Entidad financiera").fill("Banco del Valle");
  await page.getByRole("button", { name: "Tipo de llave Bre-B" }).tap();
  await page.getByRole("button", { name: "Numero de celular" }).tap();
  // Two digits are refused as a key. The dialog stays open with its other fields filled in, so
  // only the key is entered again below.
  await page.getByLabel("Llave registrada").fill("12");
  await page.getByLabel("Titular").fill("Ana Torres");
  await page.getByLabel("Documento", { exact: true }).fill("52990143");
  await page.getByRole("button", { name: "Guardar", exact: true }).tap();
  await page.getByRole("dialog").getByText("Revisa la llave").waitFor();
  await page.getByLabel("Llave registrada").fill("3001234567");
  await page.getByRole("button", { name: "Guardar", exact: true }).tap();
  // The list masks the key down to its last four digits: 3001234567 ends in 4567.
  await page.getByText("••••4567").waitFor();
  await page.getByRole("button", { name: "Ocultar metodo Banco del Valle" }).tap();
  await page.getByText("Oculta", { exact: true }).waitFor();
  await page.goBack();

  await page.getByRole("button", { name: /^Wompi/ }).tap();
  await page.getByRole("switch", { name: /^Proteger ingreso/ }).tap();
  await page.getByLabel("Porcentaje").fill("");
  // Types key by key, since filling the field at once would skip the unfinished "2,". The comma
  // has to survive both that state and the move to the next field.
  await page.getByLabel("Porcentaje").pressSequentially("2,5");
  await page.getByLabel("Cargo fijo COP").focus();
  expect(await page.getByLabel("Porcentaje").inputValue()).toBe("2,5");
  await page.goBack();
  // The general button saves these settings, too, whatever section is open.
  await page.getByRole("button", { name: "Carrito", exact: true }).tap();
  await page.getByRole("button", { name: "Guardar cambios" }).tap();
  // The save is refused until the Wompi conditions are ticked, although another section is open.
  await page.getByText("Acepta informar el ajuste de Wompi").waitFor();
  await page.getByRole("button", { name: "Metodos de pago", exact: true }).tap();
  await page.getByRole("button", { name: /^Wompi/ }).tap();
  await page.getByLabel(/^Revise las condiciones/).tap();
  await page.goBack();
  await page.getByRole("button", { name: "Guardar cambios" }).tap();
  await page.getByText("La configuración está guardada.").waitFor();

  await page.reload();
  await openPayments(page);
  await page.getByRole("button", { name: /^Wompi/ }).tap();
  await page.getByRole("switch", { name: /^Proteger ingreso/, checked: true }).waitFor();
  expect(await page.getByLabel("Porcentaje").inputValue()).toBe("2,5");
});

async function openPayments(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Administración" }).tap();
  await page.getByRole("button", { name: "Configuración de tienda" }).tap();
  await page.getByRole("button", { name: "Metodos de pago", exact: true }).tap();
}
