import { scaleCanvas } from "../../ui/images/canvasExport";
import { getPen } from "../../ui/images/canvasPen";
import { loadImage } from "../../ui/images/loadImage";
import { readScaledPhoto } from "../../ui/images/scaledPhoto";

export const AVATAR_PX = 512;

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
export async function cropChatAvatar({ src, scale, offsetX, offsetY }: AvatarCrop): Promise<string> {
  const image = await loadImage(src);
  const canvas = document.createElement("canvas");
  canvas.width = AVATAR_PX;
  canvas.height = AVATAR_PX;
  const pen = getPen(canvas);
  pen.fillStyle = "#f8fafc";
  pen.fillRect(0, 0, AVATAR_PX, AVATAR_PX);
  const factor = Math.max(AVATAR_PX / image.width, AVATAR_PX / image.height) * scale;
  const [width, height] = [image.width * factor, image.height * factor];
  pen.drawImage(image, (AVATAR_PX - width) / 2 + offsetX, (AVATAR_PX - height) / 2 + offsetY, width, height);
  return canvas.toDataURL("image/jpeg", 0.82);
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
