/*
 * Uploads plain coloured photos and recognises them by colour, so that each check can tell which
 * photos a product has and in which order. Two tests work in the product editor alone, on leaving
 * photos out and on moving and changing them. The third saves a photo in the office, opens it for
 * adjustment in the shop and looks for it at the counter without a network. Photos are adjusted
 * one at a time in a dialog, so the helpers wait for each to arrive before going on.
 */
import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { createFinger } from "./finger";
import { editProduct, findProduct, openInventory } from "./inventoryPage";
import { openKit } from "./kitPage";
import { createOwner, signIn } from "./signIn";

test("several photos are adjusted one after the other, and each can be left out", async ({ openDevice }) => {
  const page = await openNewProduct(await openKit(await openDevice(PHONE), "ProductPhotos", "ProductEditor"));
  // Claims to be a JPEG but holds four letters, so it cannot be decoded.
  const broken = { name: "rota.jpg", mimeType: "image/jpeg", buffer: Buffer.from("nada") };
  const [red, green, blue] = [
    await takePhoto(page, "red"),
    await takePhoto(page, "green"),
    await takePhoto(page, "blue"),
  ];

  // The broken file comes first and must not stop the others. Red is then the first photo to
  // adjust, followed by green and blue.
  await upload(page, [broken, red, green, blue]);
  await takeOver(page, 1);
  await page.getByText("Se omitio 1 foto que no se pudo procesar. Las demas siguen disponibles.").waitFor();
  expect(await readPhotos(page)).toEqual(["red"]);

  // Green is open here and blue is the one still waiting. Going back to the editor loses nothing,
  // and the second attempt leaves out green alone.
  await cancelPhoto(page);
  await page.getByText("Aun quedan 1 foto pendiente por ajustar.").waitFor();
  await press(page, "Volver al editor");
  await cancelPhoto(page);
  await press(page, "Cancelar solo esta foto y continuar");
  await takeOver(page, 2);
  expect(await readPhotos(page)).toEqual(["red", "blue"]);

  // Cancelling all drops both new photos, but not the two that the product already has.
  await upload(page, [red, green]);
  await cancelPhoto(page);
  await press(page, "Cancelar todas las fotos");
  await page.getByRole("dialog", { name: "Ajustar foto" }).waitFor({ state: "detached" });
  // With no usable photo in the selection, the message is a different one from that for a partly
  // broken selection.
  await upload(page, [broken]);
  await page.getByText("No se pudo procesar la foto seleccionada.").waitFor();
  expect(await readPhotos(page)).toEqual(["red", "blue"]);
});

test("photos are put in order by button and by finger, and changed in their place", async ({ openDevice }) => {
  const page = await openNewProduct(await openKit(await openDevice(PHONE), "ProductPhotos", "ProductEditor"));
  await upload(page, [await takePhoto(page, "red"), await takePhoto(page, "green"), await takePhoto(page, "blue")]);
  // Taking over one photo brings up the next, so the count grows by one with each step.
  for (const count of [1, 2, 3]) await takeOver(page, count);
  expect(await button(page, "Mover foto 1 a la izquierda").isDisabled()).toBe(true);
  await press(page, "Mover foto 1 a la derecha");
  expect(await readPhotos(page)).toEqual(["green", "red", "blue"]);

  const finger = await createFinger(page);
  await finger.press(button(page, "Arrastrar foto 3"));
  await finger.moveTo(button(page, "Editar foto 1"));
  await finger.lift();
  // Dragging inserts the photo and moves the others along: green, red, blue becomes blue, green,
  // red. Exchanging the first and the third would give blue, red, green.
  await expect.poll(() => readPhotos(page)).toEqual(["blue", "green", "red"]);

  await press(page, "Editar foto 2");
  await press(page, "Usar foto");
  await page.getByRole("dialog", { name: "Ajustar foto" }).waitFor({ state: "detached" });
  // The changed photo keeps its second place instead of being added at the end.
  expect(await readPhotos(page)).toEqual(["blue", "green", "red"]);
  await press(page, "Quitar foto 1");
  expect(await readPhotos(page)).toEqual(["green", "red"]);
});

