import { buildInvoiceCart } from "../../pos/cart/invoiceCartDraft";
import type { InvoiceCart } from "../../pos/sale/pageRequests";
import type { PosDraftRequest } from "../../suppliers/invoiceScanner/scannerPanel";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { useRequests } from "../state/requests";
import { useSession } from "../state/session";
import { getStoreProducts } from "../state/storeProducts";
import { getActiveStoreId } from "../state/storeViews";
import { openTab } from "./selectTab";

/** Opens a scanned invoice in the sale screen's cart. Rejects with a code, and leaves the cart alone, where it can't be sold. */
export async function onPrepareInvoiceScannerPosDraft(request: PosDraftRequest): Promise<void> {
  const storeId = getActiveStoreId(useSession.getState());
  const inventory = getStoreProducts(useCollections.getState(), storeId);
  openTab("pos", { invoiceCart: buildInvoiceCart(request, inventory) });
  const unsold = "La venta y el descuento de inventario aun requieren confirmacion en POS.";
  showNotification(`Borrador preparado en el carrito. ${unsold}`, "success");
}

/** Removes a cart that was taken. If another one was prepared meanwhile, it stays. */
export function onInvoiceCartTaken(taken: InvoiceCart): boolean {
  const isStillThere = useRequests.getState().invoiceCart === taken;
  if (isStillThere) useRequests.setState({ invoiceCart: null });
  return isStillThere;
}
