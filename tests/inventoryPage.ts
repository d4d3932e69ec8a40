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

export const findField = (form: Locator, label: string) => form.getByLabel(new RegExp(`^${label}\\b`)).first();

/** By the fields' names, as the editor shows them. */
export async function fillProduct(form: Locator, values: Record<string, string>): Promise<void> {
  for (const [label, value] of Object.entries(values)) await findField(form, label).fill(value);
}

interface Delivery {
  units: string;
  cost: string;
  price: string;
}

/** Units that cost and sell for something else than those that are there. */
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
