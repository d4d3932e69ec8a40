import { copyNativeTextToClipboard } from "../../core/native/sharing";
import { writeClipboardText } from "../../ui/feedback/clipboard";
import type { ShowNotice } from "../sharing/purchaseReceipts";

export async function copyGuideNumber(guideNumber: string, showNotification: ShowNotice): Promise<void> {
  if (!guideNumber) return;
  try {
    const answer = await copyNativeTextToClipboard({ text: guideNumber, label: "Numero de guia Quorvi" });
    if (!answer?.copied) await writeClipboardText(guideNumber);
    showNotification("Numero de guia copiado correctamente.", "success");
  } catch {
    showNotification("No se pudo copiar el numero de guia.", "error");
  }
}
