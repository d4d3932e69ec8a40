/*
 * Shows staff whether the network, printing and the notice to guests are ready on this device.
 * Each drawing reads the device's health, derives the readiness of the adapters from that same
 * reading and turns both into the rows of a list. Nothing here listens for changes in storage or
 * permission, so the buttons have to cause a new drawing.
 */
import { BellRing, type LucideIcon, Printer, RefreshCw, Wifi } from "lucide-react";
import { useReducer } from "react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { FoldedSection } from "../../ui/FoldedSection";
import { formatOperationTime } from "../operations/orderTexts";
import { type DeviceAdapterReadiness, type DeviceAdapters, getDeviceAdapterReadiness } from "./deviceAdapters";
import { type DeviceHealth, readDeviceHealth, requestRestaurantNotificationPermission } from "./deviceHealth";

interface DeviceHealthPanelProps {
  adapters?: DeviceAdapters;
  /**
   * Taken from the parent and passed on as it is; the panel doesn't measure the connection itself.
   */
  online?: boolean;
}

/** Whether this device can work for the restaurant. It asks the device alone, whenever it is drawn. */
export function RestaurantDeviceHealthPanel({ adapters, online = true }: DeviceHealthPanelProps) {
  // The count is never shown. It only has to differ from the last one, so that React draws again
  // and the health is read anew.
  const [, lookAgain] = useReducer((count: number) => count + 1, 0);
  const health = readDeviceHealth({ online });
  // "default" brings the button that asks, "denied" the hint about the site's permissions; other
  // values show neither.
  const { notificationPermission } = health;
  return (
    <FoldedSection
      marks={{ "data-quorvi-device-health": "true" }}
      title="Salud de este dispositivo"
      text="Diagnóstico local, manual y sin enviar información privada"
      status={<QuorviStatusBadge tone={online ? "success" : "warning"} label={online ? "En línea" : "Sin red"} />}
    >
      <div className="flex flex-wrap gap-2">
        {notificationPermission === "default" && (
          <QuorviSecondaryButton
            icon={BellRing}
            onClick={async () => {
              // The new drawing has to wait for the answer, or it would still find "default" and
              // keep the button. A request that the browser rejects comes back as "denied".
              await requestRestaurantNotificationPermission();
              lookAgain();
            }}
          >
            Activar avisos locales
          </QuorviSecondaryButton>
        )}
        <QuorviSecondaryButton icon={RefreshCw} onClick={lookAgain}>
          Revisar ahora
        </QuorviSecondaryButton>
      </div>
      <ul className="grid gap-2 sm:grid-cols-3">
        {listDeviceChecks(health, getDeviceAdapterReadiness(adapters, health)).map(
          ({ id, icon: Icon, label, detail, isReady }) => (
            <li key={id} className="flex flex-col items-start gap-1 rounded-control bg-surface-2 p-3">
              <QuorviStatusBadge
                icon={Icon}
                tone={isReady ? "success" : "warning"}
                label={isReady ? "Disponible" : "Revisar"}
              />
              <span className="font-semibold">{label}</span>
              <span className="text-muted">{detail}</span>
            </li>
          ),
        )}
      </ul>
      {notificationPermission === "denied" && (
        <p className="text-warn">
          Los avisos locales están bloqueados por el navegador. Puedes reactivarlos desde los permisos del sitio.
        </p>
      )}
    </FoldedSection>
  );
}

interface DeviceCheck {
  id: string;
  icon: LucideIcon;
  label: string;
  detail: string;
  /**
   * Chooses the tone and the text of the badge; the detail is shown either way.
   */
  isReady: boolean;
}

function listDeviceChecks(
  health: DeviceHealth,
  { adapters, printing, readyNotifier }: DeviceAdapterReadiness,
): DeviceCheck[] {
  // A failed last print outweighs a working print function: the row says "Revisar" until a later
  // print is recorded as "ok". An "unknown" status holds nothing against the device.
  const hasPrintFailed = health.lastPrintStatus === "failed";
  const lastPrint = formatDeviceCheckTime(health.lastPrintAt);
  // The order here is the order on the page. For the notifier, a reason takes the place of the
  // last time, so the time appears only in the "screen" mode, whose reason is empty.
  return [
    {
      id: "network",
      icon: Wifi,
      label: "Conexión operativa",
      detail: health.online ? "Disponible" : "Sin conexión",
      isReady: health.online,
    },
    {
      id: "print",
      icon: Printer,
      label:
        adapters.printing.mode === "browser"
          ? "Impresión del dispositivo"
          : adapters.printing.bridgeLabel || "Puente de impresión local",
      detail: hasPrintFailed ? `Último intento fallido · ${lastPrint}` : lastPrint,
      isReady: printing.ready && !hasPrintFailed,
    },
    {
      id: "notifier",
      icon: BellRing,
      label: getNotifierLabel(adapters.readyNotifier),
      detail: readyNotifier.reason || formatDeviceCheckTime(health.lastNotifierAt),
      isReady: readyNotifier.ready,
    },
  ];
}

/**
 * A bridge's own name counts only in "local_bridge" mode; a label left over from another choice is
 * ignored. An empty one falls back to the general name.
 */
function getNotifierLabel({ mode, bridgeLabel }: DeviceAdapters["readyNotifier"]): string {
  if (mode === "manual_pager") return "Localizadores manuales";
  return mode === "local_bridge" ? bridgeLabel || "Puente de localizadores" : "Avisos en pantalla";
}

const formatDeviceCheckTime = (moment: string) => formatOperationTime(moment) || "Sin prueba registrada";
