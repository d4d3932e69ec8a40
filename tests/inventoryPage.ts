import type { Locator, Page } from "playwright-core";

/** Opens the inventory and waits for its products. */
export async function openInventory(page: Page): Promise<Page> {
  await page.getByRole("button", { name: "Inventario", exact: true }).first().click();
  await page.getByText("Aceite de girasol 900 ml").first().waitFor();
  return page;
}

/** Finds a product in the inventory's list. */
export async function findProduct(page: Page, name: string): Promise<Locator> {
  await page.getByLabel("Buscar productos").fill(name);
  // The list is updated a moment after typing. Until then it still shows other products.
  return page.locator("[data-quorvi-inventory-root]").getByRole("article").filter({ hasText: name });
}

export async function editProduct(page: Page, name: string): Promise<Locator> {
  const product = await findProduct(page, name);
  await product.getByRole("button", { name: "Editar producto" }).click();
  return page.getByRole("dialog", { name: "Editar Producto" });
}

export const findField = (form: Locator, label: string) => form.getByLabel(new RegExp(`^${label}\\b`)).first();

/** Fills the fields, which are given by their names in the editor. */
export async function fillProduct(form: Locator, values: Record<string, string>): Promise<void> {
  for (const [label, value] of Object.entries(values)) await findField(form, label).fill(value);
}

interface Delivery {
  units: string;
  cost: string;
  price: string;
}

/** Adds units whose cost and price differ from those in stock. */
export async function receive(page: Page, name: string, { units, cost, price }: Delivery): Promise<void> {
  await (await findProduct(page, name)).getByRole("button", { name: "Añadir stock" }).click();
  const form = page.getByRole("dialog", { name: "Añadir stock" });
  await form.getByLabel("Cantidad a sumar").fill(units);
  await form.getByRole("button", { name: "Guardar stock" }).click();
  const question = page.getByRole("dialog", { name: "Precio del nuevo stock" });
  await question.getByRole("button", { name: "Cambia para este lote" }).click();
  await question.getByLabel("Nuevo costo").fill(cost);
  await question.getByLabel("Nueva venta").fill(price);
  await question.getByRole("button", { name: "Aplicar a este ingreso" }).click();
  await page.getByText("Stock agregado").waitFor();
}
