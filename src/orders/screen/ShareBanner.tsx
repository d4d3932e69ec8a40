import { useEffect, useEffectEvent } from "react";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { shareNativeBase64File } from "../../core/native/sharing";
import type { Fields } from "../../core/rules/cloudValues";
import { buildWhatsAppChatLink, findWhatsAppNumber } from "../../core/rules/whatsApp";
import type { CustomerRecord } from "../../customers/customerRecord";
import { getOrderCustomerName } from "../../pos/records/orderCustomer";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { BottomNotice, BottomNotices } from "../../ui/feedback/BottomNotices";
import { WhatsAppLogoIcon } from "../../ui/feedback/WhatsAppLogoIcon";
import { openWithoutReferrer } from "../../ui/openInNewWindow";
import type { PurchaseReceipt, ShowNotice } from "./purchaseReceipts";

export interface SharedReceipt {
  order: Fields;
  receipt: PurchaseReceipt;
}

interface ShareBannerProps extends SharedReceipt {
  customers: readonly CustomerRecord[];
  showNotification: ShowNotice;
  onClose: () => void;
}

const SHOWN_MS = 12_000;

/** The receipt is on the clipboard: one press leads to the chat in which it can be pasted. */
export function ShareBanner({ order, receipt, customers, showNotification, onClose }: ShareBannerProps) {
  const close = useEffectEvent(onClose);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the next receipt has as long as the first
  useEffect(() => {
    const timer = setTimeout(() => close(), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [receipt]);
  const customerName = getOrderCustomerName(order) || "cliente";
  const chatLink = buildWhatsAppChatLink(order, customers);

  const sendShareToWhatsApp = async () => {
    try {
      if (isQuorviNativeAndroid() && (await sharePicture(receipt, findWhatsAppNumber(order, customers)))) {
        showNotification("Comprobante abierto en el chat del cliente");
      } else {
        openWithoutReferrer(chatLink);
        showNotification("Chat del cliente abierto. La imagen sigue copiada para pegarla.");
      }
    } catch {
      showNotification("No se pudo abrir el chat del cliente", "error");
    }
    onClose();
  };

  return (
    <BottomNotices>
      <BottomNotice
        title="Imagen copiada al portapapeles"
        details={`Lista para enviar a ${customerName}.`}
        onClose={onClose}
      >
        {chatLink && (
          <QuorviPrimaryButton
            icon={WhatsAppLogoIcon}
            aria-label="Enviar comprobante por WhatsApp al cliente"
            title="Enviar por WhatsApp"
            onClick={sendShareToWhatsApp}
          >
            Enviar
          </QuorviPrimaryButton>
        )}
      </BottomNotice>
    </BottomNotices>
  );
}

/** Straight into the customer's chat, which only the Android shell can. False when nothing was shared. */
async function sharePicture({ image, filename }: PurchaseReceipt, recipientPhone: string): Promise<boolean> {
  const { base64Content, mimeType } = await image;
  const answer = await shareNativeBase64File({
    ...{ filename, base64Content, mimeType, recipientPhone },
    dialogTitle: "Enviar comprobante",
    shareTarget: "whatsapp",
  });
  return answer?.shared === true;
}
