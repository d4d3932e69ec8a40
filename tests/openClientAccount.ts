import type { Locator, Page } from "playwright-core";

/** Finds and opens a client's account as Quorvi's staff does. */
export async function openClientAccount(maker: Page, email: string): Promise<Locator> {
  await maker.getByRole("button", { name: "Panel desarrollador" }).click();
  await maker.getByLabel("Buscar cuentas").fill(email);
  const card = maker.locator("[data-quorvi-account-card]");
  const searchAll = maker.getByRole("button", { name: "Buscar este correo en todas las cuentas" });
  // Other tests have created more accounts than the list shows.
  await card.or(searchAll).first().waitFor();
  if (await searchAll.isVisible()) await searchAll.click();
  await card.filter({ hasText: "La Esquina" }).click();
  return maker.getByRole("dialog", { name: "Cuenta developer" });
}
