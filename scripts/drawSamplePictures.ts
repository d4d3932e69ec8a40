// Makes photos of the sample stores' drawings, after one of them was changed: run `npx tsx scripts/drawSamplePictures.ts`.
import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { chromium } from "playwright-core";
import { shopGoods } from "../backend/samples/catalog";
import { drawPicture, getPhotoFile, PHOTOS_FOLDER } from "../backend/samples/drawing";
import { menuGoods } from "../backend/samples/restaurant/menu";
import { findChromium } from "./chromium";

const pictures = [shopGoods, menuGoods]
  .flatMap(({ categories }) => categories)
  .flatMap(({ ground, products }) =>
    products
      .flatMap(({ drawing, variants = [] }) => [drawing, ...variants.map((variant) => variant.drawing)])
      .flatMap((drawing) => (drawing ? [drawPicture(drawing, ground)] : [])),
  );

rmSync(PHOTOS_FOLDER, { recursive: true, force: true });
mkdirSync(PHOTOS_FOLDER);
const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();
for (const picture of pictures) {
  const photo = await page.evaluate(photograph, picture);
  writeFileSync(getPhotoFile(picture), Buffer.from(photo, "base64"));
}
await browser.close();

/** Runs in the page. */
async function photograph(picture: string): Promise<string> {
  const image = new Image();
  image.src = `data:image/svg+xml,${encodeURIComponent(picture)}`;
  await image.decode();
  const canvas = document.createElement("canvas");
  canvas.width = canvas.height = 320;
  canvas.getContext("2d")?.drawImage(image, 0, 0, 320, 320);
  return canvas.toDataURL("image/webp", 0.8).split(",")[1] ?? "";
}
