import { exportCanvasWithinBudget, productPhotoExportPreset, scaleCanvas } from "../../../ui/images/canvasExport";
import { readScaledPhoto } from "../../../ui/images/scaledPhoto";

const LONGEST_SIDE = 1_600;

/** One after the other: a phone hasn't the memory for all at once. A file that holds no picture gives none. */
export async function compressImageFiles(files: readonly File[]): Promise<string[]> {
  const photos: string[] = [];
  for (const file of files) {
    const photo = await compressImageFileToDataUrl(file).catch(() => "");
    if (photo) photos.push(photo);
  }
  return photos;
}

async function compressImageFileToDataUrl(file: File): Promise<string> {
  const photo = await readScaledPhoto(file, LONGEST_SIDE);
  const { maxBytes, compressionOptions } = productPhotoExportPreset;
  const canvas = scaleCanvas(photo, photo.width);
  photo.close();
  return exportCanvasWithinBudget(canvas, maxBytes, false, { ...compressionOptions, withoutPng: true });
}
