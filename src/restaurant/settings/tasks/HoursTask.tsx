/*
 * Edits the weekly opening hours and whether online orders keep to them. The stored week is
 * normalised for display, a row reports a patch for its day, and the day is then written whole
 * over the raw record. Copying Monday's hours goes through the same function with all the listed
 * days at once.
 */
import { toFields } from "../../../core/rules/cloudValues";
import { SettingsBlock } from "../../../store-settings/SettingsFields";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviCheckbox, QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import type { RestaurantTaskProps } from "../hub/restaurantHub";
import { type DayHours, normalizeWeeklyHours, restaurantWeekDays } from "../openingHours";
import { readOrderingHours } from "../orderingHours";
import { TimeField } from "./TimeField";

/** When the restaurant is open. */
export function HoursTask({ hub: { restaurant, updateRestaurant } }: RestaurantTaskProps) {
  const week = normalizeWeeklyHours(restaurant.weeklyHours);
  // Merges by day and not within a day, so callers must pass complete days: a bare opening time
  // would erase that day's closing time and its open state.
  const change = (days: object) => updateRestaurant({ weeklyHours: { ...toFields(restaurant.weeklyHours), ...days } });
  const { open, close } = week.monday;
  // Only the two times are copied. With Monday from 08:00 to 22:00, a closed Sunday takes those
  // times but stays closed. One call carries the lot, as separate calls would each start from this
  // render's record.
  const repeatMonday = () =>
    change(Object.fromEntries(restaurantWeekDays.map(({ id }) => [id, { ...week[id], open, close }])));
  // The switch at the end is saved on the restaurant itself, beside the weekly hours and not among
  // them.
  return (
    <SettingsBlock title="Horarios y días cerrados">
      <div className="flex flex-col divide-y divide-line">
        {restaurantWeekDays.map(({ id, label }) => (
          <DayRow
            key={id}
            label={label}
            hours={week[id]}
            onChange={(patch) => change({ [id]: { ...week[id], ...patch } })}
          />
        ))}
      </div>
      <QuorviSecondaryButton onClick={repeatMonday} className="self-start">
        Usar las horas del lunes todos los días
      </QuorviSecondaryButton>
      <QuorviSwitch
        label="Recibir pedidos en línea solo en este horario"
        description="A otras horas el menú dice cuándo abres. En las mesas se puede pedir siempre."
        checked={readOrderingHours(restaurant).ordersFollowHours}
        onChange={({ target }) => updateRestaurant({ ordersFollowHours: target.checked })}
      />
    </SettingsBlock>
  );
}

interface DayRowProps {
  label: string;
  hours: DayHours;
  onChange: (patch: Partial<DayHours>) => void;
}

/**
 * Closing a day disables its times without clearing them, so opening it again brings them back.
 * The visible day name is hidden from screen readers because the legend already says it.
 */
function DayRow({ label, hours: { enabled, open, close }, onChange }: DayRowProps) {
  return (
    <fieldset className="grid grid-cols-2 items-center gap-x-3 gap-y-1 py-3 sm:grid-cols-[6rem_1fr_1fr_7rem]">
      <legend className="sr-only">{label}</legend>
      <span aria-hidden className="font-medium">
        {label}
      </span>
      <QuorviCheckbox
        label={enabled ? "Abierto" : "Cerrado"}
        checked={enabled}
        onChange={({ target }) => onChange({ enabled: target.checked })}
        className="justify-self-end sm:order-last sm:justify-self-start"
      />
      <TimeField
        name={`Apertura ${label}`}
        value={open}
        disabled={!enabled}
        onChange={(time) => onChange({ open: time })}
      />
      <TimeField
        name={`Cierre ${label}`}
        value={close}
        disabled={!enabled}
        onChange={(time) => onChange({ close: time })}
      />
    </fieldset>
  );
}
