/*
 * Offers the customer's chat once a receipt has been copied as a picture. Pressing send hands the
 * receipt to `sendPictureToChat` and then runs the parent's `onClose`; left alone, a timer runs it
 * instead.
 */
import { useEffect, useEffectEvent } from "react";
import type { Fields } from "../../core/rules/cloudValues";
import type { CustomerRecord } from "../../customers/customerRecord";
import { BottomNotices } from "../../ui/feedback/BottomNotices";
import type { ShowNotification } from "../../ui/feedback/notification";
import { PictureShareNotice } from "./PictureShareNotice";
import type { PurchaseReceipt } from "./purchaseReceipts";
import { sendPictureToChat } from "./sendPictureToChat";

export interface SharedReceipt {
  order: Fields;
  receipt: PurchaseReceipt;
}

interface ReceiptShareNoticeProps extends SharedReceipt {
  customers: readonly CustomerRecord[];
  showNotification: ShowNotification;
  onClose: () => void;
}

const SHOWN_MS = 12_000;

/** The receipt is on the clipboard, and can be pasted in the customer's chat. */
export function ReceiptShareNotice({ order, receipt, customers, showNotification, onClose }: ReceiptShareNoticeProps) {
  // The effect event calls the newest `onClose`, so a parent that passes a new function on each
  // render doesn't restart the timer.
  const close = useEffectEvent(onClose);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the next receipt has as long as the first
  useEffect(() => {
    const timer = setTimeout(() => close(), SHOWN_MS);
    // Without this the timer of a replaced receipt would close the next one's notice early.
    return () => clearTimeout(timer);
  }, [receipt]);
  const send = async () => {
    try {
      // No `prepareCopy` is passed, because the picture lies on the clipboard already.
      await sendPictureToChat(receipt, { order, customers }, showNotification);
    } catch {
      showNotification("No se pudo abrir el chat del cliente", "error");
    }
    // Reached after a failure too, so the notice goes and the error message stays.
    onClose();
  };
  return (
    <BottomNotices>
      <PictureShareNotice
        order={order}
        customers={customers}
        onClose={onClose}
        title="Imagen copiada al portapapeles"
        sendLabels={["Enviar comprobante por WhatsApp al cliente", "Enviar por WhatsApp"]}
        onSend={send}
      />
    </BottomNotices>
  );
}
