/*
 * Lets a restaurant switch on its advanced kitchen operation, edit its stations and route work to
 * them. The station list is normalized from the settings at each render; a row sends a patch,
 * which is laid over its station in a copy of the list, and the whole list is saved through the
 * hub. The blocks don't wait for one another: stations can be set up while the operation is off or
 * not available yet.
 */
import { Plus } from "lucide-react";
import { SettingsBlock } from "../../../store-settings/SettingsFields";
import { BoundedNumberField } from "../../../ui/controls/BoundedNumberField";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { QuorviCheckbox, QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { TypedTextField } from "../../../ui/controls/TypedTextField";
import {
  createKitchenStation,
  type KitchenStation,
  MOST_STATIONS,
  normalizeKitchenStations,
  readTrimmed,
  type StationPaper,
} from "../../kitchen/stations";
import type { RestaurantTaskProps } from "../hub/restaurantHub";
import { RoutingBlock } from "./RoutingBlock";

/**
 * The select's value is cast to StationPaper without a check, so this list is what keeps the
 * stored paper within the type.
 */
const PAPERS: readonly { value: StationPaper; label: string }[] = [
  { value: "58mm", label: "58 mm" },
  { value: "80mm", label: "80 mm" },
  { value: "a4", label: "A4" },
  { value: "letter", label: "Carta" },
];

/** Who prepares what in the kitchen, and where their tickets are printed. */
export function StationsTask({ hub }: RestaurantTaskProps) {
  const { restaurant, updateRestaurant, server } = hub;
  // Rows, limits and the routing block use this one normalized list, and an edit saves it whole,
  // so whatever normalizing altered is stored with the first change to a station.
  const stations = normalizeKitchenStations(restaurant.kitchenStations);
  // Takes the complete list, not a single station. Callers build it with methods that copy, such
  // as with and toSpliced, so the list being rendered stays untouched; their index fits because it
  // comes from mapping that same list.
  const change = (kitchenStations: KitchenStation[]) => updateRestaurant({ kitchenStations });
  // Without a published menu the cloud isn't asked, but it has noted with the restaurant what its kitchen can do.
  const isVerified = server.advancedOperations || restaurant.advancedOperationsReady === true;
  // The warning doesn't lock the switch. Adding stops at MOST_STATIONS, and a new station is
  // created from the present list before it goes to the end. Of two stations either can be
  // removed; the one left gets no handler, which disables its button.
  return (
    <>
      <SettingsBlock
        title="Operación avanzada de cocina"
        text="Tiempos por artículo, estaciones, cursos, asientos, faltantes e impresión selectiva."
      >
        <QuorviSwitch
          label="Habilitada"
          checked={restaurant.advancedOperationsEnabled === true}
          onChange={({ target }) => updateRestaurant({ advancedOperationsEnabled: target.checked })}
        />
        {!isVerified && (
          <p className="rounded-control bg-warn-ground p-3 text-small text-warn">
            Todavía no está disponible. Puedes configurarla ahora, y empezará a funcionar cuando Quorvi la active.
          </p>
        )}
      </SettingsBlock>
      <SettingsBlock
        title="Estaciones de cocina"
        text="¿Quién prepara qué? Cada estación ve e imprime solo lo suyo. La capacidad es cuántos platos hace a la vez."
      >
        {stations.map((station, index) => (
          <StationRow
            key={station.id}
            station={station}
            position={index + 1}
            onChange={(patch) => change(stations.with(index, { ...station, ...patch }))}
            onRemove={stations.length > 1 ? () => change(stations.toSpliced(index, 1)) : undefined}
          />
        ))}
        <QuorviSecondaryButton
          icon={Plus}
          disabled={stations.length >= MOST_STATIONS}
          onClick={() => change([...stations, createKitchenStation(stations)])}
          className="self-start"
        >
          Agregar estación
        </QuorviSecondaryButton>
      </SettingsBlock>
      <RoutingBlock hub={hub} stations={stations} />
    </>
  );
}

interface StationRowProps {
  station: KitchenStation;
  /**
   * Counted from 1, and used to name a station whose name was cleared: the second row falls back
   * to "Estación 2". It is the place in the list, so it shifts when an earlier station is removed.
   */
  position: number;
  /**
   * Carries just the fields that changed; the parent fills in the rest from the station.
   */
  onChange: (patch: Partial<KitchenStation>) => void;
  /** Missing for the last station. */
  onRemove?: () => void;
}

/**
 * The two text fields pass readTrimmed the same limit as their maxLength, 60 for the name and 80
 * for the printer. An emptied printer gets no substitute, unlike an emptied name.
 */
function StationRow({ station, position, onChange, onRemove }: StationRowProps) {
  const { label, prepMinutes, maxConcurrentLines, printerLabel, paperSize, printEnabled } = station;
  return (
    <fieldset className="flex flex-col gap-3 border-line border-t pt-3">
      <legend className="sr-only">{label}</legend>
      <div className="quorvi-field-row grid grid-cols-2 gap-3 sm:grid-cols-[2fr_1fr_1fr]">
        <TypedTextField
          label="Estación"
          className="max-sm:col-span-2"
          maxLength={60}
          value={label}
          read={(typed) => readTrimmed(typed, 60) || `Estación ${position}`}
          onChange={(name) => onChange({ label: name })}
        />
        <BoundedNumberField
          label="Tiempo (min)"
          min={1}
          max={180}
          value={prepMinutes}
          onChange={(minutes) => onChange({ prepMinutes: minutes })}
        />
        <BoundedNumberField
          label="Capacidad WIP"
          min={1}
          max={200}
          value={maxConcurrentLines}
          onChange={(lines) => onChange({ maxConcurrentLines: lines })}
        />
        <TypedTextField
          label="Impresora / destino"
          placeholder="Ej. Térmica cocina"
          maxLength={80}
          value={printerLabel}
          read={(typed) => readTrimmed(typed, 80)}
          onChange={(printer) => onChange({ printerLabel: printer })}
        />
        <LabelledField label="Papel">
          <QuorviSelect
            ariaLabel="Papel"
            modalTitle={`Papel de ${label}`}
            options={PAPERS}
            value={paperSize}
            onChange={(size) => onChange({ paperSize: size as StationPaper })}
          />
        </LabelledField>
      </div>
      <div className="flex flex-wrap items-center justify-between gap-3">
        <QuorviCheckbox
          label="Imprimir"
          checked={printEnabled}
          onChange={({ target }) => onChange({ printEnabled: target.checked })}
        />
        <QuorviSecondaryButton aria-label={`Quitar estación ${label}`} disabled={!onRemove} onClick={onRemove}>
          Quitar
        </QuorviSecondaryButton>
      </div>
    </fieldset>
  );
}
