import type { Page } from "playwright-core";
import { expect, inject } from "vitest";
import { timeCodeAt } from "../backend/auth/timeCodes";
import { connectClient } from "../backend/testing/connectClient";
import { enrollTotpFactor, generateTotpSecret } from "../src/core/backend/twoStepVerification";
import { test } from "./browserTest";
import { clickLast, openAccountChooser, signIn } from "./signIn";

test("whoever is chosen in the account window signs in, and still is after a reload", async ({ page }) => {
  const signInRequest = page.waitForRequest(/accounts:signInWithIdp/);
  const chooser = await openAccountChooser(page);
  // Any page can post messages, but only those of the account window may count.
  await page.evaluate(() => window.postMessage(JSON.stringify({ sub: "x", email: "x@quorvi.test", name: "X" }), "*"));
  await clickLast(chooser, "Luis Peña");
  expect((await signInRequest).postData()).toContain("luis%40quorvi.test");

  await setUpForm(page).waitFor();
  await page.reload();
  await setUpForm(page).waitFor();
});

test("an account with an authenticator app also asks for its code", async ({ page }) => {
  const person = { name: "Eva Ríos", email: "eva@quorvi.test" };
  const { auth } = await connectClient({ url: inject("backendUrl") }, person);
  const secret = await generateTotpSecret(auth.currentUser);
  // Each code is accepted only once. The next one is accepted half a minute early, since the phone's clock may be
  // ahead.
  const codeNow = () => timeCodeAt(secret.secretKey, Date.now());
  const nextCode = () => timeCodeAt(secret.secretKey, Date.now() + 30_000);
  await enrollTotpFactor({ user: auth.currentUser, secret, verificationCode: codeNow() });

  await signIn(page, person);
  const code = page.getByLabel("Código temporal");
  const verify = page.getByRole("button", { name: "Verificar" });
  await code.fill("12345");
  expect(await verify.isDisabled()).toBe(true);
  await code.fill("000 000");
  await verify.click();
  await page.getByText("El código no es válido o ya venció.").waitFor();
  await code.fill(nextCode());
  await verify.click();
  await setUpForm(page).waitFor();
});

/** Returns the page for somebody who is signed in and has no store. */
function setUpForm(page: Page) {
  return page.getByRole("heading", { name: "Configura tu negocio" });
}
