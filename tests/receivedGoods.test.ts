import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { readOffer, sell } from "./counterPage";
import { findProduct, openInventory } from "./inventoryPage";
import { createOwner } from "./signIn";

test("goods received on a phone at a new cost are sold after the old ones, and at their own price", async ({
  openTill,
}) => {
  const owner = await createOwner("received-goods@quorvi.test");
  const phone = await openInventory(await openTill(owner, PHONE));
  const till = await openTill(owner);
  await expect.poll(() => readOffer(till, "Huevos AA x 30"), ONE_STEP).toMatch(/19\.900.*Stock: 8/);

  await receive(phone, "Huevos AA x 30", { units: "5", cost: "18000", price: "21900" });
  await expect.poll(() => readOffer(till, "Huevos AA x 30"), ONE_STEP).toMatch(/19\.900.*Stock: 13/);
  await phone.getByRole("button", { name: "DESHACER" }).click();
  await phone.getByText("Stock restaurado").waitFor();
  await expect.poll(() => readOffer(till, "Huevos AA x 30"), ONE_STEP).toMatch(/19\.900.*Stock: 8/);

  await phone.context().setOffline(true);
  await receive(phone, "Huevos AA x 30", { units: "3", cost: "18000", price: "21900" });
  await sell(till, "Huevos AA x 30", 7);
  await phone.context().setOffline(false);
  await expect.poll(() => readOffer(till, "Huevos AA x 30"), ONE_STEP).toMatch(/19\.900.*Stock: 4/);
  await sell(till, "Huevos AA x 30", 1);
  await expect.poll(() => readOffer(till, "Huevos AA x 30"), ONE_STEP).toMatch(/21\.900.*Stock: 3/);
  const received = await findProduct(phone, "Huevos AA x 30");
  await expect.poll(() => received.textContent(), ONE_STEP).toMatch(/Stock 3.*21\.900/);
});

interface Delivery {
  units: string;
  cost: string;
  price: string;
}

async function receive(page: Page, name: string, { units, cost, price }: Delivery): Promise<void> {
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