test("a photo taken in the office can be adjusted in the shop, and is there at the counter without a network", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createOwner("product-photo@quorvi.test");
  const office = await openInventory(await openTill(owner));
  await editProduct(office, "Pan campesino");
  // Replaces the product's photo with a blue one, so that blue in the shop proves that the
  // office's change arrived.
  await press(office, "Quitar foto 1");
  await upload(office, [await takePhoto(office, "blue")]);
  await takeOver(office, 1);
  await press(office, "Guardar producto");

  const device = await openDevice({ ...PHONE, serviceWorkers: "allow" });
  const shop = await device.newPage();
  await shop.goto("/login");
  // The page is later opened without a network, which needs an active service worker.
  await shop.evaluate(() => navigator.serviceWorker.ready);
  await signIn(shop, owner);
  await openInventory(shop);
  const listed = (await findProduct(shop, "Pan campesino")).locator("img");
  await expect.poll(() => readColours(listed), ONE_STEP).toEqual(["blue"]);
  await editProduct(shop, "Pan campesino");
  await press(shop, "Editar foto 1");
  // Takes the photo over in the editor without saving the product, so the stored photo remains the
  // office's.
  await press(shop, "Usar foto");
  await shop.getByRole("dialog", { name: "Ajustar foto" }).waitFor({ state: "detached" });
  expect(await readPhotos(shop)).toEqual(["blue"]);

  // Runs inside the page, so it must not use variables of the test. A cache that does not exist
  // yet is created empty and counts as 0.
  const countPhotos = async () => (await (await caches.open("quorvi-inventory-media-v1")).keys()).length;
  // Waits until both sizes of the photo are stored: the one for the list and the full one.
  await expect.poll(() => shop.evaluate(countPhotos), ONE_STEP).toBe(2);
  await device.setOffline(true);
  // Loads the application anew, so the photo has to come from the device and not from the open
  // page.
  await shop.goto("/login");
  await button(shop, "Buscar").tap();
  await shop.getByRole("searchbox", { name: "Buscar producto" }).fill("Pan campesino");
  const bread = shop.getByRole("img", { name: "Pan campesino" });
  await bread.waitFor();
  expect(await readColours(bread)).toEqual(["blue"]);
});

async function openNewProduct(page: Page): Promise<Page> {
  await press(page, "Nuevo");
  return page;
}

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const press = (page: Page, name: string) => button(page, name).click();
const cancelPhoto = (page: Page) =>
  page.getByRole("dialog", { name: "Ajustar foto" }).getByRole("button", { name: "Cancelar" }).click();

/** Takes over the photo, and waits until the product has this number of photos. */
async function takeOver(page: Page, count: number): Promise<void> {
  await press(page, "Usar foto");
  // Waits for the last of the expected photos by its position, which counts from 0.
  await page
    .getByTitle("Editar foto")
    .nth(count - 1)
    .waitFor();
}

type Photo = Awaited<ReturnType<typeof takePhoto>>;

async function upload(page: Page, photos: Photo[]): Promise<void> {
  // Starts to listen before the click, or the event could pass unnoticed.
  const picker = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: /^Subir/ }).click();
  await (await picker).setFiles(photos);
}

/** Creates a photo that is larger than any that is stored. */
async function takePhoto(page: Page, colour: string) {
  // Draws in the browser, which gets the colour as an argument because it cannot see the test's
  // variables. The data URL's part after the comma is the file in base64.
  const content = await page.evaluate((fillStyle) => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 3_000, height: 3_000 });
    const pen = canvas.getContext("2d");
    if (pen) Object.assign(pen, { fillStyle }).fillRect(0, 0, canvas.width, canvas.height);
    return canvas.toDataURL("image/jpeg").split(",")[1] ?? "";
  }, colour);
  return { name: `${colour}.jpg`, mimeType: "image/jpeg", buffer: Buffer.from(content, "base64") };
}

/** Returns the colours of the product's photos in their order. */
function readPhotos(page: Page): Promise<string[]> {
  return readColours(page.locator("[data-quorvi-reorder-item] img"));
}

function readColours(photos: Locator): Promise<string[]> {
  return photos.evaluateAll((images) =>
    Promise.all(
      images.map(async (image) => {
        // Waits until the image can be drawn. Otherwise the pixel could stay empty, and its zeros
        // would be read as green.
        await (image as HTMLImageElement).decode();
        const pen = new OffscreenCanvas(1, 1).getContext("2d");
        // Shrinks the whole photo to one pixel, which is enough because each photo has a single
        // colour.
        pen?.drawImage(image as HTMLImageElement, 0, 0, 1, 1);
        const [red = 0, green = 0, blue = 0] = pen?.getImageData(0, 0, 1, 1).data ?? [];
        // Compares the channels loosely, since JPEG may shift them a little. CSS green is 0, 128,
        // 0, so it passes neither the test for red nor the one for blue.
        return red > 100 ? "red" : blue > green ? "blue" : "green";
      }),
    ),
  );
}
