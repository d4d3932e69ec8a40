import { readBlobAsBase64 } from "../../../core/native/fileContents";
import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";
import { copyNativeBase64ImageToClipboard } from "../../../core/native/sharing";
import { writeClipboardText } from "../../../ui/feedback/clipboard";

interface CopiedQuote {
  image: Promise<Blob>;
  /** For a device that copies no pictures. */
  text: string;
  fileName: string;
}

interface Outcome {
  message: string;
  type?: "warning" | "error";
}

const COPIED: Outcome = { message: "Imagen copiada al portapapeles" };

/** Hands the quotation to the clipboard, from where it is pasted into the customer's chat. */
export async function copyQuoteImage({ image, text, fileName }: CopiedQuote): Promise<Outcome> {
  try {
    if (isQuorviNativeAndroid() && (await copyThroughShell(image, fileName).catch(() => false))) return COPIED;
    if (copiesImages()) {
      // Some browsers only copy during the press, and so get the picture before it is there.
      await navigator.clipboard.write([new ClipboardItem({ "image/png": image })]);
      return COPIED;
    }
    await image;
    await writeClipboardText(text);
    const message = "Tu dispositivo no permite copiar imagen; copié la cotización como texto.";
    return { message, type: "warning" };
  } catch {
    return { message: "No se pudo copiar la cotizacion", type: "error" };
  }
}

async function copyThroughShell(image: Promise<Blob>, filename: string): Promise<boolean> {
  const base64Content = await readBlobAsBase64(await image);
  const answer = await copyNativeBase64ImageToClipboard({ filename, base64Content, mimeType: "image/png" });
  return answer?.copied === true;
}

function copiesImages(): boolean {
  if (typeof navigator.clipboard?.write !== "function" || typeof ClipboardItem === "undefined") return false;
  return ClipboardItem.supports?.("image/png") ?? true;
}

export function getQuoteFileName(storeName: string): string {
  const name = (storeName || "Quorvi").replace(/[^\w-]+/g, "-").toLowerCase();
  return `cotizacion-${name}.png`;
}
