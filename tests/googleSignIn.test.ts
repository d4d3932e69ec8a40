import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";

test("whoever is chosen in the account window signs in, and still is after a reload", async ({ page }) => {
  const signInRequest = page.waitForRequest(/accounts:signInWithIdp/);
  const chooser = await openChooser(page);
  // Any page may post messages; only the account window's counts.
  await page.evaluate(() => window.postMessage(JSON.stringify({ sub: "x", email: "x@quorvi.test", name: "X" }), "*"));
  await chooser.getByRole("button", { name: "Luis Peña" }).click();
  expect((await signInRequest).postData()).toContain("luis%40quorvi.test");

  await signOutButton(page).waitFor();
  await page.reload();
  await signOutButton(page).waitFor();
});

test("somebody new signs in with a name and an e-mail", async ({ page }) => {
  const chooser = await openChooser(page);
  await chooser.getByText("Usar otra cuenta").click();
  await chooser.getByLabel("Nombre").fill("Rosa Díaz");
  await chooser.getByLabel("Correo electrónico").fill("rosa@quorvi.test");
  await chooser.getByRole("button", { name: "Continuar" }).click();
  await signOutButton(page).waitFor();
});

async function openChooser(page: Page): Promise<Page> {
  const opened = page.waitForEvent("popup");
  await page.getByRole("button", { name: "Entrar con Google" }).click();
  return opened;
}

function signOutButton(page: Page) {
  return page.getByRole("button", { name: "Salir" });
}
