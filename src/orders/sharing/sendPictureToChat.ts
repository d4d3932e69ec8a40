import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { shareNativeBase64File } from "../../core/native/sharing";
import { buildWhatsAppChatLink, findWhatsAppNumber } from "../../core/rules/whatsApp";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { CopiedImage } from "../../ui/images/copyImage";
import { openNewWindow, openWithoutReferrer } from "../../ui/openInNewWindow";
import type { PictureRecipient } from "./PictureShareNotice";

/**
 * Opens the customer's chat. Only the Android shell can put the picture there; elsewhere it is pasted. Give `prepareCopy`
 * unless it lies on the clipboard already; where that says no, the chat stays closed. True when it was opened.
 */
export async function sendPictureToChat(
  picture: CopiedImage,
  { order, customers }: PictureRecipient,
  showNotification: ShowNotification,
  prepareCopy?: () => Promise<boolean>,
): Promise<boolean> {
  if (isQuorviNativeAndroid() && (await sharePicture(picture, findWhatsAppNumber(order, customers)))) {
    showNotification("Comprobante abierto en el chat del cliente");
    return true;
  }
  if (prepareCopy && !(await prepareCopy())) return false;
  const chat = buildWhatsAppChatLink(order, customers);
  if (!prepareCopy || isQuorviNativeAndroid()) openWithoutReferrer(chat);
  else if (!openNewWindow(chat)) {
    showNotification("La imagen quedó copiada. Toca Enviar otra vez para abrir el chat.");
    return false;
  }
  showNotification("Chat del cliente abierto. La imagen sigue copiada para pegarla.");
  return true;
}

/** Returns false when nothing was shared. */
async function sharePicture({ image, filename }: CopiedImage, recipientPhone: string): Promise<boolean> {
  const { base64Content, mimeType } = await image;
  const answer = await shareNativeBase64File({
    filename,
    base64Content,
    mimeType,
    recipientPhone,
    dialogTitle: "Enviar comprobante",
    shareTarget: "whatsapp",
  });
  return answer?.shared === true;
}
