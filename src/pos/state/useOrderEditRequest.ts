import { useEffect } from "react";
import { mayReplaceCart } from "../cart/replaceCart";
import { loadTransactionForEdit } from "../commit/corrections/transactionEditLoader";
import { usePosSale, usePosShell, usePosStores } from "./PosSaleProvider";

/** The request stays while somebody works on it, and visits to other pages must not load it again. */
let answeredRequest = "";

export function useOrderEditRequest(): void {
  const stores = usePosStores();
  const request = usePosShell(({ data }) => data.orderEditRequest);
  const isProcessing = usePosSale((sale) => sale.isProcessing);
  useEffect(() => {
    if (!request?.order.id || isProcessing) return;
    const { requestedAt, order, transaction } = request;
    const key = `${requestedAt}:${order.id}`;
    // A sale that is being charged comes first, until its answer is there.
    if (key === answeredRequest || !mayReplaceCart(stores)) return;
    answeredRequest = key;
    loadTransactionForEdit(stores, transaction ?? order, {
      message: "Pedido cargado en carrito para edicion completa.",
      cancel: () => stores.shell.getState().actions.onOrderEditRequestResolved(order.id),
    });
  }, [stores, request, isProcessing]);
}
