/*
 * Encodes a picked picture as a data URL and chooses the ground it stands on. Anything but a PNG
 * gets black at once; a PNG is first shrunk onto a small canvas, where its dark pixels are
 * counted.
 */
import { readBlobAsBase64 } from "../../core/native/fileContents";
import { loadImage } from "./loadImage";

/** A picked picture, as the logo editor takes it. */
export async function readLogoFile(file: Blob): Promise<{ src: string; background: "transparent" | "black" }> {
  const src = `data:${file.type};base64,${await readBlobAsBase64(file)}`;
  const image = await loadImage(src);
  if (!image.naturalWidth || !image.naturalHeight) throw new Error("invalid-logo-dimensions");
  return { src, background: file.type === "image/png" && hasDarkDrawing(image) ? "transparent" : "black" };
}

const SAMPLE_EDGE = 80;
const OPAQUE_FROM = 40;
const NEAR_BLACK_BELOW = 45;
const DARK_SHARE = 0.08;

/** A black drawing would vanish on a black ground. */
function hasDarkDrawing(image: HTMLImageElement): boolean {
  const canvas = document.createElement("canvas");
  canvas.width = SAMPLE_EDGE;
  canvas.height = SAMPLE_EDGE;
  const pen = canvas.getContext("2d");
  if (!pen) return false;
  pen.drawImage(image, 0, 0, SAMPLE_EDGE, SAMPLE_EDGE);
  const { data } = pen.getImageData(0, 0, SAMPLE_EDGE, SAMPLE_EDGE);

  let [opaque, dark] = [0, 0];
  for (let start = 0; start < data.length; start += 4) {
    const [red = 0, green = 0, blue = 0, alpha = 0] = data.subarray(start, start + 4);
    // A clear pixel reads as 0, 0, 0 and would otherwise count as black.
    if (alpha < OPAQUE_FROM) continue;
    opaque++;
    if (Math.max(red, green, blue) < NEAR_BLACK_BELOW) dark++;
  }
  // Of 1,000 opaque pixels, 81 dark ones are enough and 80 are not. With no opaque pixel, 0 > 0
  // gives false.
  return dark > opaque * DARK_SHARE;
}
