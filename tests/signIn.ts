import type { Locator, Page } from "playwright-core";
import { inject } from "vitest";
import { switchesOf } from "../backend/testing/switches";

export interface Person {
  name: string;
  email: string;
}

/** Somebody who owns the sample store. Each test takes an e-mail of its own. */
export async function createOwner(email: string): Promise<Person> {
  const owner = { name: "Ana Torres", email };
  await switchesOf({ url: inject("backendUrl") }).addSampleStore(owner);
  return owner;
}

/** Goes the way that a person goes, from the sign-in page on. */
export async function signIn(page: Page, { name, email }: Person): Promise<void> {
  const chooser = await openAccountChooser(page);
  await chooser.getByText("Usar otra cuenta").click();
  await chooser.getByLabel("Nombre").fill(name);
  await chooser.getByLabel("Correo electrónico").fill(email);
  await clickLast(chooser, "Continuar");
}

export async function openAccountChooser(page: Page): Promise<Page> {
  const opened = page.waitForEvent("popup");
  await page.getByRole("button", { name: "Iniciar con Google" }).click();
  return opened;
}

/** The click that ends a window. It may fail because the window closes during it. */
export async function clickLast(window: Page, buttonName: string): Promise<void> {
  const closed = window.waitForEvent("close");
  await Promise.any([closed, window.getByRole("button", { name: buttonName }).click()]);
}

/** The open store, as the side menu names it. */
export function openStore(page: Page, name = "La Esquina"): Locator {
  return page.getByRole("complementary").getByRole("button", { name });
}
