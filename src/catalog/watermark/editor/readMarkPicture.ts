import { exportCanvasWithinBudget, scaleCanvas } from "../../../ui/images/canvasExport";
import { readScaledPhoto } from "../../../ui/images/scaledPhoto";

export const MARK_PICTURE_TYPES = ["image/png", "image/jpeg", "image/webp"];

/** The largest width of a watermark on a catalog's largest photos. */
const LONGEST_SIDE_PX = 1_024;
const MAX_BYTES = 524_288;

/**
 * Reads the picture as a text, which is part of the settings until they are saved. Rejects if the file isn't a picture.
 */
export async function readMarkPicture(file: Blob): Promise<string> {
  const picture = await readScaledPhoto(file, LONGEST_SIDE_PX);
  const canvas = scaleCanvas(picture, picture.width);
  picture.close();
  // The picture is exported with transparency, which a JPEG would lose.
  return exportCanvasWithinBudget(canvas, MAX_BYTES, true);
}
