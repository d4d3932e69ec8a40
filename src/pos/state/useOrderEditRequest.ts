import { useEffect } from "react";
import { loadTransactionForEdit } from "../commit/transactionEditLoader";
import { usePosSale, usePosShell, usePosStores } from "./PosSaleProvider";

/** The request stays while somebody works on it, and visits to other pages must not load it again. */
let loadedRequest = "";

export function useOrderEditRequest(): void {
  const stores = usePosStores();
  const request = usePosShell(({ data }) => data.orderEditRequest);
  const isProcessing = usePosSale((sale) => sale.isProcessing);
  useEffect(() => {
    // What is just being charged comes first.
    if (!request?.order.id || isProcessing) return;
    const { requestedAt, order, transaction } = request;
    const key = `${requestedAt}:${order.id}`;
    if (key === loadedRequest) return;
    loadedRequest = key;
    loadTransactionForEdit(stores, transaction ?? order, {
      message: "Pedido cargado en carrito para edicion completa.",
    });
  }, [stores, request, isProcessing]);
}
