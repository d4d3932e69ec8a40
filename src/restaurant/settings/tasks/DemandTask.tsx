/*
 * Draws the form for online order demand: the order state, the preparation times and scheduled
 * ordering. The stored record is normalised on each render and the controls show that result. An
 * edit comes back as a patch through one function, which rebuilds the record, works out the
 * promised time again and hands both to the hub. No draft is held here, so what the controls show
 * follows from the restaurant in the hub.
 */
import { toFields } from "../../../core/rules/cloudValues";
import { FieldGrid, SettingsBlock } from "../../../store-settings/SettingsFields";
import { BoundedNumberField } from "../../../ui/controls/BoundedNumberField";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { TypedTextField } from "../../../ui/controls/TypedTextField";
import { demandStatusLabels, normalizeRestaurantDemandControl, type RestaurantDemandControl } from "../demandControl";
import type { RestaurantTaskProps } from "../hub/restaurantHub";

/**
 * The literal types are kept so that a chosen status fits the patch without a cast. A status added
 * here needs its label in demandStatusLabels.
 */
const STATUSES = (["open", "busy", "paused"] as const).map((value) => ({ value, label: demandStatusLabels[value] }));

/**
 * The select deals in strings, so 30 goes out as "30" and is turned back into a number before it
 * is saved.
 */
const SLOTS = [15, 30, 60, 120].map((minutes) => ({ value: String(minutes), label: `${minutes} min` }));

/** Whether the kitchen takes orders from the menu now, and what it promises. */
export function DemandTask({ hub: { restaurant, updateRestaurant } }: RestaurantTaskProps) {
  const demand = normalizeRestaurantDemandControl(restaurant.onlineOrdering);
  const change = (patch: Partial<RestaurantDemandControl>) => {
    // Shown as at least the normal time, which may be 300 for a moment on the way to 30.
    const busyPrepMinutes = toFields(restaurant.onlineOrdering).busyPrepMinutes ?? demand.busyPrepMinutes;
    // The patch comes last, so a busy time that was just typed wins over the stored one. In other
    // edits the stored time goes back as it was: with 20 normal and 40 busy, a normal time passing
    // through 200 shows 200 as busy, yet 40 is still there when it settles at 30.
    const changed = { ...demand, busyPrepMinutes, ...patch };
    // Only the promise is taken from this second pass. Saving its busy time too would store the
    // raised number and lose the one that was chosen.
    const { promisedPrepMinutes } = normalizeRestaurantDemandControl(changed);
    updateRestaurant({ onlineOrdering: { ...changed, promisedPrepMinutes } });
  };
  // Fields that hang on a state or a switch are hidden, not reset: resuming orders patches the
  // status alone and leaves the pause message in the record. The lower bound of the busy time
  // moves with the normal one, so 25 normal minutes allow 25 to 360 busy ones.
  return (
    <SettingsBlock
      title="Demanda y promesa al comensal"
      text="Pausa pedidos sin apagar el menú, comunica alta demanda y define tiempos defendibles."
    >
      <QuorviSegmentedControl
        label="Estado de pedidos en línea"
        options={STATUSES}
        value={demand.status}
        onChange={(status) => change({ status })}
      />
      {demand.status === "paused" && (
        <TypedTextField
          id="restaurant-ordering-pause-message"
          label="Mensaje para los comensales"
          maxLength={180}
          value={demand.pauseMessage}
          read={(pauseMessage) => normalizeRestaurantDemandControl({ pauseMessage }).pauseMessage}
          onChange={(pauseMessage) => change({ pauseMessage })}
        />
      )}
      <FieldGrid>
        <BoundedNumberField
          label="Preparación normal (min)"
          min={5}
          max={240}
          value={demand.normalPrepMinutes}
          onChange={(normalPrepMinutes) => change({ normalPrepMinutes })}
        />
        <BoundedNumberField
          label="Preparación con alta demanda (min)"
          min={demand.normalPrepMinutes}
          max={360}
          value={demand.busyPrepMinutes}
          onChange={(busyPrepMinutes) => change({ busyPrepMinutes })}
        />
      </FieldGrid>
      <QuorviSwitch
        label="Permitir pedidos programados"
        description="El comensal podrá elegir una fecha y hora antes de cotizar el domicilio."
        checked={demand.scheduledOrderingEnabled}
        onChange={({ target }) => change({ scheduledOrderingEnabled: target.checked })}
      />
      {demand.scheduledOrderingEnabled && (
        <FieldGrid>
          <BoundedNumberField
            label="Anticipación mínima (min)"
            min={15}
            max={1_440}
            value={demand.minimumLeadMinutes}
            onChange={(minimumLeadMinutes) => change({ minimumLeadMinutes })}
          />
          <BoundedNumberField
            label="Máximo de días"
            min={1}
            max={60}
            value={demand.maximumAdvanceDays}
            onChange={(maximumAdvanceDays) => change({ maximumAdvanceDays })}
          />
          <LabelledField label="Intervalo (min)">
            <QuorviSelect
              ariaLabel="Intervalo (min)"
              modalTitle="Intervalo (min)"
              options={SLOTS}
              value={String(demand.slotMinutes)}
              onChange={(slotMinutes) => change({ slotMinutes: Number(slotMinutes) })}
            />
          </LabelledField>
        </FieldGrid>
      )}
    </SettingsBlock>
  );
}
