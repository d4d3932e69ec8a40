/*
 * Follows one cover photo from the owner's file input to a buyer's phone. The picture is drawn in
 * the till's own page, handed to the test as base64 and uploaded from there as a file. The address
 * that the upload leaves in the text box is then the key by which the buyer's page is searched for
 * the same picture. Framing, publishing the design, saving the settings and publishing the catalog
 * have to happen in this order before the buyer arrives.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { designSampleStore } from "../src/store-design/testing/designStore";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { createPublisher } from "./createPublisher";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { getCatalogPath } from "./storeAddress";
import { writeNoWebp } from "./writeNoWebp";

test("a heavy photo becomes a cover that buyers without an account see as it was framed, from a browser that writes no WebP too", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("store-pictures@quorvi.test");
  const premiumStoreConfig = { ...designSampleStore("standard") };
  await (await openOwnerCloud(owner)).write("stores", "la-esquina", { catalogEnabled: true, premiumStoreConfig });
  const till = await openTill(owner, { viewport: { width: 1_440, height: 900 } });
  // Runs in the page that is already open, so it must come before the upload, and a reload in
  // between would undo it. The upload is then expected to end in .jpg.
  await till.evaluate(writeNoWebp);
  await till.getByRole("button", { name: "Administración" }).click();
  await till.getByRole("button", { name: "Configuración de tienda" }).click();
  await till.getByRole("button", { name: "Catálogo", exact: true }).last().click();
  await till.getByRole("button", { name: /^Tienda Online Premium/ }).click();
  await till.getByRole("button", { name: "Diseñar tienda web premium" }).click();

  await till.getByRole("button", { name: "Pro", exact: true }).click();
  const photo = Buffer.from(await till.evaluate(drawNoise), "base64");
  // Makes sure that the photo is over 3 MB (3 × 1,024 × 1,024 bytes) before it is sent. It also
  // stops the test here if nothing could be drawn, since an empty string gives a length of 0.
  expect(photo.length).toBeGreaterThan(3_145_728);
  const field = till.locator("[data-premium-builder-media-editor]").first();
  await field.locator("input[type=file]").setInputFiles({ name: "Mi foto.png", mimeType: "image/png", buffer: photo });
  await field.getByText(/^Quorvi optimizo la imagen automaticamente de 4\.\d MB a \d\.\d MB\.$/).waitFor();
  const address = await field.getByRole("textbox").inputValue();
  // The slashes of the storage path are encoded as %2F in the address.
  expect(address).toMatch(/premiumStores%2Fla-esquina%2Fbrand%2Fcover%2F[\w-]+\.jpg\?/);

  await field.getByRole("button", { name: "Recortar y componer" }).click();
  const zoom = till.getByRole("slider", { name: "Zoom" });
  await zoom.fill("3");
  // The studio has its own undo, which also works after a press beside its buttons. So the picture itself isn't
  // removed.
  await till.getByText("Arrastra la imagen").click();
  await till.keyboard.press("Control+z");
  await expect.poll(() => zoom.inputValue(), ONE_STEP).toBe("1");
  // The same address as before shows that the undo reached the zoom alone and left the uploaded
  // picture in place.
  expect(await field.getByRole("textbox").inputValue()).toBe(address);
  await zoom.fill("2");
  await till.getByRole("button", { name: "Aplicar encuadre" }).click();
  await till.getByRole("button", { name: "Publicar" }).click();
  await till.getByRole("button", { name: "Confirmar publicacion" }).click();
  await till.getByRole("button", { name: "Guardar cambios" }).click();
  await till.getByText("La configuración está guardada.").waitFor();
  await till.getByRole("button", { name: "Ir al catálogo" }).click();
  await publishCatalog(till);

  const buyer = await (await openDevice(PHONE)).newPage();
  // The buyer opens the designed store, whose path differs from the catalog's in this one part.
  await buyer.goto(getCatalogPath(owner).replace("/catalogo/", "/tienda/"));
  // 1,400 is the width that was drawn, so the photo must arrive without being scaled down. The 2
  // is the zoom that was applied last, not the 3 that was undone.
  const shown = { width: 1_400, transform: expect.stringContaining("scale(2)") };
  await expect.poll(() => readPicture(buyer, address), ONE_STEP).toEqual(shown);
});

/** Runs in the page. Returns random pixels, since no other picture of this size is larger as a file. */
function drawNoise(): string {
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width: 1_400, height: 1_000 });
  const pen = canvas.getContext("2d");
  const points = pen?.createImageData(canvas.width, canvas.height);
  if (!pen || !points) return "";
  // Each pixel takes four bytes: red, green, blue and opacity. Indexes 3, 7, 11 and so on are the
  // opacity and stay at 255. The others are random, and the array itself rounds them and caps them
  // at 255, so 255.8 is stored as 255.
  for (let index = 0; index < points.data.length; index++) {
    points.data[index] = index % 4 === 3 ? 255 : Math.random() * 256;
  }
  pen.putImageData(points, 0, 0);
  // A data URL holds its type before the comma and the base64 text after it, and the test needs
  // the text alone.
  return canvas.toDataURL().split(",")[1] ?? "";
}

const readPicture = (page: Page, address: string) =>
  page.evaluate((src) => {
    // Gives undefined until the picture is there and has finished loading, so the caller has to
    // poll. The address must be absolute, because that is how the browser reports src.
    const picture = [...document.images].find((image) => image.src === src && image.complete);
    return picture && { width: picture.naturalWidth, transform: picture.style.transform };
  }, address);
