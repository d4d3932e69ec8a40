import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { openKit } from "./kitPage";

test("a photo that was picked comes out small enough to load at once", async ({ openDevice }) => {
  const page = await openKit(await openDevice());
  const photo = await page.evaluate(drawNoise, 900);
  await page.getByLabel("Elegir imagen").setInputFiles({
    name: "foto.png",
    mimeType: "image/png",
    buffer: Buffer.from(photo, "base64"),
  });
  await button(page, "Usar logo").click();
  const saved = await readSaved(page);
  expect(Buffer.from(saved.src.split(",")[1] ?? "", "base64").length).toBeLessThanOrEqual(10_240);
  expect(saved.width).toBe(saved.height);
});

test("a logo is painted in one colour, and stays transparent around it", async ({ openDevice }) => {
  const page = await openKit(await openDevice());
  await button(page, "Logo").click();
  await page.getByRole("radio", { name: "PNG/transparente" }).click();
  await page.getByRole("switch", { name: "Aplicar color al logo" }).check();
  await page.getByLabel("Código del color del logo").fill("#ff0000");
  await button(page, "Usar logo").click();
  const { pixels } = await readSaved(page);
  expect(pixels.corner[3]).toBe(0);
  const [red = 0, green = 0, blue = 0, alpha] = pixels.drawing;
  expect([red > 240, green < 15, blue < 15, alpha]).toEqual([true, true, true, 255]);
});

test("a drag moves the picture as far as it may go, and is taken back in one step", async ({ openDevice }) => {
  const page = await openKit(await openDevice());
  await button(page, "Foto").click();
  const place = () => page.getByLabel("movimiento horizontal", { exact: true }).textContent();
  const frame = await page.getByRole("img", { name: "Vista previa de la imagen" }).boundingBox();
  if (!frame) throw new Error("The picture isn't in sight.");
  const [x, y] = [frame.x + 100, frame.y + 100];

  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + 20, y, { steps: 4 });
  expect(Number(await place())).toBeCloseTo((20 * 720) / frame.width, -1);
  await page.mouse.move(x + 200, y, { steps: 4 });
  await page.mouse.up();
  expect(await place()).toBe("360");

  await button(page, "Deshacer edición de imagen").click();
  expect(await place()).toBe("0");
  expect(await button(page, "Deshacer edición de imagen").isDisabled()).toBe(true);
  await page.mouse.click(x, y);
  await button(page, "Rehacer edición de imagen").click();
  expect(await place()).toBe("360");
});

test("a picture that can't be read can't be saved, and the person learns why", async ({ openDevice }) => {
  const page = await openKit(await openDevice());
  await button(page, "Imagen dañada").click();
  await page.getByRole("alert").filter({ hasText: "No se pudo cargar esta imagen para editarla." }).waitFor();
  expect(await button(page, "Usar logo").isDisabled()).toBe(true);
});

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

function readSaved(page: Page) {
  return page.getByAltText("Imagen guardada").evaluate(async (element) => {
    const image = element as HTMLImageElement;
    await image.decode();
    const [width, height] = [image.naturalWidth, image.naturalHeight];
    const pen = new OffscreenCanvas(width, height).getContext("2d");
    pen?.drawImage(image, 0, 0);
    const readPixel = (x: number, y: number) => [...(pen?.getImageData(x * width, y * height, 1, 1).data ?? [])];
    return { src: image.src, width, height, pixels: { corner: readPixel(0, 0), drawing: readPixel(0.3, 0.5) } };
  });
}

/** Runs in the page: a photo that can't be packed well, as base64. */
function drawNoise(edge: number): string {
  const canvas = document.createElement("canvas");
  canvas.width = edge;
  canvas.height = edge;
  const pen = canvas.getContext("2d");
  const noise = new ImageData(edge, edge);
  noise.data.forEach((_, index) => {
    noise.data[index] = index % 4 === 3 ? 255 : Math.random() * 255;
  });
  pen?.putImageData(noise, 0, 0);
  return canvas.toDataURL().split(",")[1] ?? "";
}
