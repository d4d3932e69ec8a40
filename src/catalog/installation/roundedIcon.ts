import { loadImage } from "../../ui/images/loadImage";

interface RoundedIcon {
  source: string;
  size?: number;
}

/**
 * Draws a store's logo as a rounded icon that fills the square. Returns an empty text if the image can't be exported,
 * and rejects if it can't be loaded.
 */
export async function createRoundedIconDataUrl({ source, size = 96 }: RoundedIcon): Promise<string> {
  const image = await loadImage(source);
  const canvas = Object.assign(document.createElement("canvas"), { width: size, height: size });
  const pen = canvas.getContext("2d");
  if (!pen) return "";
  pen.beginPath();
  pen.roundRect(0, 0, size, size, Math.min(20, size / 2));
  pen.clip();
  const [width, height] = [image.naturalWidth || 1, image.naturalHeight || 1];
  const scale = Math.max(size / width, size / height);
  const [drawnWidth, drawnHeight] = [width * scale, height * scale];
  pen.drawImage(image, (size - drawnWidth) / 2, (size - drawnHeight) / 2, drawnWidth, drawnHeight);
  try {
    return canvas.toDataURL("image/png");
  } catch {
    return "";
  }
}
