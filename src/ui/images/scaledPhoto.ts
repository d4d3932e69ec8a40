import { loadImage } from "./loadImage";

/**
 * A photo from a file, with no side longer than this. Phones take photos of fifty megapixels: the browser scales them while
 * it reads them, beside the page, which goes on answering. Fails when there is no picture in the file.
 */
export async function readScaledPhoto(file: Blob, longestSide: number): Promise<ImageBitmap> {
  const address = URL.createObjectURL(file);
  try {
    // This image only tells the size: the browser doesn't decode one that nobody draws.
    const image = await loadImage(address);
    const scale = Math.min(1, longestSide / Math.max(image.width, image.height));
    const options: ImageBitmapOptions = {
      resizeWidth: Math.ceil(image.width * scale),
      resizeHeight: Math.ceil(image.height * scale),
      resizeQuality: "medium",
    };
    // A drawing made of lines can't be read from its file.
    return await createImageBitmap(file, options).catch(() => createImageBitmap(image, options));
  } finally {
    URL.revokeObjectURL(address);
  }
}
