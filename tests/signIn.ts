import type { Locator, Page } from "playwright-core";
import { inject } from "vitest";
import { switchesOf } from "../backend/testing/switches";

export interface Person {
  name: string;
  email: string;
}

/** Creates an owner of the sample store. Each test uses its own e-mail address. */
export async function createOwner(email: string): Promise<Person> {
  const owner = { name: "Ana Torres", email };
  await switchesOf({ url: inject("backendUrl") }).addSampleStore(owner);
  return owner;
}

/** Signs in like a person, beginning at the sign-in page. */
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

/** Clicks the button that closes the window. The click may fail because the window closes meanwhile. */
export async function clickLast(window: Page, buttonName: string): Promise<void> {
  const closed = window.waitForEvent("close");
  await Promise.any([closed, window.getByRole("button", { name: buttonName }).click()]);
}

/** Finds the name of the open store in the side menu. */
export function openStore(page: Page, name = "La Esquina"): Locator {
  return page.getByRole("complementary").getByRole("button", { name });
}
