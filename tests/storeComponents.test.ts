/*
 * Follows reusable components in the block tray of the designer, from saving a block to using it
 * elsewhere. The first test changes the definition of a component and compares the text of all
 * sections before and after it is synchronised, undone and detached. The second takes a component
 * to another page and checks that the tray stays minimised. Each list of section texts covers the
 * whole page, so a change in the wrong place shows up too.
 */
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";

test("an owner changes a shared component and takes it back, and no page loses anything", async ({ openDevice }) => {
  const page = await (await openDevice({ viewport: { width: 1440, height: 900 } })).newPage();
  await page.goto("/kit/index.html?disenador=standard&productos=0");
  await page.getByRole("button", { name: "Pro", exact: true }).click();
  const tray = page.getByRole("region", { name: "Bandeja de bloques" });
  await tray.getByRole("button", { name: /^Contenedor Flex/ }).click();
  await tray.getByRole("tab", { name: "Componentes" }).click();
  await tray.getByLabel("Nombre del nuevo componente").fill("Banner");
  await page.keyboard.press("Enter");
  await tray.getByRole("button", { name: "Insertar Banner" }).click();

  const canvas = page.frameLocator("iframe");
  const readPage = () =>
    canvas
      .locator("[data-premium-builder-section]")
      .evaluateAll((sections) => sections.map((each) => each.textContent));
  const usual = "Bienvenidos a nuestra tienda";
  // The usual text now stands in two sections, so a change that touched both would be noticed.
  await expect.poll(async () => (await readPage()).filter((text) => text?.includes(usual)).length, ONE_STEP).toBe(2);
  const before = await readPage();
  // Makes a copy in which only the second section from the end differs, as this is where the
  // component was inserted. The list from before stays whole for the comparison after undoing.
  const after = before.with(-2, before.at(-2)?.replace(usual, "Domingo de mercado") ?? "");

  const editor = tray.locator("[data-premium-builder-component-definition-editor]");
  await editor.getByLabel("Texto principal").fill("Domingo de mercado");
  await page.keyboard.press("Enter");
  await tray.getByText("Cambio global disponible").waitFor();
  // Editing the definition only announces a change. The page keeps its text until the change is
  // synchronised.
  expect(await readPage()).toEqual(before);
  await tray.getByRole("button", { name: "Sincronizar" }).click();
  await expect.poll(readPage, ONE_STEP).toEqual(after);

  const undo = page.getByRole("button", { name: "Deshacer" });
  await undo.click();
  await expect.poll(readPage, ONE_STEP).toEqual(before);
  await page.getByRole("button", { name: "Rehacer" }).click();
  await expect.poll(readPage, ONE_STEP).toEqual(after);
  await tray.getByRole("button", { name: "Desacoplar" }).click();
  await tray.getByText("Desacoplado", { exact: true }).waitFor();
  // Takes back the detaching alone: the component is linked again, and the synchronised text
  // stays.
  await undo.click();
  await tray.getByText("Actualizado", { exact: true }).waitFor();
  expect(await readPage()).toEqual(after);
});

test("an owner finds a block, keeps it, uses it on another page, and puts the tray away for good", async ({
  openDevice,
}) => {
  const page = await (await openDevice({ viewport: { width: 1440, height: 900 } })).newPage();
  await page.goto("/kit/index.html?disenador=standard&productos=4");
  await page.getByRole("button", { name: "Pro", exact: true }).click();
  const tray = page.getByRole("region", { name: "Bandeja de bloques" });
  await tray.getByRole("searchbox").fill("linea visual");
  await tray.getByRole("button", { name: /^Separador/ }).click();
  // The search is cleared, so that it no longer filters what the tray lists.
  await tray.getByRole("button", { name: "Limpiar" }).click();
  await tray.getByRole("tab", { name: "Componentes" }).click();
  // The divider is still selected from being inserted, so it is what gets saved.
  await tray.getByRole("button", { name: "Guardar seleccionado" }).click();
  await page.getByText("«Separador» está en Mis componentes.").waitFor();

  await page.getByRole("button", { name: "Insertar", exact: true }).first().click();
  await page.getByRole("button", { name: "Nosotros", exact: true }).first().click();
  const dividers = page.frameLocator("iframe").locator('[data-premium-builder-section="divider"]');
  // The new page must have no divider at first. This shows that the page has changed and that the
  // one inserted before belongs to the other page.
  await expect.poll(() => dividers.count(), ONE_STEP).toBe(0);
  await tray.getByRole("button", { name: "Insertar Separador" }).click();
  await expect.poll(() => dividers.count(), ONE_STEP).toBe(1);

  await tray.getByRole("button", { name: "Minimizar" }).click();
  await page.reload();
  // This button stands in for the minimised tray, so finding it after a reload proves that the
  // choice was kept.
  await page.getByRole("button", { name: "Mostrar bloques" }).click();
  await tray.getByRole("tab", { name: "Bloques" }).waitFor();
});
