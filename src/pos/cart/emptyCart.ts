import { clearedCart, type PosSaleState, type PosStores } from "../sale/posSaleState";
import { clearPosCart } from "./clearPosCart";

/** Fewer lines are rung up again in the time that it takes to read the notice. */
const LONG_LIST = 6;

/** What the bin does. A list of many things takes minutes, and one wrong tap. */
export function emptyCart(stores: PosStores): void {
  const { sale, shell } = stores;
  const emptied = sale.getState();
  const { settings, actions } = shell.getState();
  if (emptied.isProcessing) return;
  if (emptied.identity?.isUnanswered) {
    actions.setConfirmDialog({ ...UNANSWERED_SALE, action: () => clearPosCart(stores) });
    return;
  }
  clearPosCart(stores);
  // What was loaded still lies where it came from, and the day that was chosen for a sale went with it.
  const isElsewhere = emptied.cart === emptied.cartAsLoaded || emptied.editingLayaway !== null;
  if (emptied.cart.length < LONG_LIST || isElsewhere || settings.backdatedSaleDate) return;
  const bringBack = () => {
    // Nothing takes the place of the next customer's goods.
    if (sale.getState().cart.length > 0) return false;
    sale.setState(readCart(emptied));
    return true;
  };
  const text = settings.restaurantMode ? "Pedido vaciado" : "Carrito vaciado";
  actions.showNotification(text, "success", { label: "DESHACER", onClick: bringBack });
}

/** All that emptying a cart has reset. */
function readCart(state: PosSaleState): Partial<PosSaleState> {
  const names = Object.keys(clearedCart) as (keyof typeof clearedCart)[];
  return Object.fromEntries(names.map((name) => [name, state[name]]));
}

/** The next customer is waiting: whoever sells may go on without the answer. */
const UNANSWERED_SALE = {
  title: "¿Limpiar el carrito?",
  msg: "La nube no respondió: esta venta puede estar registrada, y entonces aparecerá entre las demás. Para saberlo ya, cóbrala de nuevo. No se repetirá.",
  confirmText: "Limpiar",
};
