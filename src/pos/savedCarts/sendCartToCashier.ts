import { getCloudTime } from "../../core/backend/cloudTime";
import { MIXED_PAYMENT_METHOD } from "../../core/rules/methodNames";
import { firstText } from "../../core/rules/text";
import type { PosStores } from "../sale/posSaleState";
import type { SaleInCommit } from "../sale/saleInCommit";
import { listSavedCart, nameSavedCart, putCartAside, sendSavedCart } from "./putCartAside";
import type { SavedCart } from "./savedCart";
import { describeCart } from "./savedCartRecord";

/** Hands the cart to whoever charges. It counts once the cloud has it: nobody else would find it. */
export function sendCartToCashier(stores: PosStores): Promise<boolean> {
  const { showNotification } = stores.shell.getState().actions;
  return putCartAside(stores, {
    busyLabel: "Enviando a caja...",
    failureMessage: "No se pudo enviar el pedido a caja.",
    isRefused({ sale, shell, totals }) {
      const { sellerMode, selectedProfile, isOnline } = shell.settings;
      const { isValid, validationMessage } = totals.mixedPayment;
      const refuse = (message: string) => {
        showNotification(message, "error");
        return true;
      };
      if (sale.paymentMethod === MIXED_PAYMENT_METHOD && !isValid) {
        stores.sale.setState({ dialog: "mixed-payment" });
        return refuse(validationMessage || "Completa la distribución del pago mixto.");
      }
      if (!sellerMode || selectedProfile?.role !== "seller") {
        return refuse("Esta accion solo aplica para perfiles Vendedor.");
      }
      return !isOnline && refuse("Conectate a internet para enviar este pedido a caja.");
    },
    async store(commit) {
      const savedCart = await sendSavedCart(commit, buildSentCart(commit), "seller-cart-sent-to-cashier");
      listSavedCart(stores, savedCart);
      return { savedCart, notice: ["Pedido enviado a caja. Solo caja podra procesarlo como venta."] };
    },
  });
}

function buildSentCart(commit: SaleInCommit): SavedCart {
  const content = describeCart(commit, nameSavedCart(commit));
  const now = getCloudTime();
  return {
    ...content,
    name: `Enviado a caja - ${firstText(content.customerSearch, content.profileName)}`,
    sentByProfileId: content.profileId,
    sentByProfileName: content.profileName,
    status: "sent_to_cashier",
    source: "seller_to_cashier",
    sentToCashier: true,
    sentToCashierAt: now,
    date: now,
    createdAt: now,
    updatedAt: now,
  };
}
