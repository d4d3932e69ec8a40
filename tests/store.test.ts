import { expect } from "vitest";
import { test } from "./browserTest";
import { createOwner, signIn } from "./signIn";

test("the store's new name appears on the owner's other device", async ({ page, openDevice }) => {
  const owner = await createOwner("two-devices@quorvi.test");
  const otherPage = await (await openDevice()).newPage();
  await otherPage.goto("/");
  for (const device of [page, otherPage]) {
    await signIn(device, owner);
    await device.getByRole("heading", { name: "La Esquina" }).waitFor();
  }
  await page.getByLabel("Nombre de la tienda").fill("La Esquina de Ana");
  await page.getByRole("button", { name: "Guardar" }).click();
  await otherPage.getByRole("heading", { name: "La Esquina de Ana" }).waitFor();
});

test("without a network the store stays in sight, and a change is refused at once", async ({ page }) => {
  await signIn(page, await createOwner("offline@quorvi.test"));
  await page.getByRole("heading", { name: "La Esquina" }).waitFor();
  await page.context().setOffline(true);
  await page.getByLabel("Nombre de la tienda").fill("Otra");
  await page.getByRole("button", { name: "Guardar" }).click();
  await page.getByText("No se guardó. Revisa la conexión").waitFor();
  expect(await page.getByRole("heading", { name: "La Esquina" }).isVisible()).toBe(true);
});
