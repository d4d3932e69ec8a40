const LONGEST_SIDE = 640;
const QUALITY = 0.84;

interface Thumbnail {
  picture: Blob;
  width: number;
  height: number;
}

/** Small enough for a list of hundreds on a phone. Fails where the browser can't read or draw the photo. */
export async function drawThumbnail(photo: Blob): Promise<Thumbnail> {
  const source = await createImageBitmap(photo);
  const scale = Math.min(1, LONGEST_SIDE / Math.max(source.width, source.height));
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, Math.round(source.width * scale));
  canvas.height = Math.max(1, Math.round(source.height * scale));
  const pen = canvas.getContext("2d");
  if (!pen) throw new Error("canvas-unavailable");
  pen.imageSmoothingQuality = "high";
  pen.drawImage(source, 0, 0, canvas.width, canvas.height);
  source.close();
  const { width, height } = canvas;
  return { picture: await encode(canvas), width, height };
}

function encode(canvas: HTMLCanvasElement): Promise<Blob> {
  return new Promise((resolve, reject) => {
    const take = (picture: Blob | null) => (picture ? resolve(picture) : reject(new Error("canvas-unavailable")));
    canvas.toBlob(take, "image/webp", QUALITY);
  });
}
