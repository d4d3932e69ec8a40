import { readBase64AsBlob } from "../../core/native/fileContents";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { withTimeout } from "../../core/runtime/timeLimits";

/** A finished drawing in the form in which this device hands it on: the Android shell takes text, a browser a file. */
export interface ImagePayload {
  blob: Blob | null;
  base64Content: string;
  mimeType: "image/png";
}

const ENCODING_LIMIT_MS = 9_000;

/** The label names the picture in the codes of its failures. */
export async function encodeCanvas(canvas: HTMLCanvasElement, label: string): Promise<ImagePayload> {
  const mimeType = "image/png";
  if (isQuorviNativeAndroid()) {
    const base64Content = canvas.toDataURL(mimeType).split(",").at(-1);
    if (!base64Content) throw new Error(`${label}-base64-empty`);
    return { blob: null, base64Content, mimeType };
  }
  const encoding = new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, mimeType));
  const blob = await withTimeout(encoding, ENCODING_LIMIT_MS, `${label}-blob-timeout`);
  if (!blob?.size) throw new Error(`${label}-blob-empty`);
  return { blob, base64Content: "", mimeType };
}

export function getPayloadBlob({ blob, base64Content, mimeType }: ImagePayload): Blob {
  const file = blob ?? readBase64AsBlob(base64Content, mimeType);
  if (!file) throw new Error("image-unavailable");
  return file;
}
