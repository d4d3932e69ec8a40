import { shareNativeContent } from "../../core/native/sharing";
import { writeClipboardText } from "../../ui/feedback/clipboard";
import type { ShowNotification } from "../../ui/feedback/notification";

/** Copies and shares the answers of a buyer, given as text. */
export function createFormAnswerSharing(showNotification: ShowNotification) {
  async function copyFormAnswerText(text: string): Promise<void> {
    if (!text) return;
    try {
      await writeClipboardText(text);
      showNotification("Respuesta copiada.", "success");
    } catch {
      showNotification("No se pudo copiar la respuesta.", "error");
    }
  }

  async function shareFormAnswerText(text: string): Promise<void> {
    if (!text) return;
    try {
      if (await openShareSheet(text)) return;
      await writeClipboardText(text);
      showNotification("Respuesta copiada para compartir.", "success");
    } catch {
      showNotification("No se pudo compartir la respuesta.", "error");
    }
  }

  return { copyFormAnswerText, shareFormAnswerText };
}

/** Opens the device's share sheet; false if it has none. Rejects if somebody closes it without sharing. */
async function openShareSheet(text: string): Promise<boolean> {
  const outcome = await shareNativeContent({ title: "Respuesta de formulario", text });
  if (outcome.cancelled) throw new Error("share-cancelled");
  // Android answers once the person is back, who may well write to the customer first.
  return outcome.shared || outcome.timeout === true;
}
