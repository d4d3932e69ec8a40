/*
 * Sends a correction request for a sale to the administrators and tells the cashier how it went.
 * Restaurant bills and blank observations end it early with false. Otherwise a copy of the sale
 * goes along with the request, and true comes back only after the awaited request resolves.
 */
import { sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { requestAuthorization } from "../../customers/authorizations/authorizationLog";
import { dropRecordStamps } from "../../local-first/recordStamps";
import type { PosStores } from "../sale/posSaleState";
import { leaveToOperation } from "./restaurantBills";

interface AdjustmentRequest {
  /** Made once for each thing that is asked for. */
  id: string;
  transaction: StoreRow;
  requestedAction: "edit" | "delete";
  observation: string;
}

/** Asks the administrators to correct what a cashier may not correct alone. True once the request is with them. */
export async function requestSaleAdjustment(
  stores: PosStores,
  { id, transaction, requestedAction, observation }: AdjustmentRequest,
): Promise<boolean> {
  const text = "Las solicitudes sobre cuentas de restaurante se gestionan desde Operación.";
  if (leaveToOperation(stores, transaction, text)) return false;
  const { settings, actions } = stores.shell.getState();
  // Trimmed before the test, so an observation of spaces alone counts as empty and nothing is
  // sent.
  const description = observation.trim();
  if (!description) {
    actions.showNotification("Escribe una observación para el administrador", "error");
    return false;
  }
  try {
    const { activeStoreId: storeId, selectedProfile: profile } = settings;
    // Built inside the try, so a failure while copying the sale ends like a failed request:
    // logged, an error notification, and false instead of a rejection.
    const originalSale = sanitizeForCloudWrite(dropRecordStamps(transaction));
    const fields = { saleId: transaction.id, requestedAction, originalSale };
    await requestAuthorization({ id, storeId, type: "sale_adjustment", profile, description, fields }, actions);
  } catch (error) {
    console.error("No se pudo pedir el ajuste de la venta:", error);
    actions.showNotification("No se pudo enviar la solicitud", "error");
    return false;
  }
  actions.showNotification("Solicitud enviada al administrador");
  return true;
}
