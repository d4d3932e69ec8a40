/*
 * Lists the devices whose access was approved, each with its open profile, the way it got in, its
 * approval time and a warning if it has a lock. `DeviceList` filters and frames the list, and this
 * component supplies the texts and the row for each request.
 */
import type { DeviceRequest } from "../../core/rules/deviceRequests";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { DeviceList, type DeviceListProps, DeviceRow } from "./DeviceList";
import {
  describeLock,
  describeOpenProfile,
  formatDeviceTime,
  getAccessMethodLabel,
  getRequesterName,
} from "./deviceTexts";

interface ApprovedDevicesProps extends DeviceListProps {
  isRestaurant: boolean;
  /**
   * Gets the whole request and not just its id, because the panel names the person in a
   * confirmation before anything is withdrawn.
   */
  onWithdraw: (request: DeviceRequest) => void;
}

/**
 * The rest of the props, the state and the refresh, pass through to the list untouched.
 */
export function ApprovedDevices({ isRestaurant, onWithdraw, ...list }: ApprovedDevicesProps) {
  const credentials = isRestaurant ? "las claves del equipo" : "claves de perfiles";
  return (
    <DeviceList
      {...list}
      status="approved"
      title="Dispositivos con accesos sin Google"
      text={`Puedes sacar un acceso autorizado sin cambiar ${credentials}. Los accesos sin uso por más de 3 meses se retiran al actualizar.`}
      emptyText="Sin dispositivos con acceso sin Google."
    >
      {(request, isBusy) => (
        <DeviceRow
          request={request}
          profile={describeOpenProfile(request)}
          device={`${request.deviceLabel || "Dispositivo"} - ${getAccessMethodLabel(request)}`}
          history={`Aprobado: ${formatDeviceTime(request.approvedAt, "sin fecha")}`}
          warning={describeLock(request)}
        >
          <QuorviSecondaryButton
            aria-label={`Sacar a ${getRequesterName(request)}`}
            onClick={() => onWithdraw(request)}
            loading={isBusy}
          >
            Sacar
          </QuorviSecondaryButton>
        </DeviceRow>
      )}
    </DeviceList>
  );
}
