import { useEffect } from "react";
import { loadTransactionForEdit } from "../commit/transactionEditLoader";
import { usePosShell, usePosStores } from "./PosSaleProvider";

/** The request stays while somebody works on it, and visits to other pages must not load it again. */
let loadedRequest = "";

export function useOrderEditRequest(): void {
  const stores = usePosStores();
  const request = usePosShell(({ data }) => data.orderEditRequest);
  useEffect(() => {
    if (!request?.order.id) return;
    const { requestedAt, order, transaction } = request;
    const key = `${requestedAt}:${order.id}`;
    if (key === loadedRequest) return;
    loadedRequest = key;
    loadTransactionForEdit(stores, transaction ?? order, {
      message: "Pedido cargado en carrito para edicion completa.",
    });
  }, [stores, request]);
}
