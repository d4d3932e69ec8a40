import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import type { Fields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { buildOrderReceiptSection } from "../../sales/receipts/orderReceipt";
import { copyReceiptImage } from "../../sales/receipts/picture/copyReceiptImage";
import { renderReceiptImagePayload } from "../../sales/receipts/picture/receiptImage";
import { buildReceiptTextLines } from "../../sales/receipts/receiptText";
import type { ShowNotification } from "../../ui/feedback/notification";
import { isNewestCopy } from "../../ui/images/copyImage";
import type { ImagePayload } from "../../ui/images/imagePayload";

export interface PurchaseReceipt {
  /** The picture, which may still be being drawn. */
  image: Promise<ImagePayload>;
  filename: string;
  textLines: readonly string[];
}

export interface ReceiptStore {
  storeName: string;
  /** The addresses where the store's logo may lie. */
  storeLogo: readonly string[];
}

/** Named after what it is for, in letters that every device takes. */
export function getReceiptFilename(order: Fields, storeName: string): string {
  const name = firstText(order.orderNumber, order.id, storeName) || "quorvi";
  return `pedido-${name.replace(/[^a-zA-Z0-9_-]+/g, "-")}.png`.toLowerCase();
}

function drawReceipt(order: Fields, { storeName, storeLogo }: ReceiptStore): PurchaseReceipt {
  const section = buildOrderReceiptSection(order);
  return {
    image: renderReceiptImagePayload({ sections: [section], storeName, storeLogo }),
    filename: getReceiptFilename(order, storeName),
    textLines: buildReceiptTextLines(section, storeName),
  };
}

/** The receipts that a store gives its customers as pictures. `onCopied` can then lead to the customer's chat. */
export function createPurchaseReceipts(
  store: ReceiptStore,
  showNotification: ShowNotification,
  onCopied: (order: Fields, receipt: PurchaseReceipt) => void,
) {
  /** Phones draw slowly: there it is begun as soon as somebody opens the menu that offers it. The last one is kept. */
  let prepared: { order: Fields; receipt: PurchaseReceipt } | undefined;

  function getOrderReceipt(order: Fields, isForced = false): PurchaseReceipt {
    if (!isQuorviNativeAndroid()) return drawReceipt(order, store);
    // An order that changes is another record.
    if (prepared?.order === order && !isForced) return prepared.receipt;
    const receipt = drawReceipt(order, store);
    prepared = { order, receipt };
    receipt.image.catch(() => {
      if (prepared?.receipt === receipt) prepared = undefined;
    });
    return receipt;
  }

  async function copy(order: Fields, receipt: PurchaseReceipt): Promise<void> {
    const copied = await copyReceiptImage(receipt).catch((error: unknown) => {
      // Somebody who has copied another picture since wants that one. Drawing this one again would replace it.
      if (isNewestCopy(receipt)) throw error;
    });
    if (!copied) return;
    if (copied === "text") {
      showNotification("Tu dispositivo no permite copiar imagen; copie el comprobante como texto.", "warning");
      return;
    }
    onCopied(order, receipt);
    if (isQuorviNativeAndroid()) showNotification("Imagen copiada al portapapeles.", "success");
  }

  return {
    prefetchOrderReceiptImage(order: Fields): void {
      if (isQuorviNativeAndroid()) getOrderReceipt(order);
    },

    /** Call it within the press of a button: browsers copy only then. */
    async copyPurchaseReceipt(order: Fields): Promise<void> {
      try {
        await copy(order, getOrderReceipt(order));
      } catch (error) {
        const isCopied =
          isQuorviNativeAndroid() &&
          (await copy(order, getOrderReceipt(order, true)).then(
            () => true,
            () => false,
          ));
        if (isCopied) return;
        console.error("No se pudo copiar comprobante de compra:", error);
        showNotification("No se pudo copiar el comprobante de compra", "error");
      }
    },
  };
}
