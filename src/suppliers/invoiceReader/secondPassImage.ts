import { drawOnWhite } from "../../core/documents/whitePage";
import { finishInSlices, type SlicedWork } from "../../core/runtime/slices";
import { readScaledPhoto } from "../../ui/images/scaledPhoto";
import { lightenDarkGrounds } from "./darkGrounds";
import { correctShadowsAndContrast } from "./shadowCorrection";
import { eraseTableRules } from "./tableRules";
import { straighten } from "./tilt";

const LONGEST_SIDE = 3_000;
/**
 * The side to which small pictures are enlarged, because small letters are hard to read. Beyond twice their size they
 * only get blurred.
 */
const WANTED_SIDE = 1_800;
const MOST_ENLARGED = 2;

/** Evens out the light, straightens the page and makes it large enough to read. */
export async function prepareSecondPassImage(image: Blob | HTMLCanvasElement): Promise<HTMLCanvasElement> {
  const picture = image instanceof Blob ? await readScaledPhoto(image, LONGEST_SIDE) : image;
  const pen = drawOnWhite(picture, scaleForReading(picture));
  if ("close" in picture) picture.close();
  await changePixels(pen, correctShadowsAndContrast);
  const level = straighten(pen);
  await changePixels(level, lightenDarkGrounds, eraseTableRules);
  return level.canvas;
}

/** Changes the pixels in slices. There are millions of them, and a phone's screen would freeze for seconds. */
async function changePixels(
  pen: CanvasRenderingContext2D,
  ...changes: ((pixels: ImageData) => SlicedWork<void>)[]
): Promise<void> {
  const pixels = pen.getImageData(0, 0, pen.canvas.width, pen.canvas.height);
  for (const change of changes) await finishInSlices(change(pixels));
  pen.putImageData(pixels, 0, 0);
}

function scaleForReading({ width, height }: { width: number; height: number }) {
  const side = Math.max(width, height);
  const wanted = side < WANTED_SIDE ? Math.min(MOST_ENLARGED * side, WANTED_SIDE) : Math.min(side, LONGEST_SIDE);
  return { width: (width * wanted) / side, height: (height * wanted) / side };
}
