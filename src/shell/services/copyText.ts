import { copyNativeTextToClipboard } from "../../core/native/sharing";
import { writeClipboardText } from "../../ui/feedback/clipboard";
import { showNotification } from "./notices";

/** Copies a text. If that isn't possible, the text is shown, to be written down. */
export async function copyTextToClipboard(text: string, message = "Copiado"): Promise<void> {
  const copied = text.trim();
  if (!copied) return;
  try {
    const answer = await copyNativeTextToClipboard({ text: copied });
    if (!answer?.copied) await writeClipboardText(copied);
    showNotification(message);
  } catch {
    showNotification(copied);
  }
}
