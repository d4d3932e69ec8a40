/*
 * Covers the renaming of a store: the new name reaches another device, spares what somebody is
 * typing there, and is refused when it cannot be saved. Each test signs in, opens the dialog with
 * the name field and compares that field with the name in sight. The field holds what was typed,
 * the name in sight what was saved, and the two may differ.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { createOwner, openStore, signIn } from "./signIn";

test("the store's new name appears on the owner's other device", async ({ page, openDevice }) => {
  const owner = await createOwner("two-devices@quorvi.test");
  const otherPage = await (await openDevice()).newPage();
  await otherPage.goto("/login");
  // Both devices are signed in before anything is saved, so the new name has to reach a page that
  // is already open.
  for (const device of [page, otherPage]) {
    await signIn(device, owner);
    await openAdministration(device);
  }
  await page.getByLabel("Nombre de tienda", { exact: true }).fill("La Esquina de Ana");
  await page.getByRole("button", { name: "Guardar nombre de tienda" }).click();
  await openStore(otherPage, "La Esquina de Ana").waitFor();
});

test("a name that is being typed survives a change from another device", async ({ page, openDevice }) => {
  const owner = await createOwner("typing@quorvi.test");
  const otherPage = await (await openDevice()).newPage();
  await otherPage.goto("/login");
  for (const device of [page, otherPage]) {
    await signIn(device, owner);
    await openAdministration(device);
  }
  await page.getByLabel("Nombre de tienda", { exact: true }).fill("La Esqui");
  await otherPage.getByLabel("Nombre de tienda", { exact: true }).fill("El Faro");
  await otherPage.getByRole("button", { name: "Guardar nombre de tienda" }).click();
  // Seeing the other name here proves that the change has arrived. Without this wait, the check of
  // the field could pass just because nothing had come in yet.
  await openStore(page, "El Faro").waitFor();
  expect(await page.getByLabel("Nombre de tienda", { exact: true }).inputValue()).toBe("La Esqui");
});

test.for([
  {
    trouble: "the device is offline",
    cut: (page: Page) => page.context().setOffline(true),
    told: "Sin conexión a internet.",
  },
  {
    trouble: "only the cloud is out of reach",
    // Only requests whose address matches one of the two patterns are aborted. The others still go
    // through, so the browser does not count as offline.
    cut: (page: Page) => page.route(/documents:commit|Write\/channel/, (route) => route.abort()),
    told: "No se pudo actualizar el nombre de la tienda",
  },
])("when $trouble, a new name is refused and the old one stays in sight", async ({ trouble, cut, told }, { page }) => {
  await signIn(page, await createOwner(`${trouble.replaceAll(" ", "-")}@quorvi.test`));
  await openAdministration(page);
  // The connection is cut only now, since signing in needs it.
  await cut(page);
  await page.getByLabel("Nombre de tienda", { exact: true }).fill("Otra");
  // The page watches for the notice itself, from before the click on: a busy machine may look from outside only when its
  // four seconds are over.
  const notice = page.waitForFunction(
    (text) => document.querySelector("[data-quorvi-notice]")?.textContent?.includes(text),
    told,
  );
  await Promise.all([notice, page.getByRole("button", { name: "Guardar nombre de tienda" }).click()]);
  expect(await openStore(page, "La Esquina").isVisible()).toBe(true);
  // The refused name stays in the field, so the person can try again without typing it anew.
  expect(await page.getByLabel("Nombre de tienda", { exact: true }).inputValue()).toBe("Otra");
});

/**
 * Returns once the dialog is open, so that callers can go straight to its fields.
 */
async function openAdministration(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Administración" }).click();
  await page.getByRole("button", { name: "Tiendas y limpieza" }).click();
  await page.getByRole("dialog", { name: "Tiendas y limpieza" }).waitFor();
}
