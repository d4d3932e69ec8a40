import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { openKitchen } from "./openKitchen";

test("a table's check is divided, one guest pays at once and the other at the till, and the table is free", async ({
  openTill,
}) => {
  const page = await openKitchen(openTill, "restaurant-account@quorvi.test");
  const card = page.locator("article").filter({ hasText: "Mesa 7" });
  const account = page.getByRole("dialog", { name: /^Cuenta · / });
  await card.getByRole("button", { name: /^Cuenta · / }).click();
  await account.getByRole("tab", { name: "Dividir o recombinar" }).click();
  await account.getByRole("button", { name: "Forma de cuenta" }).click();
  await page.getByRole("dialog", { name: "Forma de cuenta" }).getByRole("button", { name: "Partes iguales" }).click();
  await account.getByLabel("Nombre cuenta 1").fill("Ana");
  await account.getByLabel("Nombre cuenta 2").fill("Leo");
  await account.getByRole("button", { name: "Guardar distribución" }).click();

  await account.getByRole("button", { name: /^Ana/, pressed: true }).waitFor();
  await account.getByRole("button", { name: "Registrar abono" }).click();
  await account.getByRole("button", { name: /^Leo/, pressed: true }).waitFor();
  await account.getByRole("switch", { name: /Propina voluntaria/ }).click();
  await account.getByRole("textbox", { name: "Propina", exact: true }).click();
  await page.keyboard.type("2000");
  await account.getByRole("button", { name: "Liquidar cuenta" }).click();

  const till = page.getByRole("region", { name: "Liquidación protegida de restaurante" });
  await till.getByText("Propina aceptada").waitFor();
  await till.getByRole("button", { name: "Liquidar cuenta" }).click();
  await page.getByText("Cuenta liquidada sin descontar inventario nuevamente.").waitFor();
  await page.getByRole("button", { name: "Operación", exact: true }).first().click();
  await expect.poll(() => card.count(), ONE_STEP).toBe(0);
});
