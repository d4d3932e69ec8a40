import { sanitizeForCloudWrite } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import { type RequestServices, requestAuthorization } from "../../../customers/authorizations/authorizationLog";
import { dropRecordStamps } from "../../../local-first/recordStamps";
import type { Workplace } from "../../../sales/records/recordServices";
import { isOpenChangeRequest } from "../../../sales/records/saleCorrections";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { listApprovedEdits } from "../../history/todayTransactions";
import type { PosStores } from "../../sale/posSaleState";
import { leaveToOperation } from "./restaurantBills";

export interface AdjustmentRequest {
  /** An id that is made once for each request. */
  id: string;
  transaction: StoreRow;
  requestedAction: "edit" | "delete";
  observation: string;
}

/** What a request needs of the application, on whatever page. */
export interface AdjustmentShell {
  data: { authorizationLogs: readonly StoreRow[] };
  settings: Pick<Workplace, "activeStoreId" | "selectedProfile">;
  actions: RequestServices & { showNotification: ShowNotification };
}

/** Sends a request from the till. A restaurant's bills aren't handled there, but on the kitchen's page. */
export async function requestSaleAdjustment(stores: PosStores, request: AdjustmentRequest): Promise<boolean> {
  const text = "Las solicitudes sobre cuentas de restaurante se gestionan desde Operación.";
  return !leaveToOperation(stores, request.transaction, text) && askForAdjustment(stores.shell.getState(), request);
}

/** Asks the administrators to correct what a cashier may not correct alone. True once the request is with them. */
export async function askForAdjustment(
  { data, settings, actions }: AdjustmentShell,
  { id, transaction, requestedAction, observation }: AdjustmentRequest,
): Promise<boolean> {
  const description = observation.trim();
  if (!description) {
    actions.showNotification("Escribe una observación para el administrador", "error");
    return false;
  }
  const { activeStoreId: storeId, selectedProfile: profile } = settings;
  const isAsked = data.authorizationLogs.some(
    (log) => log.saleId === transaction.id && isOpenChangeRequest(log, profile?.id ?? ""),
  );
  if (isAsked) {
    actions.showNotification("Ya pediste un cambio de esta venta. Espera la respuesta del administrador.", "warning");
    return false;
  }
  // Whoever has missed the answer would ask for a second yes, which stays open after the change.
  const approved = listApprovedEdits(data.authorizationLogs, profile?.id ?? "");
  if (requestedAction === "edit" && approved.has(transaction.id)) {
    actions.showNotification("Ya puedes editar esta venta: está en tu lista del día.", "warning");
    return false;
  }
  try {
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
