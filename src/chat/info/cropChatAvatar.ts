import { scaleCanvas } from "../../ui/images/canvasExport";
import { getPen } from "../../ui/images/canvasPen";
import { loadImage } from "../../ui/images/loadImage";
import { readScaledPhoto } from "../../ui/images/scaledPhoto";

const AVATAR_PX = 512;

/** A photo, and which part of it a group shows. */
export interface AvatarCrop {
  src: string;
  /** 1 fills the square with the photo's shorter side. */
  scale: number;
  /** How far the photo is moved, in pixels of the finished picture. */
  offsetX: number;
  offsetY: number;
}

/** A square JPEG, as a data address. Fails when there is no picture at `src`. */
export async function cropChatAvatar(crop: AvatarCrop): Promise<string> {
  const image = await loadImage(crop.src);
  const canvas = document.createElement("canvas");
  canvas.width = AVATAR_PX;
  canvas.height = AVATAR_PX;
  const pen = getPen(canvas);
  pen.fillStyle = "#f8fafc";
  pen.fillRect(0, 0, AVATAR_PX, AVATAR_PX);
  const { left, top, width, height } = placePhoto(image, crop);
  pen.drawImage(image, left, top, width, height);
  return canvas.toDataURL("image/jpeg", 0.82);
}

/** Where the whole photo lies, of which the square shows its part. */
export function placePhoto(
  photo: { width: number; height: number },
  { scale, offsetX, offsetY }: Omit<AvatarCrop, "src">,
): { left: number; top: number; width: number; height: number } {
  const factor = (AVATAR_PX / Math.min(photo.width, photo.height)) * scale;
  const [width, height] = [photo.width * factor, photo.height * factor];
  return { left: (AVATAR_PX - width) / 2 + offsetX, top: (AVATAR_PX - height) / 2 + offsetY, width, height };
}

/** As sharp as the closest crop of a photo can show it. */
const LONGEST_SIDE_PX = 1_600;

/** A picked photo as a data address, small enough to be moved about on a cheap phone. Fails when the file holds no picture. */
export async function readAvatarPhoto(file: Blob): Promise<string> {
  const photo = await readScaledPhoto(file, LONGEST_SIDE_PX);
  const canvas = scaleCanvas(photo, photo.width);
  photo.close();
  return canvas.toDataURL("image/webp", 0.9);
}
