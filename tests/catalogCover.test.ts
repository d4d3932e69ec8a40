/*
 * Puts a cover together on a phone, saves it, and checks both what the cloud stores and how a
 * stored photo looks. Changes pass through two stages: the cover dialog works on a draft, its own
 * save hands that to the settings form, and the form's save writes the store. `drawPhotos` and
 * `readCorner` run in the page, where a canvas is available, and exchange plain strings and
 * numbers with the test. The transparent background that the first one draws is what the second
 * one examines after the upload.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";
import { writeNoWebp } from "./writeNoWebp";

test("a store puts its cover together on a phone, and its photos reach the cloud", async ({ openTill }) => {
  const owner = await createOwner("catalog-cover@quorvi.test");
  const page = await openTill(owner, PHONE);
  // Makes the browser save photos as JPEG, which has no transparency.
  await page.evaluate(writeNoWebp);
  await page.getByRole("button", { name: "Administración" }).tap();
  await page.getByRole("button", { name: "Configuración de tienda" }).tap();
  await page.getByRole("button", { name: "Catálogo", exact: true }).tap();
  await page.getByRole("switch", { name: "Crear catálogo público" }).check();
  await page.getByText("0 bloques").waitFor();
  await page.getByRole("button", { name: "Configurar portada del catalogo" }).tap();

  const editor = page.getByRole("dialog", { name: "Configurar portada del catalogo" });
  await editor.getByText("Aun no hay contenido.").waitFor();
  const photos = await page.evaluate(drawPhotos);
  const files = photos.map((photo, index) => ({
    name: `foto-${index}.png`,
    mimeType: "image/png",
    buffer: Buffer.from(photo, "base64"),
  }));
  // Calls itself a PNG but holds plain text. It goes in ahead of the good files, so the count of 2
  // images shows that a file that can't be read doesn't stop those after it.
  const broken = { name: "foto.png", mimeType: "image/png", buffer: Buffer.from("nada") };
  await editor.getByLabel("Agregar campo de imagen").setInputFiles([broken, ...files]);
  await editor.getByText("2 / 8 imagenes").waitFor();
  for (const text of ["Tostamos desde 1998", ""]) {
    await editor.getByRole("button", { name: "Agregar campo de texto" }).tap();
    await editor
      .getByRole("textbox", { name: /^Texto \d/ })
      .last()
      .fill(text);
  }
  // The images were added before the texts, so this press is what puts the text first, the order
  // expected in the stored blocks.
  await editor.getByRole("region", { name: "Texto 2" }).getByRole("button", { name: "Subir" }).tap();
  await editor.getByRole("button", { name: "Guardar cambios" }).tap();
  // The dialog held three blocks, the group of images and two texts, but two are kept when it
  // saves.
  await page.getByText("2 bloques").waitFor();
  await page.getByRole("button", { name: "Configurar portada del catalogo" }).tap();
  // Deletes from the reopened draft only. After "Cancelar" the form must still count 2 blocks, and
  // the store must receive both.
  await editor.getByRole("button", { name: "Eliminar" }).first().tap();
  await editor.getByRole("region").nth(2).waitFor({ state: "hidden" });
  await editor.getByRole("button", { name: "Cancelar" }).tap();
  await editor.waitFor({ state: "hidden" });
  await page.getByText("2 bloques").waitFor();
  await page.getByRole("button", { name: "Guardar cambios" }).tap();
  await page.getByText("La configuración está guardada.").waitFor();

  const [store] = await (await openOwnerCloud(owner)).list("stores");
  // Accepts web addresses only, so a photo left in the store as a data URL or a blob address would
  // fail.
  const address = expect.stringMatching(/^https?:/);
  expect(store).toMatchObject({
    catalogEnabled: true,
    catalogAboutBlocks: [
      { type: "text", content: expect.stringContaining("Tostamos desde 1998") },
      { type: "image", src: address, images: [address, address], frame: "square", height: 320, alt: "" },
    ],
    catalogAboutPhotos: [address, address],
  });
  // JPEG can't keep the transparent corner, so it has to be filled with opaque white before
  // saving; unfilled, it would turn black.
  expect(await readCorner(page, store?.catalogAboutPhotos)).toEqual([255, 255, 255, 255]);

  await page.getByRole("button", { name: "Volver a administración" }).tap();
  await page.getByRole("button", { name: "Configuración de tienda" }).tap();
  // The opened section's tab is scrolled into view.
  const section = page.getByRole("button", { name: "Catálogo", exact: true, pressed: true });
  // Measured again at each poll, because the scrolling may still be under way. A right edge beyond
  // the viewport's width means that the tab is cut off.
  const readRightEdge = () => section.evaluate((tab) => tab.getBoundingClientRect().right);
  await expect.poll(readRightEdge, ONE_STEP).toBeLessThanOrEqual(PHONE.viewport.width);
});

/** Runs in the page. Returns two pictures of a circle on a transparent background, as base64. */
function drawPhotos(): string[] {
  return ["#0f766e", "#b45309"].map((colour) => {
    const canvas = document.createElement("canvas");
    Object.assign(canvas, { width: 2_000, height: 1_000 });
    const pen = canvas.getContext("2d");
    if (!pen) return "";
    pen.fillStyle = colour;
    // An angle of 7 exceeds a full turn of about 6.28, so the circle closes. It spans 600 to 1400
    // across and 100 to 900 down, which leaves the corners transparent.
    pen.arc(1_000, 500, 400, 0, 7);
    pen.fill();
    return canvas.toDataURL().split(",")[1] ?? "";
  });
}

function readCorner(page: Page, photos: unknown): Promise<number[]> {
  // Takes the first address only. Loading the photo through `fetch` and a blob keeps the canvas
  // readable; `getImageData` throws once an image from another origin was drawn without
  // permission.
  return page.evaluate(async ([address = ""]) => {
    const photo = await createImageBitmap(await (await fetch(address)).blob());
    const pen = new OffscreenCanvas(photo.width, photo.height).getContext("2d");
    pen?.drawImage(photo, 0, 0);
    // Red, green, blue and alpha of the single pixel at (1, 1), spread into a plain array to
    // compare with the expected list.
    return [...(pen?.getImageData(1, 1, 1, 1).data ?? [])];
  }, photos as string[]);
}
