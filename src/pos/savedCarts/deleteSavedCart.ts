import { ownerDoc } from "../../core/backend/accountPaths";
import { transactNow } from "../../core/backend/writeNow";
import { isRecord, isValidDocumentId } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { getCatalogOrderBuyerName } from "../../customers/buyer";
import { isPublicFormRecord } from "../../sales/inbox/catalogInbox";
import { findCartApproval } from "../cart/discounts/discountAgreement";
import { sendInboxDeletion } from "../inbox/deletion/deleteInboxOrders";
import { noOrderLink } from "../inbox/loadedOrderLink";
import type { PosStores } from "../sale/posSaleState";
import { findChangedCart, type LoadedCart } from "./cartArrival";
import { forgetSavedCart, showChangedSavedCart } from "./knownSavedCarts";
import { isSharedCart, listSeenStates, type SavedCart } from "./savedCart";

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
  const { cart, loadedSavedCartId, cartAsLoaded, loadedCatalogOrderId, loadedCatalogOrder } = sale.getState();
  const isLoaded = loadedSavedCartId === id;
  if (isLoaded) {
    // From now on the goods are only in the cart, and belong to nobody's order.
    sale.setState({ loadedSavedCartId: "", cartAsLoaded: null, ...noOrderLink });
  }
  // A cart whose saving the cloud never confirmed may be there too.
  const outcome = await removeSavedCart(stores, savedCart, "pos-saved-cart-deleted");
  if (outcome === "changed") {
    // The goods in the cart are also still in the saved one, and mustn't be sold twice.
    if (isLoaded && sale.getState().cart === cart) {
      sale.setState({ loadedSavedCartId, cartAsLoaded, loadedCatalogOrderId, loadedCatalogOrder });
    }
    actions.showNotification("Este pedido cambió en otro dispositivo. Revísalo antes de eliminarlo.", "error");
    return;
  }
  if (outcome === "kept" && isSharedCart(savedCart)) {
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

/**
 * Removes a cart that was sent to a restaurant's kitchen, so that nobody sends it again from the list. It stays if a colleague
 * has put more into it since, which the kitchen doesn't know.
 */
export async function dropSentCart(stores: PosStores, loaded: LoadedCart): Promise<void> {
  const { loadedSavedCartId: id, loadedSavedCartStates: earlierStates } = loaded;
  if (!id || (await removeSavedCart(stores, { id, earlierStates }, "pos-saved-cart-sent")) !== "changed") return;
  stores.shell.getState().actions.showNotification(SENT_CART_CHANGED, "warning");
}

const SENT_CART_CHANGED =
  "El borrador de esta comanda cambió en otro dispositivo y sigue guardado: envía solo lo que falte y elimínalo.";

/**
 * Removes the cart from this device at once, and from the others if the cloud can be reached. One into which a colleague
 * has put more since is listed again.
 */
async function removeSavedCart(
  stores: PosStores,
  savedCart: SavedCart,
  reason: string,
): Promise<"gone" | "kept" | "changed"> {
  const { id } = savedCart;
  forgetSavedCart(stores, id);
  const { data, settings, actions } = stores.shell.getState();
  const seen = { loadedSavedCartId: id, loadedSavedCartStates: listSeenStates(savedCart) };
  const getPlace = (collection: string, recordId: string) => ownerDoc(settings.shippingOwnerUid, collection, recordId);
  const place = getPlace("saved_carts", id);
  const approvalId = findCartApproval(id, data.discountRequests)?.id;
  try {
    const changed = await transactNow(place, async (transaction) => {
      const found = await findChangedCart(seen, settings, (cart) => transaction.get(cart));
      if (found) return found;
      transaction.delete(place);
      if (approvalId) transaction.delete(getPlace("discount_requests", approvalId));
      return undefined;
    });
    if (changed) {
      showChangedSavedCart(stores, changed);
      return "changed";
    }
    actions.onCloudRecordDeleted("saved_carts", id, reason);
    if (approvalId) actions.onCloudRecordDeleted("discount_requests", approvalId, reason);
    return "gone";
  } catch (error) {
    console.warn("El pedido guardado sigue en la nube:", error);
    return "kept";
  }
}

/** The buyer's order behind the cart. Undefined for answers to a form, whose sender waits for nothing. */
function findBuyersOrder({ sourceCatalogOrderSnapshot: order }: SavedCart): StoreRow | undefined {
  const isOrder = isRecord(order) && isValidDocumentId(order.id) && !isPublicFormRecord(order);
  return isOrder ? (order as StoreRow) : undefined;
}
