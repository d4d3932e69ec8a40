import { X } from "lucide-react";
import { useEffect, useEffectEvent } from "react";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { shareNativeBase64File } from "../../core/native/sharing";
import type { Fields } from "../../core/rules/cloudValues";
import { buildWhatsAppChatLink, findWhatsAppNumber } from "../../core/rules/whatsApp";
import type { CustomerRecord } from "../../customers/customerRecord";
import { getOrderCustomerName } from "../../pos/records/orderCustomer";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { OverlayPortal } from "../../ui/feedback/OverlayPortal";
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
    <OverlayPortal>
      <div
        role="status"
        className="fixed inset-x-3 bottom-[calc(4rem+var(--quorvi-mobile-safe-bottom))] z-600 mx-auto flex max-w-lg items-center gap-2 rounded-card border border-line bg-surface py-2 pr-1 pl-4 text-ink shadow-lg md:bottom-6"
      >
        <p className="min-w-0 flex-1">
          <span className="block font-semibold">Imagen copiada al portapapeles</span>
          <span className="line-clamp-2 text-muted text-small">Lista para enviar a {customerName}.</span>
        </p>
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
        <button
          type="button"
          aria-label="Cerrar aviso"
          onClick={onClose}
          className="grid size-11 shrink-0 place-items-center rounded-full text-muted hover:bg-surface-2"
        >
          <X size={18} aria-hidden />
        </button>
      </div>
    </OverlayPortal>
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
