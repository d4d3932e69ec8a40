import type { Page } from "playwright-core";

export async function sell(page: Page, productName: string, units: number): Promise<void> {
  await addToCart(page, productName, units);
  await page.getByRole("button", { name: "Procesar" }).click();
  await page.getByText("Carrito vacío").waitFor();
}

export async function addToCart(page: Page, productName: string, units: number): Promise<void> {
  // After signing in, all of the till's code has to be loaded first, which takes longer than one step on a busy
  // machine.
  await page.getByLabel("Buscar producto").fill(productName, { timeout: 60_000 });
  for (let unit = 0; unit < units; unit++) {
    await page.getByRole("button", { name: `Agregar ${productName} al carrito` }).click();
  }
}

/** Reads what the counter shows for the first product that is found by this name. */
export async function readOffer(page: Page, name: string): Promise<string | null> {
  await page.getByLabel("Buscar producto").fill(name);
  return page.getByRole("region", { name: "Productos" }).getByRole("listitem").first().textContent();
}
