import type { Locator, Page } from "playwright-core";

/** Once its products are there. */
export async function openInventory(page: Page): Promise<Page> {
  await page.getByRole("button", { name: "Inventario", exact: true }).first().click();
  await page.getByText("Aceite de girasol 900 ml").first().waitFor();
  return page;
}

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
