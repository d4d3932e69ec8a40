/*
 * Turns a chosen file into a data URL small enough to be stored with a block, by reading it scaled
 * down, drawing it on a canvas and exporting that within a limit of bytes.
 */
import { exportCanvasWithinBudget, productPhotoExportPreset, scaleCanvas } from "../../../ui/images/canvasExport";
import { readScaledPhoto } from "../../../ui/images/scaledPhoto";

const LONGEST_SIDE = 1_600;

/** Returns the compressed photo. Empty if the file isn't a picture. */
export function compressPhoto(file: File): Promise<string> {
  // Failures while scaling or exporting also end up empty, and `readPhotos` skips such files.
  return compressImageFileToDataUrl(file).catch(() => "");
}

async function compressImageFileToDataUrl(file: File): Promise<string> {
  const photo = await readScaledPhoto(file, LONGEST_SIDE);
  const { maxBytes, compressionOptions } = productPhotoExportPreset;
  const canvas = scaleCanvas(photo, photo.width);
  // Released only after the canvas has been made from it.
  photo.close();
  return exportCanvasWithinBudget(canvas, maxBytes, false, { ...compressionOptions, withoutPng: true });
}
