// Turns the drawings of the sample stores into photos. Run it after a drawing was changed: `npx tsx
// scripts/drawSamplePictures.ts`.
import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { chromium } from "playwright-core";
import { shopGoods } from "../backend/samples/catalog";
import { drawPicture, getPhotoFile, PHOTOS_FOLDER, SCENES_FOLDER } from "../backend/samples/drawing";
import {
  drawIdentityPhoto,
  getIdentityPhotoFile,
  IDENTITY_PHOTO_SIZE,
  identityPhotoKinds,
} from "../backend/samples/office/identityPhotos";
import { menuGoods } from "../backend/samples/restaurant/menu";
import { drawScene, sceneNames } from "../backend/samples/scenes";
import { findChromium } from "./chromium";

/**
 * Collects the drawings of both sample stores as SVG text. A product adds its own drawing and
 * those of its variants, on the ground of its category; one without a drawing adds an empty list
 * and so disappears.
 */
const pictures = [shopGoods, menuGoods]
  .flatMap(({ categories }) => categories)
  .flatMap(({ ground, products }) =>
    products
      .flatMap(({ drawing, variants = [] }) => [drawing, ...variants.map((variant) => variant.drawing)])
      .flatMap((drawing) => (drawing ? [drawPicture(drawing, ground)] : [])),
  );

// Clears out photos whose drawings no longer exist. `force` allows the folder to be missing, as on
// a first run.
rmSync(PHOTOS_FOLDER, { recursive: true, force: true });
const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();
for (const picture of pictures) await savePhoto(getPhotoFile(picture), { picture, width: 320, height: 320 });
for (const name of sceneNames) {
  await savePhoto(join(SCENES_FOLDER, `${name}.webp`), { picture: drawScene(name), width: 1_440, height: 900 });
}
for (const kind of identityPhotoKinds) {
  await savePhoto(getIdentityPhotoFile(kind), { picture: drawIdentityPhoto(kind), ...IDENTITY_PHOTO_SIZE });
}
await browser.close();

interface Shot {
  picture: string;
  width: number;
  height: number;
}

/**
 * The page can return text but no binary data through evaluate, so the photo travels as base64 and
 * is decoded here.
 */
async function savePhoto(file: string, shot: Shot): Promise<void> {
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, Buffer.from(await page.evaluate(photograph, shot), "base64"));
}

/** Runs in the browser's page. */
async function photograph({ picture, width, height }: Shot): Promise<string> {
  const image = new Image();
  // Encoding is needed because a "#" in the SVG, as in a colour, would otherwise end the data URL.
  image.src = `data:image/svg+xml,${encodeURIComponent(picture)}`;
  // Drawing before the image is decoded would leave the canvas empty.
  await image.decode();
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width, height });
  canvas.getContext("2d")?.drawImage(image, 0, 0, width, height);
  // Cuts off the part before the comma, which names the type, and keeps the base64 text.
  return canvas.toDataURL("image/webp", 0.8).split(",")[1] ?? "";
}
