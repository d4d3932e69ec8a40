import { scaleCanvas } from "../../ui/images/canvasExport";
import { getPen } from "../../ui/images/canvasPen";
import { loadImage } from "../../ui/images/loadImage";
import { readScaledPhoto } from "../../ui/images/scaledPhoto";

const AVATAR_PX = 512;

/** A photo, and the part of it that is a group's picture. */
export interface AvatarCrop {
  src: string;
  /** The scale. With 1, the photo's shorter side fills the square. */
  scale: number;
  /** How far the photo is moved, in pixels of the finished picture. */
  offsetX: number;
  offsetY: number;
}

/** Returns the square as a JPEG in a data URL. Rejects when there is no picture at `src`. */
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

/** Returns the rectangle of the whole photo in relation to the square. */
export function placePhoto(
  photo: { width: number; height: number },
  { scale, offsetX, offsetY }: Omit<AvatarCrop, "src">,
): { left: number; top: number; width: number; height: number } {
  const factor = (AVATAR_PX / Math.min(photo.width, photo.height)) * scale;
  const [width, height] = [photo.width * factor, photo.height * factor];
  return { left: (AVATAR_PX - width) / 2 + offsetX, top: (AVATAR_PX - height) / 2 + offsetY, width, height };
}

/** Large enough for the strongest enlargement to be sharp. */
const LONGEST_SIDE_PX = 1_600;

/**
 * Returns a chosen photo as a data URL. It is small enough to be moved smoothly on a cheap phone. Rejects when the file
 * contains no picture.
 */
export async function readAvatarPhoto(file: Blob): Promise<string> {
  const photo = await readScaledPhoto(file, LONGEST_SIDE_PX);
  const canvas = scaleCanvas(photo, photo.width);
  photo.close();
  return canvas.toDataURL("image/webp", 0.9);
}
