import { copyNativeTextToClipboard } from "../../core/native/sharing";
import { writeClipboardText } from "../../ui/feedback/clipboard";
import type { ShowNotification } from "../../ui/feedback/notification";

export async function copyGuideNumber(guideNumber: string, showNotification: ShowNotification): Promise<void> {
  if (!guideNumber) return;
  try {
    const answer = await copyNativeTextToClipboard({ text: guideNumber, label: "Numero de guia Quorvi" });
    if (!answer?.copied) await writeClipboardText(guideNumber);
    showNotification("Numero de guia copiado correctamente.", "success");
  } catch {
    showNotification("No se pudo copiar el numero de guia.", "error");
  }
}
