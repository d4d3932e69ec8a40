/*
 * Lists the devices that wait for an answer and offers to approve or reject each one. `DeviceList`
 * selects the pending requests, and the buttons pass the request's id to the callbacks. After an
 * answer, the refreshed list decides whether the device still appears here.
 */
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { DeviceList, type DeviceListProps, DeviceRow } from "./DeviceList";
import { formatDeviceTime, getRequesterName } from "./deviceTexts";

interface PendingDevicesProps extends DeviceListProps {
  onApprove: (requestId: string) => Promise<void>;
  /**
   * Runs without a confirmation, unlike the withdrawal of an approved device.
   */
  onReject: (requestId: string) => Promise<void>;
}

/**
 * Both buttons of a row are disabled while either answer is under way, so a device can't be
 * approved and rejected at the same time.
 */
export function PendingDevices({ onApprove, onReject, ...list }: PendingDevicesProps) {
  return (
    <DeviceList
      {...list}
      status="pending"
      title="Dispositivos por aprobar"
      text="Datos sanitizados: navegador/dispositivo, fecha, estado y último acceso."
      emptyText="Sin solicitudes de dispositivos."
    >
      {(request, isBusy) => (
        <DeviceRow
          request={request}
          device={request.deviceLabel || "Dispositivo"}
          history={`Estado: pendiente · Solicitado: ${formatDeviceTime(request.requestedAt, "sin fecha")}`}
        >
          <QuorviPrimaryButton
            aria-label={`Aprobar a ${getRequesterName(request)}`}
            onClick={() => onApprove(request.requestId)}
            disabled={isBusy}
          >
            Aprobar
          </QuorviPrimaryButton>
          <QuorviSecondaryButton
            aria-label={`Rechazar a ${getRequesterName(request)}`}
            onClick={() => onReject(request.requestId)}
            disabled={isBusy}
          >
            Rechazar
          </QuorviSecondaryButton>
        </DeviceRow>
      )}
    </DeviceList>
  );
}
