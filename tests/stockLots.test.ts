/*
 * Follows the stock intakes of one product on a phone, while a second page of the same owner, the
 * till, shows what each step does to the offer. The phone corrects the first intake, deletes the
 * second and then reads the history. The steps build on each other, since the numbers expected
 * later come from the earlier corrections.
 */
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { readOffer } from "./counterPage";
import { openInventory, receive } from "./inventoryPage";
import { createOwner } from "./signIn";

test("on a phone a person corrects an intake and deletes another, and the history says who it was", async ({
  openTill,
}) => {
  const owner = await createOwner("stock-lots@quorvi.test");
  const phone = await openInventory(await openTill(owner, PHONE));
  const till = await openTill(owner);
  await receive(phone, "Huevos AA x 30", { units: "5", cost: "18000", price: "21900" });
  await phone.getByRole("button", { name: "Ver stock de Huevos AA x 30" }).click();
  const lots = phone.getByRole("dialog", { name: "Ingresos de stock" });
  const [first, second] = [lots.getByRole("listitem").nth(0), lots.getByRole("listitem").nth(1)];
  // The text of neighbouring elements is joined without spaces, so a label runs straight into its
  // value.
  await expect.poll(() => second.textContent()).toMatch(/Ingreso 2.*Pendiente.*Ingresadas5.*Quedan5/);

  await first.getByRole("button", { name: "Editar ingreso 1" }).click();
  const editor = phone.getByRole("dialog", { name: "Editar ingreso de stock" });
  await editor.getByLabel("Cantidad ingresada").fill("10");
  const price = editor.getByLabel("Venta unitaria");
  // While an amount is edited, it is shown without separators. The click comes first, since a script would otherwise
  // fill in the value before that change.
  await price.click();
  await price.fill("20500");
  await editor.getByRole("button", { name: "Guardar ingreso" }).click();
  await expect.poll(() => first.textContent()).toMatch(/En consumo.*Ingresadas10.*\$.20\.500$/);
  // The corrected 10 units and the 5 of the second intake make 15. Deleting the second one later
  // leaves 10, at the price of the first.
  await expect.poll(() => readOffer(till, "Huevos AA x 30"), ONE_STEP).toMatch(/\$.20\.500.*Stock: 15/);

  await second.getByRole("button", { name: "Eliminar ingreso 2" }).click();
  await second.getByText("El stock total pasará de 15 a 10").waitFor();
  await second.getByRole("button", { name: "Eliminar ingreso", exact: true }).click();
  await expect.poll(() => lots.getByRole("listitem").count()).toBe(1);
  await expect.poll(() => readOffer(till, "Huevos AA x 30"), ONE_STEP).toMatch(/\$.20\.500.*Stock: 10/);

  await lots.getByRole("button", { name: "Historial" }).click();
  const correction = lots.getByRole("listitem").filter({ hasText: "Ana Torres" }).nth(1);
  // The old amount 8 and the new amount 10 stand side by side, which reads as 810.
  await expect.poll(() => correction.textContent(), ONE_STEP).toMatch(/Ingreso 1 · Cantidad ingresada:810/);
});
