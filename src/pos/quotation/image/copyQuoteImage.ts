import { writeClipboardText } from "../../../ui/feedback/clipboard";
import { type CopiedImage, copyImage } from "../../../ui/images/copyImage";

interface CopiedQuote extends CopiedImage {
  /** The text to copy if the device can't copy pictures. */
  text: string;
}

interface Outcome {
  message: string;
  type?: "warning" | "error";
}

/** Hands the quotation to the clipboard, from where it is pasted into the customer's chat. */
export async function copyQuoteImage({ text, ...picture }: CopiedQuote): Promise<Outcome> {
  try {
    if (await copyImage(picture)) return { message: "Imagen copiada al portapapeles" };
    await writeClipboardText(text);
    const message = "Tu dispositivo no permite copiar imagen; copié la cotización como texto.";
    return { message, type: "warning" };
  } catch {
    return { message: "No se pudo copiar la cotizacion", type: "error" };
  }
}

export function getQuoteFileName(storeName: string): string {
  const name = (storeName || "Quorvi").replace(/[^\w-]+/g, "-").toLowerCase();
  return `cotizacion-${name}.png`;
}
