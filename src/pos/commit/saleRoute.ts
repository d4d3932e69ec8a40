import type { EditedTransaction } from "../sale/posSaleState";
import type { SaleInCommit } from "../sale/saleInCommit";
import { isElectronicInvoiceRequested, type SaleProblem } from "./saleChecks";
import { getTransactionType } from "./transactionPayload";

/**
 * Whether the cloud settles the sale first. Others are stored on the device, and the cloud follows. Only what others
 * can change or sell at the same time goes to the cloud first: a cart that was set aside, what somebody approved, what
 * a buyer ordered.
 */
export function goesToCloudFirst(commit: SaleInCommit): boolean {
  const { isOnline, cloudSyncEnabled } = commit.shell.settings;
  return isOnline && cloudSyncEnabled && (needsCloud(commit) || commit.sale.loadedSavedCartId !== "");
}

/**
 * Messages for changes without a network. A change has to agree with the cloud's stock, with earlier payments, and with
 * what others do.
 */
export const UNSENT_EDIT_MESSAGES: Record<EditedTransaction["transactionKind"], string> = {
  sale: "Editar ventas existentes requiere conexion para evitar duplicados y descuadres de stock.",
  order: "Editar pedidos contra entrega requiere conexion para evitar duplicados y descuadres de stock.",
  layaway: "Editar fiados requiere conexión para conciliar abonos, pedido e inventario sin duplicados.",
};

/** Why the sale has to wait for the network. A cart that was set aside doesn't: its shop sells on. */
export function findOfflineProblem(commit: SaleInCommit): SaleProblem | undefined {
  const { editingLayaway: edited } = commit.sale;
  if (commit.shell.settings.isOnline || !needsCloud(commit)) return undefined;
  if (edited) return { message: UNSENT_EDIT_MESSAGES[edited.transactionKind] };
  return {
    message: isElectronicInvoiceRequested(commit)
      ? "La factura electronica requiere conexion. Desactiva factura electronica o reconecta para procesar."
      : "Este carrito viene de un flujo que necesita confirmacion en linea. Reconecta para procesarlo.",
  };
}

/** Whether the sale can be stored here and sent later, if the network fails on the way. Only a new one can. */
export function mayFollowLater(commit: SaleInCommit): boolean {
  return getTransactionType(commit) === "sale" && !needsCloud(commit);
}

function needsCloud(commit: SaleInCommit): boolean {
  const { loadedDiscountRequestId, loadedCatalogOrderId, loadedSavedCartId, identity, editingLayaway } = commit.sale;
  return (
    editingLayaway !== null ||
    isElectronicInvoiceRequested(commit) ||
    loadedDiscountRequestId !== "" ||
    // An order that was put aside has left the inbox and holds no goods: its cart is like any other.
    (loadedCatalogOrderId !== "" && loadedSavedCartId === "") ||
    // A cart without an answer may already be sold, which only the cloud knows.
    identity?.isUnanswered === true
  );
}
