import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";

test("an owner builds a free section by mouse and by keyboard, and takes a step back", async ({ openDevice }) => {
  const device = await openDevice({ viewport: { width: 1_440, height: 900 } });
  const page = await device.newPage();
  await page.goto("/kit/index.html?disenador=standard&productos=4");
  await page.getByRole("button", { name: "Pro", exact: true }).click();
  await page.getByRole("navigation", { name: "Herramientas" }).getByRole("button", { name: "Insertar" }).click();
  const inserting = page.locator("[data-premium-builder-insert-panel]");
  await inserting.getByRole("button", { name: /^Contenedor Flex/ }).click();
  const canvas = page.frameLocator("iframe");
  const isInSight = () =>
    canvas
      .getByText("Bienvenidos a nuestra tienda")
      .evaluate((title) => title.getBoundingClientRect().top < innerHeight);
  await expect.poll(isInSight, ONE_STEP).toBe(true);
  const editor = page.locator("[data-premium-layout-editor]");
  for (const tool of ["Grid", "Texto", "Botón"]) await editor.getByRole("button", { name: tool, exact: true }).click();

  const box = canvas.locator(`[data-premium-layout-render-node="layout-container"]`);
  const readBox = () =>
    box.evaluate(({ children }) => [...children].map((child) => child.getAttribute("data-premium-layout-render-node")));
  const title = editor.getByRole("treeitem", { name: "Titulo" });
  const height = (await title.boundingBox())?.height ?? 0;
  const button = editor.getByRole("treeitem", { name: "Botón" });
  await button.dragTo(title, { targetPosition: { x: 60, y: height - 3 } });
  await expect.poll(readBox, ONE_STEP).toEqual(["layout-title", "button"]);

  // The row keeps the focus when it is moved.
  await page.keyboard.press("Alt+ArrowUp");
  await editor.getByText("Botón movido a la posicion 1.").waitFor({ state: "attached" });
  await expect.poll(readBox, ONE_STEP).toEqual(["button", "layout-title"]);
  await page.keyboard.press("Control+z");
  await expect.poll(readBox, ONE_STEP).toEqual(["layout-title", "button"]);

  const grid = canvas.locator(`[data-premium-layout-render-node="grid"]`);
  const readColumns = () => grid.evaluate((element) => getComputedStyle(element).gridTemplateColumns.split(" ").length);
  await canvas.getByText("Nuevo texto").click();
  const readBottom = () => editor.locator("textarea").evaluate((field) => field.getBoundingClientRect().bottom);
  await expect.poll(readBottom, ONE_STEP).toBeLessThan(900);
  await editor.locator("textarea").fill("Hecho a mano");
  await canvas.getByText("Hecho a mano").waitFor();
  await editor.getByRole("treeitem", { name: "Contenedor grid" }).click();
  expect(await readColumns()).toBe(3);
  await editor.getByRole("radio", { name: "mobile" }).click();
  await editor.getByLabel("Columnas").fill("1");
  await editor.getByLabel("Separacion").click();
  await editor.getByText("Lo que cambiaste aquí").waitFor();
  await expect.poll(readColumns, ONE_STEP).toBe(1);
  await editor.getByRole("radio", { name: "desktop" }).click();
  await expect.poll(readColumns, ONE_STEP).toBe(3);
});
