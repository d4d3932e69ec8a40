import type { Locator, Page } from "playwright-core";

/** The product in the inventory's list. */
export async function findProduct(page: Page, name: string): Promise<Locator> {
  await page.getByLabel("Buscar productos").fill(name);
  // The list follows the typed word a moment later: until then its first product is another one.
  return page.locator("[data-quorvi-inventory-root]").getByRole("article").filter({ hasText: name });
}

export async function editProduct(page: Page, name: string): Promise<Locator> {
  const product = await findProduct(page, name);
  await product.getByRole("button", { name: "Editar producto" }).click();
  return page.getByRole("dialog", { name: "Editar Producto" });
}
