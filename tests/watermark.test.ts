/*
 * Follows a watermark from the owner's touch tablet to the published photo. The test sets the
 * mark's size and opacity in the editor, saves, compares what the cloud then holds, publishes the
 * catalog and measures the colour of a photo on another device. The steps build on one another:
 * the 48% reached with two fingers is expected again in the slider, in the stored layer and in the
 * pixels. Both helpers at the end work inside a browser page, where their code can use only what
 * is passed in.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { createPublisher } from "./createPublisher";
import { createFinger } from "./finger";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { readPublishedProducts } from "./publishedProducts";

/**
 * Playwright refuses tap() in a context without hasTouch.
 */
const TABLET = { viewport: { width: 820, height: 1_180 }, hasTouch: true };

test("a mark that two fingers made larger on the preview is as large on the photos that buyers see", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("watermark@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", { catalogEnabled: true });
  const page = await openTill(owner, TABLET);
  const finger = await createFinger(page);
  await page.getByRole("button", { name: "Administración" }).tap();
  await page.getByRole("button", { name: "Configuración de tienda" }).tap();
  await page.getByRole("navigation", { name: "Secciones" }).getByRole("button", { name: "Catálogo" }).tap();
  await page.getByRole("button", { name: "Configurar y previsualizar" }).tap();

  const editor = page.getByRole("dialog", { name: "Marca de agua del catálogo" });
  const picture = editor.getByLabel("Imagen de la marca", { exact: true });
  await picture.setInputFiles({ name: "logo.gif", mimeType: "image/gif", buffer: Buffer.from("GIF89a") });
  // Waiting here, before the next file is given, ties the refusal to the GIF.
  await editor.getByText("Selecciona una imagen JPG, PNG o WebP.").waitFor();
  const square = Buffer.from(await page.evaluate(drawRedSquare), "base64");
  await picture.setInputFiles({ name: "logo.png", mimeType: "image/png", buffer: square });
  await finger.spread(editor.getByAltText("Imagen de marca 1"), [30, 60]);
  await editor.getByText("48% del ancho de la foto").waitFor();

  // Scrolling down the page with a finger on the sliders must not change them.
  const size = editor.getByRole("slider", { name: "Tamaño de imagen" });
  await finger.pullDown(size, -120);
  expect(await size.inputValue()).toBe("48");
  // Unlike the pull before it, this swipe has to move its slider.
  await finger.swipe(editor.getByRole("slider", { name: "Opacidad" }), 400);
  await editor.getByText("90%").waitFor();

  await editor.getByRole("button", { name: "Ver previsualización en pantalla completa" }).tap();
  const preview = page.getByRole("dialog", { name: "Vista completa de marca de agua" });
  await preview.waitFor();
  // Back may close the full view alone: the editor must still be open for the tap on Listo.
  await page.goBack();
  await preview.waitFor({ state: "hidden" });
  await editor.getByRole("button", { name: "Listo" }).tap();

  const save = page.getByRole("button", { name: "Guardar cambios" });
  await page.context().setOffline(true);
  // This attempt has to fail visibly and keep the settings, since the second tap saves them
  // without anything being entered again.
  await save.tap();
  await page.getByText("Sin conexión a internet.").waitFor();
  await page.context().setOffline(false);
  await save.tap();
  await page.getByText("La configuración está guardada.").waitFor();
  const [store] = await cloud.list("stores");
  const layer = {
    type: "image",
    imageUrl: expect.stringMatching(/^https?:/),
    position: "custom",
    imageSizePercent: 48,
  };
  // Further fields, such as the opacity, are passed over, but there must be exactly one layer. The
  // address pattern turns down an image stored as a data: URL.
  expect(store?.catalogWatermark).toMatchObject({ enabled: true, embedded: false, layers: [layer] });

  await publishCatalog(page);
  const buyer = await (await openDevice()).newPage();
  const [photo = ""] = (await readPublishedProducts(buyer, owner)).flatMap(({ images = [] }) => images);
  // The first place is within the mark, but only since the fingers have enlarged it. The second is outside.
  const [marked, plain] = await readRedness(buyer, photo, [0.66, 0.1]);
  // Red at 90% opacity over white or grey leaves about 230 (255 less 25), and unmarked grey leaves
  // 0. The limits allow for what compression shifts.
  expect(marked).toBeGreaterThan(150);
  expect(plain).toBeLessThan(50);
});

/** Runs in the page. */
function drawRedSquare(): string {
  const canvas = document.createElement("canvas");
  const pen = canvas.getContext("2d");
  // Sizing a canvas resets its pen, so the colour must be set afterwards.
  Object.assign(canvas, { width: 200, height: 200 });
  Object.assign(pen ?? {}, { fillStyle: "#ff0000" });
  pen?.fillRect(0, 0, 200, 200);
  return canvas.toDataURL().split(",")[1] ?? "";
}

/**
 * Returns how much more red than green the photo has at the height of the mark. The places are given as shares of its
 * width.
 */
function readRedness(page: Page, photo: string, shares: number[]): Promise<number[]> {
  return page.evaluate(
    async ([address, places]) => {
      const bitmap = await createImageBitmap(await (await fetch(address)).blob());
      const { width, height } = bitmap;
      const pen = new OffscreenCanvas(width, height).getContext("2d");
      pen?.drawImage(bitmap, 0, 0);
      return places.map((share) => {
        // In a photo of 1000 by 800, the share 0.66 reads the pixel at 660, 680. Without a pen
        // both colours count as 0.
        const [red = 0, green = 0] = pen?.getImageData(width * share, height * 0.85, 1, 1).data ?? [];
        return red - green;
      });
    },
    [photo, shares] as const,
  );
}
