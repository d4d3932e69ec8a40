import { requestAuthorization, spendApproval } from "../../../customers/authorizations/authorizationLog";
import { formatDateFieldLabel, toIsoDateText } from "../../../ui/controls/calendarDates";
import { mayChangeSaleDate } from "../../sale/posDerived";
import type { PosStores } from "../../sale/posSaleState";
import type { PosShell } from "../../sale/posShell";

const DATE_TEXT = /^\d{4}-\d{2}-\d{2}$/;

/**
 * Records the next sale under another day, or asks the administrators for that: once they agree, whoever asked chooses the
 * same day again. False, after saying why, when something else has to be done first.
 */
export async function chooseSaleDate({ shell }: Pick<PosStores, "shell">, typed: string, requestId: string) {
  const { data, settings, actions } = shell.getState();
  const date = typed.trim();
  if (!DATE_TEXT.test(date)) {
    actions.showNotification("Selecciona una fecha valida para la venta.", "error");
    return false;
  }
  if (date > toIsoDateText(new Date())) {
    // Its money would be missing until then.
    const message =
      "Una venta no puede llevar una fecha futura. Si es un encargo, el día de entrega se escribe después de cobrar.";
    actions.showNotification(message, "error");
    return false;
  }
  if (mayChangeSaleDate(settings)) return activateSaleDate(actions, date);

  const requests = data.authorizationLogs.filter(
    ({ type, profileId, requestedDate }) =>
      type === "sale_date_change" && profileId === settings.selectedProfile?.id && requestedDate === date,
  );
  const approval = requests.find(({ status, consumedAt }) => status === "approved" && !consumedAt);
  if (approval) return activateApprovedDate(shell.getState(), approval.id, date);
  if (requests.some(({ status }) => status === "pending")) {
    actions.showNotification("Ya existe una solicitud pendiente para esa fecha.");
    return true;
  }
  return requestSaleDate(shell.getState(), date, requestId);
}

function activateSaleDate({ onSetBackdatedSaleDate, showNotification }: PosShell["actions"], date: string): true {
  onSetBackdatedSaleDate(date);
  showNotification(`Fecha de venta ${formatDateFieldLabel(date)} activada.`);
  return true;
}

async function activateApprovedDate({ settings, actions }: PosShell, id: string, date: string): Promise<boolean> {
  const { selectedProfile } = settings;
  const user = { consumedByProfileId: selectedProfile?.id ?? "", consumedByProfileName: selectedProfile?.name ?? "" };
  try {
    const consumed = await spendApproval(id, user);
    actions.onCloudRecordsWritten("authorization_logs", [{ ...consumed, id }]);
  } catch {
    actions.showNotification("No se pudo consumir la autorizacion aprobada.", "error");
    // The approval may have been used, here by a request whose answer was lost, or elsewhere. Then the next attempt has
    // to ask for another.
    void actions.onRefreshRecords("authorization_logs");
    return false;
  }
  return activateSaleDate(actions, date);
}

async function requestSaleDate({ settings, actions }: PosShell, date: string, requestId: string): Promise<boolean> {
  const requestedDateLabel = formatDateFieldLabel(date);
  try {
    await requestAuthorization(
      {
        id: requestId,
        storeId: settings.activeStoreId,
        type: "sale_date_change",
        profile: settings.selectedProfile,
        description: `Solicitud para cambiar la fecha operativa de venta a ${requestedDateLabel}.`,
        fields: { requestedDate: date, requestedDateLabel },
      },
      actions,
    );
  } catch {
    actions.showNotification("No se pudo enviar la solicitud de autorizacion.", "error");
    return false;
  }
  actions.showNotification("Solicitud de cambio de fecha enviada al administrador.");
  return true;
}
