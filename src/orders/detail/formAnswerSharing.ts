import { shareNativeContent } from "../../core/native/sharing";
import { writeClipboardText } from "../../ui/feedback/clipboard";
import type { ShowNotification } from "../../ui/feedback/notification";

/** What a store does with the answers of a buyer: each takes them as a text. */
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

/** False on a device without one. It fails when somebody closes it and shares nothing. */
async function openShareSheet(text: string): Promise<boolean> {
  const outcome = await shareNativeContent({ title: "Respuesta de formulario", text });
  if (outcome.cancelled) throw new Error("share-cancelled");
  // Android answers once the person is back, who may well write to the customer first.
  return outcome.shared || outcome.timeout === true;
}
