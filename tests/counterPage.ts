import type { Page } from "playwright-core";

export async function sell(page: Page, productName: string, units: number): Promise<void> {
  await addToCart(page, productName, units);
  await page.getByRole("button", { name: "Procesar" }).click();
  await page.getByText("Carrito vacío").waitFor();
}

export async function addToCart(page: Page, productName: string, units: number): Promise<void> {
  await page.getByLabel("Buscar producto").fill(productName);
  for (let unit = 0; unit < units; unit++) {
    await page.getByRole("button", { name: `Agregar ${productName} al carrito` }).click();
  }
}

/** Reads what the counter shows for the first product that is found by this name. */
export async function readOffer(page: Page, name: string): Promise<string | null> {
  await page.getByLabel("Buscar producto").fill(name);
  return page.getByRole("region", { name: "Productos" }).getByRole("listitem").first().textContent();
}
