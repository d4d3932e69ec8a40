import type { Page } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";

const row = (page: Page, text: string) => page.locator("[data-quorvi-chat-thread-row]").filter({ hasText: text });
const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name, exact: true });

test("somebody finds a conversation, makes a group on their phone, and gives it a name and a photo", async ({
  openDevice,
}) => {
  const page = await (await openDevice(PHONE)).newPage();
  await page.goto("/kit/index.html?chat");
  await row(page, "Luis Gómez").getByText("7 sin leer").waitFor();
  await page.getByPlaceholder("Buscar...").fill("jose");
  await row(page, "Luis Gómez").waitFor({ state: "detached" });
  expect(await row(page, "José Peña").count()).toBe(1);
  await button(page, "Borrar búsqueda").tap();

  await button(page, "Nuevo chat").tap();
  await button(page, "Crear nuevo grupo").tap();
  expect(await button(page, "Crear grupo").isDisabled()).toBe(true);
  for (const name of [/Luis Gómez/, /Eva Ríos/]) await page.getByRole("dialog").getByRole("button", { name }).tap();
  await button(page, "Crear grupo").tap();
  const header = page.locator("[data-quorvi-chat-header-button]");
  await header.getByText("Nuevo grupo").waitFor();

  await header.tap();
  await button(page, "Editar grupo").tap();
  await page.getByLabel("Nombre del grupo").fill("Caja de la tarde");
  const buffer = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="900" height="300"/>');
  await page.getByLabel("Foto del grupo").setInputFiles({ name: "foto.svg", mimeType: "image/svg+xml", buffer });
  await page.getByRole("slider", { name: "Zoom" }).fill("2");
  await button(page, "Guardar").tap();
  await page.getByText("Grupo actualizado").waitFor();
  const photo = page.getByRole("dialog").locator("img").first();
  const readPhoto = () =>
    photo.evaluate(({ naturalWidth, naturalHeight, src }: HTMLImageElement) => [
      naturalWidth,
      naturalHeight,
      src.slice(0, 15),
    ]);
  await expect.poll(readPhoto).toEqual([512, 512, "data:image/jpeg"]);

  await page.getByRole("tab", { name: "Miembros" }).tap();
  await page.getByRole("button", { name: /Eva Ríos/ }).tap();
  await button(page, "Enviar mensaje").tap();
  await header.getByText("Eva Ríos").waitFor();
  await page.goBack();
  await row(page, "Caja de la tarde").waitFor();
  expect(await row(page, "Eva Ríos").count()).toBe(1);
});
