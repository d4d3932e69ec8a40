import { exportCanvasWithinBudget, scaleCanvas } from "../../ui/images/canvasExport";
import { readScaledPhoto } from "../../ui/images/scaledPhoto";

/** Three times as sharp as it is shown. */
const LOGO_SIDE_PX = 128;
const MAX_LOGO_BYTES = 10_240;

/** The logo of an account from a file, as small as it is shown: it is stored with the account. Fails without a picture. */
export async function readWalletLogo(file: Blob): Promise<string> {
  const picture = await readScaledPhoto(file, LOGO_SIDE_PX);
  const canvas = scaleCanvas(picture, picture.width);
  picture.close();
  // A JPEG would lose what is transparent.
  return exportCanvasWithinBudget(canvas, MAX_LOGO_BYTES, true);
}
