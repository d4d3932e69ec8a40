import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { copyNativeBase64ImageToClipboard } from "../../core/native/sharing";
import { getPayloadBlob, type ImagePayload } from "./imagePayload";

export interface CopiedImage {
  /** The picture, which may still be being drawn. */
  image: Promise<ImagePayload>;
  filename: string;
}

/** The picture that somebody copied last. */
let newest: CopiedImage["image"] | undefined;

/** False once another picture was copied, or is about to be. */
export const isNewestCopy = ({ image }: CopiedImage): boolean => image === newest;

/**
 * Puts a picture on the clipboard; false on a device that copies none. Call it within the press, before anything is awaited:
 * browsers copy only then, and so get the picture before it is there.
 */
export async function copyImage(picture: CopiedImage): Promise<boolean> {
  newest = picture.image;
  const image = picture.image.then((payload) => {
    // A picture that took long would replace what was copied meanwhile, and be pasted in another customer's chat.
    if (!isNewestCopy(picture)) throw new Error("image-outdated");
    return payload;
  });
  // A caller that copies a text instead has to do so within the press too, and needn't hear that the drawing failed.
  image.catch(() => {});
  if (isQuorviNativeAndroid() && (await copyThroughShell(image, picture.filename).catch(() => false))) return true;
  if (!copiesImages()) return false;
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
