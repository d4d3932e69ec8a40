/*
 * Draws the settings for printing and for the notice that an order is ready, two halves of one
 * stored adapters record. The record is normalised on render, and each half has its own function
 * that merges a patch into it and saves the whole record with the other half unchanged. The chosen
 * modes decide which further fields appear and whether the note about an uncertified bridge is
 * shown.
 */
import { SettingsBlock } from "../../../store-settings/SettingsFields";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { TypedTextField } from "../../../ui/controls/TypedTextField";
import { type DeviceAdapters, normalizeDeviceAdapters } from "../../devices/deviceAdapters";
import { readTrimmed } from "../../kitchen/stations";
import type { RestaurantTaskProps } from "../hub/restaurantHub";

/**
 * These values are what gets stored as the mode. Kept as literals, they let the chosen one go into
 * the patch without a cast.
 */
const PRINTERS = [
  { value: "browser", label: "Este dispositivo" },
  { value: "local_bridge", label: "Puente local" },
] as const;

const NOTIFIERS = [
  { value: "screen", label: "Pantalla" },
  { value: "manual_pager", label: "Localizador manual" },
  { value: "local_bridge", label: "Puente local" },
] as const;

/** How the restaurant prints, and how its guests learn that their order is ready. */
export function DevicesTask({ hub: { restaurant, updateRestaurant } }: RestaurantTaskProps) {
  // Both change functions build on this render's copy. One event should therefore make one call,
  // because a second would start from the same old record and drop the first patch.
  const adapters = normalizeDeviceAdapters(restaurant.deviceAdapters);
  const { printing, readyNotifier } = adapters;
  // The spread goes two levels deep: without the inner one, a new mode would wipe the bridge name
  // and the automatic printing choice.
  const changePrinting = (patch: Partial<DeviceAdapters["printing"]>) =>
    updateRestaurant({ deviceAdapters: { ...adapters, printing: { ...printing, ...patch } } });
  const changeNotifier = (patch: Partial<DeviceAdapters["readyNotifier"]>) =>
    updateRestaurant({ deviceAdapters: { ...adapters, readyNotifier: { ...readyNotifier, ...patch } } });
  // One bridge is enough for the note: a browser printer with a bridged notifier gives true, a
  // browser printer with a screen gives false.
  const hasBridge = [printing.mode, readyNotifier.mode].includes("local_bridge");
  // A change of mode patches the mode alone. The bridge name and the demand for a locator code go
  // out of sight but stay in the record, so they are there again when the mode comes back. The
  // locator switch is offered for a pager and for a bridge, not for the screen.
  return (
    <>
      <header>
        <h3 className="font-semibold">Dispositivos y adaptadores locales</h3>
        <p className="mt-1 text-muted text-small">
          Configura cómo imprime este restaurante y cómo identifica pedidos listos. Las conexiones con hardware
          requieren un puente local certificado; nunca se guardan claves ni direcciones privadas aquí.
        </p>
      </header>
      <SettingsBlock title="Impresión">
        <QuorviSegmentedControl
          aria-label="Adaptador de impresión"
          options={PRINTERS}
          value={printing.mode}
          onChange={(mode) => changePrinting({ mode })}
        />
        {printing.mode === "local_bridge" && (
          <BridgeField
            placeholder="Ej. Caja principal / Print Bridge"
            value={printing.bridgeLabel}
            onChange={(bridgeLabel) => changePrinting({ bridgeLabel })}
          />
        )}
        <QuorviSwitch
          label="Imprimir al marcar listo"
          description="Queda preparado como capacidad; solo se ejecutará cuando el adaptador esté certificado."
          checked={printing.autoPrintReady}
          onChange={({ target }) => changePrinting({ autoPrintReady: target.checked })}
        />
      </SettingsBlock>
      <SettingsBlock title="Aviso de pedido listo">
        <QuorviSegmentedControl
          aria-label="Adaptador de localizadores"
          options={NOTIFIERS}
          value={readyNotifier.mode}
          onChange={(mode) => changeNotifier({ mode })}
        />
        {readyNotifier.mode === "local_bridge" && (
          <BridgeField
            placeholder="Ej. Pager Bridge mostrador"
            value={readyNotifier.bridgeLabel}
            onChange={(bridgeLabel) => changeNotifier({ bridgeLabel })}
          />
        )}
        {readyNotifier.mode !== "screen" && (
          <QuorviSwitch
            label="Exigir código de localizador"
            description="Evita marcar listo sin identificar el dispositivo físico entregado."
            checked={readyNotifier.requireLocatorCode}
            onChange={({ target }) => changeNotifier({ requireLocatorCode: target.checked })}
          />
        )}
      </SettingsBlock>
      {hasBridge && (
        <p className="rounded-control bg-warn-ground p-3 text-small text-warn">
          Configuración preparada, conexión aún no certificada. Quorvi no afirmará que el hardware está disponible hasta
          completar la prueba del puente local en ese dispositivo.
        </p>
      )}
    </>
  );
}

interface BridgeFieldProps {
  placeholder: string;
  value: string;
  onChange: (name: string) => void;
}

/**
 * Shared by both halves, which differ in placeholder, value and handler. The limit of 80 stands
 * twice: once for the input and once for the reading of what was typed. Being a constant, it has
 * no value until the module has run to its end, which is before DevicesTask first renders.
 */
const BridgeField = (field: BridgeFieldProps) => (
  <TypedTextField label="Nombre del puente" maxLength={80} read={(typed) => readTrimmed(typed, 80)} {...field} />
);
