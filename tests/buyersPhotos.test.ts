/*
 * Tries the gallery of a store's kit page in two ways: with a simulated finger on a phone, and
 * with mouse, keyboard and browser history. The label of the small frame and the alternative text
 * of the large photo tell which picture is showing.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { createFinger } from "./finger";
import { openKit } from "./kitPage";

test("a buyer turns a store's photos with a finger, and looks at one closely", async ({ openDevice }) => {
  const page = await openKit(await openDevice(PHONE), "AboutAStore");
  const finger = await createFinger(page);
  const frame = page.getByRole("button", { name: /^Abrir imagen/ }).first();
  const readName = () => frame.getAttribute("aria-label");

  // A swipe of 40 pixels is too short to turn the photo, and one of 60 is enough.
  await finger.swipe(frame, -40);
  expect(await readName()).toBe("Abrir imagen 1");
  await finger.swipe(frame, -60);
  await expect.poll(readName).toBe("Abrir imagen 2");

  const viewer = page.getByRole("dialog", { name: "Imagen en pantalla completa" });
  // Spreading two fingers to 1.2 times their distance opens nothing, while 1.4 times opens the
  // viewer.
  await finger.spread(frame, [100, 120]);
  expect(await viewer.count()).toBe(0);
  await finger.spread(frame, [100, 140]);
  await finger.swipe(viewer.getByAltText("Imagen 2 de 5"), 60);
  const photo = viewer.getByAltText("Imagen 1 de 5");
  await photo.waitFor();
  expect(await viewer.getByRole("button").count()).toBe(0);

  const readWidth = async () => Math.round((await photo.boundingBox())?.width ?? 0);
  await finger.spread(photo, [100, 200]);
  await expect.poll(readWidth).toBe(720);
  // An enlarged photo moves with the finger, and isn't replaced by the next one.
  await finger.swipe(photo, -100);
  // At double size the photo is 720 wide on a width of 360, so it starts at (360 - 720) / 2 =
  // -180. Moving it by -100 gives -280. The precision of -1 allows a difference of less than 5
  // pixels.
  await expect.poll(async () => (await photo.boundingBox())?.x).toBeCloseTo(-280, -1);
  await photo.dblclick();
  await expect.poll(readWidth).toBe(360);

  await finger.press(photo);
  await finger.moveTo(viewer, { fromBottom: 20 });
  await finger.lift();
  await viewer.waitFor({ state: "hidden" });
  // The viewer was opened at the second photo and left at the first, and the frame underneath has
  // followed it.
  expect(await readName()).toBe("Abrir imagen 1");
});

test("on a store's own page, back closes the photo and nothing else", async ({ openDevice }) => {
  const page = await openKit(await openDevice(), "AboutAStore");
  // Both entries share one address, so only their state tells them apart. A back that went too far
  // would read "before".
  await page.evaluate(() => {
    history.replaceState({ place: "before" }, "", "/catalogo/el-faro");
    history.pushState({ place: "catalog" }, "");
  });
  const open = () => page.getByRole("button", { name: "Abrir imagen 3" }).first().click();
  const viewer = page.getByRole("dialog");

  await open();
  await viewer.getByAltText("Imagen 3 de 5").waitFor();
  // Moving on to another photo must not add to the history, because a single back has to close the
  // viewer.
  await page.keyboard.press("ArrowRight");
  await viewer.getByAltText("Imagen 4 de 5").waitFor();
  await page.goBack();
  await viewer.waitFor({ state: "hidden" });
  expect(await readPlace(page)).toBe("catalog");

  await open();
  await viewer.getByRole("button", { name: "Cerrar imagen" }).click();
  await expect.poll(() => page.evaluate(() => history.state.quorviPublicImageViewer)).toBeUndefined();
  expect(await readPlace(page)).toBe("catalog");
});

const readPlace = (page: Page) => page.evaluate(() => history.state.place);
