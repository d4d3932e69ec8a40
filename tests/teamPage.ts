import type { Locator, Page } from "playwright-core";

/** Adds a profile, beginning on the page "Administración". Returns the form, which stays open. */
export async function addProfile(owner: Page, name: string, pin: string): Promise<Locator> {
  await owner.getByRole("button", { name: "Gestión de perfiles" }).click();
  const form = owner.getByRole("region", { name: "Nuevo perfil" });
  await form.getByLabel("Nombre").fill(name);
  await form.getByLabel("PIN de 4 numeros").fill(pin);
  await form.getByRole("button", { name: "Añadir perfil" }).click();
  return form;
}
