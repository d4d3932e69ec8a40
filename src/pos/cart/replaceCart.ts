import { UNANSWERED_SALE_MESSAGE } from "../commit/inCloud/saleErrorMessages";
import type { PosStores } from "../sale/posSaleState";

/** Whether another cart can take this one's place. Only a cart that was sent can find out what became of its sale: it stays. */
export function mayReplaceCart({ sale, shell }: PosStores): boolean {
  const { isProcessing, identity } = sale.getState();
  if (isProcessing) return false;
  if (identity?.isUnanswered) shell.getState().actions.showNotification(UNANSWERED_SALE_MESSAGE, "error");
  return !identity?.isUnanswered;
}

/**
 * Brings in a cart from where it lies: a list, the inbox, a request, an earlier sale. Somebody is asked first where the one
 * that is there now would be lost. False while it stays; `keep` ends what was asked for once they decide so.
 */
export function replaceCart(stores: PosStores, load: () => void, keep?: () => void): boolean {
  if (!mayReplaceCart(stores)) return false;
  const { sale, shell } = stores;
  const replace = () => {
    load();
    sale.setState(({ cart }) => ({ cartAsLoaded: cart }));
  };
  const { cart, cartAsLoaded } = sale.getState();
  if (cart.length === 0 || cart === cartAsLoaded) {
    replace();
    return true;
  }
  const { actions, settings } = shell.getState();
  const what = settings.restaurantMode ? "pedido" : "carrito";
  actions.setConfirmDialog({
    title: `¿Reemplazar el ${what}?`,
    msg: `Lo que hay en el ${what} no está guardado en otra parte. Si continúas, se pierde.`,
    confirmText: "Reemplazar",
    action: replace,
    cancelAction: keep,
  });
  return false;
}
