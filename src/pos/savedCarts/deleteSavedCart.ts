import { ownerDoc } from "../../core/backend/accountPaths";
import { deleteNow } from "../../core/backend/writeNow";
import { isRecord, isValidDocumentId } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { getCatalogOrderBuyerName } from "../../customers/buyer";
import { isPublicFormRecord } from "../../sales/inbox/catalogInbox";
import { sendInboxDeletion } from "../inbox/deletion/deleteInboxOrders";
import { noOrderLink } from "../inbox/loadedOrderLink";
import type { PosStores } from "../sale/posSaleState";
import { forgetSavedCart } from "./knownSavedCarts";
import { isSharedCart, type SavedCart } from "./savedCart";

/** Asks first where somebody waits for what they have ordered in the catalog. */
export function deleteSavedCart(stores: PosStores, savedCart: SavedCart): Promise<void> | void {
  const order = findBuyersOrder(savedCart);
  if (!order) return deleteCart(stores, savedCart);
  const buyer = getCatalogOrderBuyerName(order) || "Su comprador";
  stores.shell.getState().actions.setConfirmDialog({
    title: "¿Eliminar este pedido?",
    msg: `${buyer} lo pidió en el catálogo, y leerá «Cancelado».`,
    confirmText: "Eliminar",
    action: () => deleteCart(stores, savedCart, order),
  });
}

async function deleteCart(stores: PosStores, savedCart: SavedCart, order?: StoreRow): Promise<void> {
  const { sale, shell } = stores;
  const { settings, actions } = shell.getState();
  const { id } = savedCart;
  if (sale.getState().loadedSavedCartId === id) {
    // From now on the goods are only in the cart, and belong to nobody's order.
    sale.setState({ loadedSavedCartId: "", cartAsLoaded: null, ...noOrderLink });
  }
  // A cart whose saving the cloud never confirmed may be there too.
  const isGone = await removeSavedCart(stores, id, "pos-saved-cart-deleted");
  if (!isGone && isSharedCart(savedCart)) {
    const message =
      "Pedido guardado eliminado solo en este dispositivo. Con internet, toca Actualizar y elimínalo de nuevo.";
    actions.showNotification(message, "warning");
    return;
  }
  const deletion = order && { rows: [order], orderIds: [order.id], publicFormIds: [], savedCartId: id };
  const problem = deletion && (await sendInboxDeletion(settings, deletion));
  if (problem) actions.showNotification(problem, "error");
  else actions.showNotification("Pedido guardado eliminado");
}

/** Removes a cart that was sent to a restaurant's kitchen, so that nobody sends it again from the list. */
export async function dropSentCart(stores: PosStores, cartId: string): Promise<void> {
  if (cartId) await removeSavedCart(stores, cartId, "pos-saved-cart-sent");
}

/**
 * Removes the cart from this device at once, and from the others if the cloud can be reached. Returns false if it
 * can't.
 */
async function removeSavedCart(stores: PosStores, id: string, reason: string): Promise<boolean> {
  forgetSavedCart(stores, id);
  const { settings, actions } = stores.shell.getState();
  try {
    await deleteNow(ownerDoc(settings.shippingOwnerUid, "saved_carts", id));
    actions.onCloudRecordDeleted("saved_carts", id, reason);
    return true;
  } catch (error) {
    console.warn("El pedido guardado sigue en la nube:", error);
    return false;
  }
}

/** The buyer's order behind the cart. Undefined for answers to a form, whose sender waits for nothing. */
function findBuyersOrder({ sourceCatalogOrderSnapshot: order }: SavedCart): StoreRow | undefined {
  const isOrder = isRecord(order) && isValidDocumentId(order.id) && !isPublicFormRecord(order);
  return isOrder ? (order as StoreRow) : undefined;
}
