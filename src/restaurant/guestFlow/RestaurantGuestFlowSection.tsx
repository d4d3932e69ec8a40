/*
 * Lets a restaurant set how it takes reservations and calls waiting guests, and shows the guests
 * themselves once that is enabled. The stored settings are normalized on each render, and every
 * control writes a complete new guestFlow object back through the hub. The list below appears as
 * soon as the local settings say enabled. When it reports changed tables, the tables of the hub
 * are loaded again.
 */
import { ChoiceSetting, FieldGrid, SettingsBlock } from "../../store-settings/SettingsFields";
import { BoundedNumberField } from "../../ui/controls/BoundedNumberField";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import {
  type GuestFlowSettings,
  guestFlowNotifierModes,
  normalizeGuestFlowSettings,
} from "../settings/guestFlowSettings";
import type { RestaurantTaskProps } from "../settings/hub/restaurantHub";
import { GuestFlowEntries } from "./GuestFlowEntries";

type NotifierMode = GuestFlowSettings["readyNotifier"]["mode"];

const PENDING_ADAPTER =
  "Contrato preparado, pero el proveedor o puente local todavía no está conectado. No guardes claves aquí.";
/**
 * Being a Record over all modes, it fails to compile when a mode is added without a note.
 */
const NOTIFIER_NOTES: Record<NotifierMode, string> = {
  mobile_push: "Usa permiso voluntario de notificaciones en el teléfono. Es la opción recomendada para beta.",
  manual: "El equipo avisará verbalmente o con el sistema que ya usa.",
  lrs_connect: PENDING_ADAPTER,
  local_bridge: PENDING_ADAPTER,
};

/**
 * Taken from the list of modes in the settings, so that order and labels are kept in one place.
 */
const notifierOptions = guestFlowNotifierModes.map(({ id, label }) => ({ value: id, label }));

/** How a restaurant takes reservations and receives who comes without one; and, once that is on, who they are. */
export default function RestaurantGuestFlowSection({ hub }: RestaurantTaskProps) {
  const { restaurant, updateRestaurant, account, tables, showNotification } = hub;
  // Settings that are missing or incomplete get their defaults here, so the controls below can
  // read each field without checking it.
  const flow = normalizeGuestFlowSettings(restaurant.guestFlow);
  // The merge is shallow: a patch replaces readyNotifier as a whole, which is why the choice of a
  // mode spreads the present notifier first. The first change also writes the defaults of all
  // other fields.
  const change = (patch: Partial<GuestFlowSettings>) => updateRestaurant({ guestFlow: { ...flow, ...patch } });
  // The const assertion keeps each name as a literal key, so flow[name] is known to be a number
  // and one loop can draw all three fields. A limit added here needs a numeric setting of the same
  // name.
  const limits = [
    { label: "Cupo por franja", name: "capacityPerSlot", min: 1, max: 1_000 },
    { label: "Reserva máxima (días)", name: "maxAdvanceDays", min: 1, max: 365 },
    { label: "Turno estimado (min)", name: "defaultTurnMinutes", min: 15, max: 360 },
  ] as const;
  return (
    <>
      <SettingsBlock
        title="Reservas, espera y avisadores"
        text="Agenda y organiza la llegada. El teléfono del comensal sirve de avisador; los avisadores físicos se conectan aparte."
      >
        <QuorviCheckbox
          label="Habilitado"
          checked={flow.enabled}
          onChange={({ target }) => change({ enabled: target.checked })}
        />
        <ChoiceSetting
          label="Aviso cuando esté listo"
          options={notifierOptions}
          value={flow.readyNotifier.mode}
          onChange={(mode: NotifierMode) => change({ readyNotifier: { ...flow.readyNotifier, mode } })}
        />
        <p className="text-muted text-small">{NOTIFIER_NOTES[flow.readyNotifier.mode]}</p>
        <FieldGrid>
          {limits.map(({ label, name, min, max }) => (
            <BoundedNumberField
              key={name}
              label={label}
              min={min}
              max={max}
              value={flow[name]}
              onChange={(value) => change({ [name]: value })}
            />
          ))}
        </FieldGrid>
        <QuorviCheckbox
          label="Reservas desde el menú público"
          description="Solicita consentimiento, valida cupo en servidor y deja la reserva pendiente de confirmación."
          checked={flow.publicReservationsEnabled}
          onChange={({ target }) => change({ publicReservationsEnabled: target.checked })}
        />
      </SettingsBlock>
      {flow.enabled && (
        <GuestFlowEntries
          account={account}
          timeZone={restaurant.timeZone}
          defaultQuotedWaitMinutes={flow.defaultQuotedWaitMinutes}
          onTablesChanged={() => void tables.load({ isAfterFault: true })}
          showNotification={showNotification}
        />
      )}
    </>
  );
}
