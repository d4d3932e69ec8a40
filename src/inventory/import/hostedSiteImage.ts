/*
 * Downloads a picture straight from one page host and turns it into a data URL. The address, the
 * HTTP status and then the file are checked in turn, and what passes is re-encoded as a smaller
 * WebP where the platform can draw it. Failures are thrown as errors with a fixed text.
 */
import { readBlobAsBase64 } from "../../core/native/fileContents";
import { googleSitesImageHost } from "../../core/settings/deploymentSettings";
import { readScaledPhoto } from "../../ui/images/scaledPhoto";
import { encodeWithin } from "../media/compressPhoto";

const MAX_BYTES = 5 * 1_024 * 1_024;
const LONGEST_SIDE_PX = 1_600;
const QUALITY = 0.86;
const LIMIT_MS = 20_000;

/** Loads a picture from a page host whose pictures any site may load. Returns an empty text for any other address. */
export async function fetchHostedSiteImage(address: string): Promise<string> {
  // An address that isn't absolute, such as "a", throws here and so rejects the promise.
  const { hostname, pathname } = new URL(address);
  if (hostname !== googleSitesImageHost || !pathname.startsWith("/sitesv/")) return "";
  const signal = AbortSignal.timeout(LIMIT_MS);
  const response = await fetch(address, { mode: "cors", credentials: "omit", cache: "force-cache", signal });
  if (!response.ok) throw new Error(`catalog-import-image-http-${response.status}`);
  const file = await response.blob();
  // The limit itself still passes: 5,242,880 bytes are accepted and 5,242,881 are not.
  if (!file.type.startsWith("image/") || file.size > MAX_BYTES) throw new Error("catalog-import-image-invalid");
  return downscaleImageToDataUrl(file);
}

/** Returns the picture unchanged if the device can't draw it smaller. */
async function downscaleImageToDataUrl(file: Blob): Promise<string> {
  if (typeof createImageBitmap !== "function") return readBlobAsDataUrl(file);
  const picture = await readScaledPhoto(file, LONGEST_SIDE_PX);
  try {
    const limits = { sides: [LONGEST_SIDE_PX], qualities: [QUALITY], types: ["image/webp"], maxBytes: MAX_BYTES };
    const encoded = await encodeWithin(picture, limits);
    // Without an encoded picture, the downloaded file is used as it came.
    return await readBlobAsDataUrl(encoded?.picture ?? file);
  } finally {
    // Frees the decoded pixels even if encoding fails.
    picture.close();
  }
}

export async function readBlobAsDataUrl(file: Blob): Promise<string> {
  const content = await readBlobAsBase64(file).catch((cause: unknown) => {
    throw new Error("catalog-import-image-read-failed", { cause });
  });
  return `data:${file.type};base64,${content}`;
}
