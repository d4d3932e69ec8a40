import type { Locator, Page } from "playwright-core";

/** As a maker finds one of their clients. */
export async function openClientAccount(maker: Page, email: string): Promise<Locator> {
  await maker.getByRole("button", { name: "Panel desarrollador" }).click();
  await maker.getByLabel("Buscar cuentas").fill(email);
  const card = maker.locator("[data-quorvi-account-card]");
  const searchAll = maker.getByRole("button", { name: "Buscar este correo en todas las cuentas" });
  // Other tests have made more accounts than the list holds.
  await card.or(searchAll).first().waitFor();
  if (await searchAll.isVisible()) await searchAll.click();
  await card.filter({ hasText: "La Esquina" }).click();
  return maker.getByRole("dialog", { name: "Cuenta developer" });
}
