import type { BrowserContext } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { openKit } from "./kitPage";
import { writeNoWebp } from "./writeNoWebp";

test("a mark is drawn into a photo as a whole, whatever the browser can write", async ({ openDevice }) => {
  const photo = await readMarkedPhoto(await openDevice());
  // White on black at half its strength: where its outline meets its letters, nothing is any brighter.
  expect(photo).toEqual({ type: "image/webp", width: 4_096, height: 2_731, strength: "half", logo: "red" });

  const withoutWebp = await openDevice();
  await withoutWebp.addInitScript(writeNoWebp);
  expect(await readMarkedPhoto(withoutWebp)).toEqual({ ...photo, type: "image/jpeg" });
});

async function readMarkedPhoto(device: BrowserContext) {
  const page = await openKit(device, "MarkedPhotos");
  const photo = page.getByRole("figure");
  const pixels = await photo.getByRole("img", { name: "Foto marcada" }).evaluate(async (element) => {
    const image = element as HTMLImageElement;
    await image.decode();
    const { naturalWidth: width, naturalHeight: height } = image;
    const pen = new OffscreenCanvas(width, height).getContext("2d");
    pen?.drawImage(image, 0, 0);
    // Blue: the logo has none.
    const { data = [] } = pen?.getImageData(0, 0, width, height) ?? {};
    let brightest = 0;
    for (let place = 2; place < data.length; place += 4) brightest = Math.max(brightest, data[place] ?? 0);
    const [red = 0, green = 0] = pen?.getImageData(width * 0.1, height * 0.4, 1, 1).data ?? [];
    const strength = brightest > 110 && brightest < 160 ? "half" : brightest;
    return { width, height, strength, logo: red > 200 && green < 30 ? "red" : "" };
  });
  return { type: await photo.getByText("image/").textContent(), ...pixels };
}
