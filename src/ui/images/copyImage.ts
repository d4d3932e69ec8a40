import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { copyNativeBase64ImageToClipboard } from "../../core/native/sharing";
import { getPayloadBlob, type ImagePayload } from "./imagePayload";

export interface CopiedImage {
  /** It may still be drawn. */
  image: Promise<ImagePayload>;
  filename: string;
}

/**
 * Puts a picture on the clipboard; false on a device that copies none. Call it within the press, before anything is awaited:
 * browsers copy only then, and so get the picture before it is there.
 */
export async function copyImage({ image, filename }: CopiedImage): Promise<boolean> {
  if (isQuorviNativeAndroid() && (await copyThroughShell(image, filename).catch(() => false))) return true;
  if (!copiesImages()) {
    // Whoever copies a text in its place has to do so within the press as well, and needn't hear that the drawing failed.
    image.catch(() => {});
    return false;
  }
  await navigator.clipboard.write([new ClipboardItem({ "image/png": image.then(getPayloadBlob) })]);
  return true;
}

async function copyThroughShell(image: Promise<ImagePayload>, filename: string): Promise<boolean> {
  const { base64Content, mimeType } = await image;
  const answer = await copyNativeBase64ImageToClipboard({ filename, base64Content, mimeType });
  return answer?.copied === true;
}

function copiesImages(): boolean {
  if (typeof navigator.clipboard?.write !== "function" || typeof ClipboardItem === "undefined") return false;
  return ClipboardItem.supports?.("image/png") ?? true;
}
