import { useEffect } from "react";
import { changeCart } from "../cart/discounts/discountAgreement";
import { addInvoiceToCart } from "../cart/invoiceCartDraft";
import { usePosSale, usePosShell, usePosStores } from "./PosSaleProvider";

/** A scanned invoice's lines come into the cart once. What is being charged comes first: they aren't part of it. */
export function useInvoiceCart(): void {
  const { sale, shell } = usePosStores();
  const invoiceCart = usePosShell(({ data }) => data.invoiceCart);
  const isProcessing = usePosSale((state) => state.isProcessing);
  useEffect(() => {
    if (!invoiceCart || isProcessing) return;
    const isStillThere = shell.getState().actions.onInvoiceCartTaken(invoiceCart);
    if (isStillThere) changeCart({ sale, shell }, (state) => addInvoiceToCart(state, invoiceCart));
  }, [sale, shell, invoiceCart, isProcessing]);
}
