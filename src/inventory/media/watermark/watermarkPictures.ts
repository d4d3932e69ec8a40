import { readPictureDataUrl } from "../../../core/backend/storeMedia";
import { fetchReadablePhoto } from "../../../core/runtime/mediaRequestCache";
import { limitSilence, readParts } from "../../../core/runtime/silenceLimit";
import { withTimeout } from "../../../core/runtime/timeLimits";
import { imageProxyUrl } from "../../../core/settings/deploymentSettings";
import { readScaledPhoto } from "../../../ui/images/scaledPhoto";

/** This file loads the pictures that make up a marked photo: the photo itself, and the logos on it. */
const WATERMARK_IMAGE_TIMEOUT_MS = 30_000;
const WATERMARK_MAX_CANVAS_SIDE = 4_096;

/** Loads a picture from its address, or from the text that contains it. */
export async function fetchWatermarkSourceBlob(source: string): Promise<Blob> {
  if (!source) throw new Error("catalog-watermark-image-url-missing");
  const inlinePicture = readPictureDataUrl(source);
  if (inlinePicture) return inlinePicture;
  let cause: unknown;
  for (const address of [source, ...listProxyAddresses(source)]) {
    try {
      return await fetchPicture(address);
    } catch (error) {
      cause = error;
    }
  }
  const message =
    "No se pudo descargar una foto pública para aplicar la marca de agua. Revisa que la imagen siga disponible.";
  throw new Error(message, { cause });
}

/**
 * Some sites show their pictures but don't let pages read them. The proxy can read them, though not every deployment
 * has one.
 */
function listProxyAddresses(source: string): string[] {
  if (!imageProxyUrl || !/^https:/i.test(source)) return [];
  const address = new URL(imageProxyUrl);
  for (const [name, value] of Object.entries({ url: source, output: "webp", q: "100" })) {
    address.searchParams.set(name, value);
  }
  return [address.href];
}

async function fetchPicture(address: string): Promise<Blob> {
  const { signal, hear, end } = limitSilence(WATERMARK_IMAGE_TIMEOUT_MS);
  try {
    const response = await fetchReadablePhoto(address, signal);
    if (!response.ok) throw new Error("catalog-watermark-image-fetch-failed");
    const parts = [];
    for await (const part of readParts(response, hear)) parts.push(part);
    const picture = new Blob(parts, { type: response.headers.get("Content-Type") ?? "" });
    if (!picture.size) throw new Error("catalog-watermark-image-empty");
    return picture;
  } finally {
    end();
  }
}

export async function decodeWatermarkImage(picture: Blob): Promise<ImageBitmap> {
  if (typeof createImageBitmap !== "function") throw new Error("catalog-watermark-image-runtime-missing");
  const decoding = readScaledPhoto(picture, WATERMARK_MAX_CANVAS_SIDE).catch((cause: unknown) => {
    throw new Error("catalog-watermark-image-load-failed", { cause });
  });
  const tooSlow = "La imagen tardó demasiado en procesarse. Intenta publicar nuevamente.";
  return withTimeout(decoding, WATERMARK_IMAGE_TIMEOUT_MS, tooSlow);
}

export type LoadWatermarkLogo = (address: string) => Promise<ImageBitmap>;

/** Creates a loader for all photos that are marked together. It fetches and decodes each logo once. */
export function createLogoLoader(): LoadWatermarkLogo {
  const logos = new Map<string, Promise<ImageBitmap>>();
  return (address) => {
    const logo = logos.get(address) ?? fetchWatermarkSourceBlob(address).then(decodeWatermarkImage);
    logos.set(address, logo);
    return logo;
  };
}
