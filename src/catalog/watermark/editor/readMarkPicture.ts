import { exportCanvasWithinBudget, scaleCanvas } from "../../../ui/images/canvasExport";
import { readScaledPhoto } from "../../../ui/images/scaledPhoto";

export const MARK_PICTURE_TYPES = ["image/png", "image/jpeg", "image/webp"];

/** As wide as a mark can be on the largest photo of a catalog. */
const LONGEST_SIDE_PX = 1_024;
const MAX_BYTES = 524_288;

/** The picture from the file, as it lies in the settings until they are saved. Fails for a file that holds none. */
export async function readMarkPicture(file: Blob): Promise<string> {
  const picture = await readScaledPhoto(file, LONGEST_SIDE_PX);
  const canvas = scaleCanvas(picture, picture.width);
  picture.close();
  // A JPEG would lose what is transparent.
  return exportCanvasWithinBudget(canvas, MAX_BYTES, true);
}
