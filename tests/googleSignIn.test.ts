import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { clickLast, openAccountChooser, signIn } from "./signIn";

test("whoever is chosen in the account window signs in, and still is after a reload", async ({ page }) => {
  const signInRequest = page.waitForRequest(/accounts:signInWithIdp/);
  const chooser = await openAccountChooser(page);
  // Any page may post messages; only the account window's counts.
  await page.evaluate(() => window.postMessage(JSON.stringify({ sub: "x", email: "x@quorvi.test", name: "X" }), "*"));
  await clickLast(chooser, "Luis Peña");
  expect((await signInRequest).postData()).toContain("luis%40quorvi.test");

  await signOutButton(page).waitFor();
  await page.reload();
  await signOutButton(page).waitFor();
});

test("somebody new signs in with a name and an e-mail, and has no store yet", async ({ page }) => {
  await signIn(page, { name: "Rosa Díaz", email: "rosa@quorvi.test" });
  await page.getByText("Esta cuenta todavía no tiene una tienda.").waitFor();
  await signOutButton(page).click();
  await page.getByRole("button", { name: "Iniciar con Google" }).waitFor();
});

function signOutButton(page: Page) {
  return page.getByRole("button", { name: "Salir" });
}
