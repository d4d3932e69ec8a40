import type { Page } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { createFinger } from "./finger";
import { createOwner, signIn } from "./signIn";

test("night mode stays on the device, and the bottom bar is the whole store's", async ({ openDevice }) => {
  const owner = await createOwner("layout@quorvi.test");
  const [page, otherPage] = [await openPhone(openDevice), await openPhone(openDevice)];
  await signIn(page, owner);
  await button(page, "Abrir menú").tap();
  await button(page, "Cambiar a modo noche").tap();
  await page.getByRole("navigation", { name: "Menú", exact: true }).getByRole("button", { name: "Inventario" }).tap();
  await page.getByRole("heading", { name: "Inventario" }).waitFor();

  const finger = await createFinger(page);
  await finger.press(bottomBar(page).getByRole("button", { name: "Inventario" }));
  await page.locator('[data-quorvi-long-press-cue-state="confirmed"]').waitFor();
  await finger.lift();
  await button(page, "Editar").tap();
  await button(page, "Añadir o quitar accesos").tap();
  await button(page, "Finanzas").tap();
  await button(page, "Volver a ordenar").tap();
  await button(page, "Terminar edición").tap();
  await page.getByText("Accesos de la barra actualizados").waitFor();

  await page.reload();
  await signIn(otherPage, owner);
  for (const device of [page, otherPage]) {
    await bottomBar(device).getByRole("button", { name: "Inventario" }).waitFor();
    expect(await bottomBar(device).getByRole("button", { name: "Finanzas" }).count()).toBe(0);
  }
  expect(await isDark(page)).toBe(true);
  expect(await isDark(otherPage)).toBe(false);
});

async function openPhone(openDevice: (options: typeof PHONE) => Promise<{ newPage(): Promise<Page> }>): Promise<Page> {
  const page = await (await openDevice(PHONE)).newPage();
  await page.goto("/login");
  return page;
}

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const bottomBar = (page: Page) => page.getByRole("navigation", { name: "Navegación principal móvil" });
const isDark = (page: Page) => page.evaluate(() => document.querySelector(".quorvi-dark") !== null);
