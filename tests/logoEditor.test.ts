import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { createFinger } from "./finger";
import { openKit } from "./kitPage";

test("a photo that was picked comes out small enough to load at once", async ({ openDevice }) => {
  const page = await openKit(await openDevice(), "Pictures");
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
  const page = await openKit(await openDevice(), "Pictures");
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
  const page = await openKit(await openDevice(), "Pictures");
  await button(page, "Foto").click();
  const place = () => page.getByLabel("movimiento horizontal", { exact: true }).textContent();
  const frame = await page.getByRole("img", { name: "Vista previa de la imagen" }).boundingBox();
  if (!frame) throw new Error("The picture isn't in sight.");
  const [x, y] = [frame.x + 100, frame.y + 100];

  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + 20, y, { steps: 4 });
  // What follows a pointer is drawn with the next frame.
  await expect.poll(async () => Number(await place())).toBeCloseTo((20 * 720) / frame.width, -1);
  await page.mouse.move(x + 200, y, { steps: 4 });
  await page.mouse.up();
  await expect.poll(place).toBe("360");

  await button(page, "Deshacer edición de imagen").click();
  expect(await place()).toBe("0");
  expect(await button(page, "Deshacer edición de imagen").isDisabled()).toBe(true);
  await page.mouse.click(x, y);
  await button(page, "Rehacer edición de imagen").click();
  expect(await place()).toBe("360");
});

test("a text is saved into the photo where and as large as fingers left it", async ({ openDevice }) => {
  const page = await openKit(await openDevice({ hasTouch: true }), "Pictures");
  await button(page, "Foto con texto").click();
  await button(page, "Añadir texto a la foto").click();
  await page.getByRole("textbox", { name: "Texto de la foto" }).fill("Pan de queso recien horneado");
  await button(page, "Elegir Color del texto").click();
  await page.getByLabel("Codigo hexadecimal").fill("#ff00ff");
  await button(page, "Listo").click();

  const photo = page.getByRole("img", { name: "Vista previa de la imagen" });
  const finger = await createFinger(page);
  await finger.press(page.locator("[data-product-image-text]"));
  await finger.moveTo(photo, { fromRight: 90, fromBottom: 60 });
  await finger.lift();
  await finger.spread(page.locator("[data-product-image-text]"), [40, 50]);
  await expect.poll(() => page.getByLabel("tamaño del texto", { exact: true }).textContent()).toBe("45.0");
  expect(await page.getByLabel("movimiento horizontal", { exact: true }).textContent()).toBe("0");

  const shown = await findPink(page, `data:image/png;base64,${(await photo.screenshot()).toString("base64")}`);
  await button(page, "Usar logo").click();
  const picture = await readSaved(page);
  // Saved in full size and without loss, since it is small enough, although a JPEG would be smaller.
  expect(picture).toMatchObject({ width: 720, src: expect.stringMatching(/^data:image\/png/) });
  const saved = await findPink(page, picture.src);
  expect(shown.bottom).toBeGreaterThan(0.75);
  for (const edge of ["left", "top", "right", "bottom"] as const) {
    expect(Math.abs(saved[edge] - shown[edge]), edge).toBeLessThan(0.015);
  }
});

test("by keyboard no control stays hidden under the picture", async ({ openDevice }) => {
  const page = await openKit(await openDevice(), "Pictures");
  await button(page, "Logo").click();
  const picture = page.getByRole("img", { name: "Vista previa de la imagen" });
  await picture.waitFor();
  const isFocusHidden = () =>
    picture.evaluate((element) => {
      const frame = element.closest(".quorvi-logo-editor-frame");
      const [focused, body] = [document.activeElement, element.closest(".quorvi-modal-body")];
      if (!frame || !focused || !body?.contains(focused) || frame.contains(focused)) return false;
      return focused.getBoundingClientRect().top < frame.getBoundingClientRect().bottom;
    });
  for (const key of ["Tab", "Shift+Tab"]) {
    for (let presses = 0; presses < 18; presses++) {
      await page.keyboard.press(key);
      expect(await isFocusHidden()).toBe(false);
    }
  }
});

test("a picture that can't be read can't be saved, and the person learns why", async ({ openDevice }) => {
  const page = await openKit(await openDevice(), "Pictures");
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

/** Returns the edges of the pink part of a picture, as shares of its width and height. */
function findPink(page: Page, src: string) {
  return page.evaluate(async (address) => {
    const picture = await createImageBitmap(await (await fetch(address)).blob());
    const { width, height } = picture;
    const pen = new OffscreenCanvas(width, height).getContext("2d");
    pen?.drawImage(picture, 0, 0);
    const { data = new Uint8ClampedArray() } = pen?.getImageData(0, 0, width, height) ?? {};
    const edges = { left: 1, top: 1, right: 0, bottom: 0 };
    for (let start = 0; start < data.length; start += 4) {
      const [red = 0, green = 0, blue = 0] = data.subarray(start, start + 3);
      if (red < 200 || green > 90 || blue < 200) continue;
      const [x, y] = [((start / 4) % width) / width, Math.floor(start / 4 / width) / height];
      edges.left = Math.min(edges.left, x);
      edges.right = Math.max(edges.right, x);
      edges.top = Math.min(edges.top, y);
      edges.bottom = Math.max(edges.bottom, y);
    }
    return edges;
  }, src);
}

/** Runs in the page. Returns a picture that can't be compressed well, as base64. */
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
