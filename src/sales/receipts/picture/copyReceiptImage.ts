import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";
import { writeClipboardText } from "../../../ui/feedback/clipboard";
import { type CopiedImage, copyImage } from "../../../ui/images/copyImage";

interface CopiedReceipt extends CopiedImage {
  /** The receipt as text, for a browser that can't copy pictures. */
  textLines: readonly string[];
}

/** Returns what is on the clipboard now. Call it within the press of a button, like `copyImage`. */
export async function copyReceiptImage({ textLines, ...picture }: CopiedReceipt): Promise<"image" | "text"> {
  if (await copyImage(picture)) return "image";
  // In the shell the picture is drawn once more instead.
  if (isQuorviNativeAndroid()) throw new Error("receipt-clipboard-unsupported");
  await writeClipboardText(textLines.join("\n"));
  return "text";
}
