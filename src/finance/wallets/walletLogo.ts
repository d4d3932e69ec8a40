import { exportCanvasWithinBudget, scaleCanvas } from "../../ui/images/canvasExport";
import { readScaledPhoto } from "../../ui/images/scaledPhoto";

/** Three times the size in which it is shown, for sharp screens. */
const LOGO_SIDE_PX = 128;
const MAX_LOGO_BYTES = 10_240;

/**
 * Reads a logo from a file and shrinks it, since it is stored inside the account's record. Rejects when the file is no
 * picture.
 */
export async function readWalletLogo(file: Blob): Promise<string> {
  const picture = await readScaledPhoto(file, LOGO_SIDE_PX);
  const canvas = scaleCanvas(picture, picture.width);
  picture.close();
  // Keeps transparency, which a JPEG would lose.
  return exportCanvasWithinBudget(canvas, MAX_LOGO_BYTES, true);
}
