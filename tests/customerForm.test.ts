import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { createFinger } from "./finger";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a store asks its buyers for a size, in the order that it chose", async ({ openTill }) => {
  const owner = await createOwner("buyers-form@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", { catalogEnabled: true, mobileNavItems: ["orders", "catalog", "pos"] });
  const page = await openTill(owner, PHONE);
  const finger = await createFinger(page);
  const drag = async (handle: Locator, target: Locator) => {
    await finger.press(handle);
    await finger.moveTo(target);
    await page.locator("[data-quorvi-reorder-overlay]").waitFor();
    await finger.lift();
  };
  const write = (text: string) => page.locator("input:focus").fill(text);

  const editor = await openEditor(page);
  await editor.getByRole("button", { name: "Crear campo" }).tap();
  await write("talla de la  camisa");
  await editor.getByRole("radio", { name: "Unica" }).tap();
  await write("S");
  await page.keyboard.press("Enter");
  await write("M");
  await drag(editor.getByRole("button", { name: "Mover opcion 2" }), editor.getByLabel("Opcion 1", { exact: true }));
  await expect.poll(() => listTexts(editor, "Opcion")).toEqual(["M", "S"]);
  await drag(
    editor.getByRole("button", { name: "Mover campo Talla de la camisa" }),
    editor.getByRole("button", { name: "Mover campo Departamento" }),
  );
  const lastFields = async () => (await listTexts(editor, "Nombre del campo")).slice(-2);
  await expect.poll(lastFields).toEqual(["Talla de la camisa", "Departamento"]);

  await page.context().setOffline(true);
  await page.getByText("Sin conexion: ").waitFor();
  await editor.getByRole("button", { name: "Guardar formulario" }).tap();
  await page.getByText("El catalogo quedo pendiente de actualizacion manual.").waitFor();
  await page.context().setOffline(false);
  const readStored = async () => JSON.stringify((await cloud.list("stores"))[0]?.publicCustomerFormConfig);
  await expect.poll(readStored, { timeout: 20_000 }).toContain('"options":["M","S"]');

  await page.reload();
  await openEditor(page);
  await expect.poll(lastFields).toEqual(["Talla de la camisa", "Departamento"]);
  await editor.getByRole("button", { name: "Cambiar Talla de la camisa" }).tap();
  expect(await listTexts(editor, "Opcion")).toEqual(["M", "S"]);
});

async function openEditor(page: Page): Promise<Locator> {
  await page.getByRole("button", { name: "Catálogo" }).tap();
  await page.getByRole("button", { name: "Editar formulario" }).tap();
  return page.getByRole("dialog", { name: "Editar formulario publico" });
}

const listTexts = (editor: Locator, name: string) =>
  editor
    .getByRole("textbox", { name })
    .evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value));
