/*
 * Takes one account through turning on the second factor, signing in with it and removing it, all
 * in a single page. The steps build on each other: the secret read from the dialog yields the
 * codes for both the confirmation and the later sign-in.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { timeCodeAt } from "../backend/auth/timeCodes";
import { test } from "./browserTest";
import { createOwner, signIn } from "./signIn";

test("an owner guards the account with an authenticator app, comes in with its code, and takes it away", async ({
  openTill,
}) => {
  const owner = await createOwner("account-security@quorvi.test");
  const page = await openTill(owner);
  const dialog = await openSecurity(page);
  const begin = dialog.getByRole("button", { name: "Activar con autenticador" });
  await begin.click();
  const key = dialog.locator("[data-quorvi-copyable-text]");
  const forgottenKey = await key.textContent();
  await dialog.getByRole("button", { name: "Cerrar" }).click();
  await page.getByRole("button", { name: "Seguridad de la cuenta" }).click();
  await begin.click();
  // Closing the dialog unconfirmed drops its key, so the codes below must come from the key shown
  // now.
  const secret = (await key.textContent()) ?? "";
  expect(secret).not.toBe(forgottenKey);

  const code = dialog.getByLabel("2. Escribe el codigo temporal");
  const confirm = dialog.getByRole("button", { name: "Confirmar MFA" });
  // The field keeps digits alone: "12 34a5" becomes "12345", one short of six, and the button
  // stays disabled.
  await code.fill("12 34a5");
  expect(await code.inputValue()).toBe("12345");
  expect(await confirm.isDisabled()).toBe(true);
  await code.fill("000000");
  await confirm.click();
  await dialog.getByRole("alert").getByText("El codigo no es valido o ya vencio.").waitFor();
  await code.fill(timeCodeAt(secret, Date.now()));
  await confirm.click();
  await dialog.getByText("MFA TOTP activo").waitFor();

  await dialog.getByRole("button", { name: "Cerrar" }).click();
  await page.getByRole("button", { name: "Desconectar tienda" }).click();
  await page
    .getByRole("dialog", { name: "Cerrar Sesión General" })
    .getByRole("button", { name: "Sí, confirmar" })
    .click();
  await signIn(page, owner);
  // Each code is accepted only once. The next one is accepted half a minute early, since the phone's clock may be
  // ahead.
  await page.getByLabel("Código temporal").fill(timeCodeAt(secret, Date.now() + 30_000));
  await page.getByRole("button", { name: "Verificar" }).click();

  // A locator is looked up anew at each use, so `dialog` from before the sign-out also finds the
  // dialog opened here.
  await openSecurity(page);
  await dialog.getByRole("button", { name: "Retirar" }).click();
  const confirmRemoval = dialog.getByRole("button", { name: "Confirmar retiro" });
  await confirmRemoval.waitFor();
  // The first press only asks. The second factor must still be active until the removal is
  // confirmed.
  await dialog.getByText("MFA TOTP activo").waitFor();
  await confirmRemoval.click();
  await dialog.getByText("MFA TOTP pendiente").waitFor();
});

async function openSecurity(page: Page) {
  await page.getByRole("button", { name: "Administración" }).click();
  await page.getByRole("button", { name: "Seguridad de la cuenta" }).click();
  return page.getByRole("dialog", { name: "Seguridad de la cuenta" });
}
