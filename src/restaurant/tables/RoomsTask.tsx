/*
 * Lets the user name, add and remove dining rooms. Each edit builds a new list from the normalized
 * rooms and passes it whole to updateRestaurant. The state of the table list decides whether a
 * room may be removed.
 */
import { Plus } from "lucide-react";
import { sanitizePlainText } from "../../core/rules/text";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { TypedTextField } from "../../ui/controls/TypedTextField";
import { addNumberedRoom } from "../settings/diningRoomEdits";
import { MOST_DINING_ROOMS, normalizeDiningRooms } from "../settings/diningRooms";
import type { RestaurantTaskProps } from "../settings/hub/restaurantHub";
import { MissingTables } from "./MissingTables";

/** The rooms in which tables stand. */
export function RoomsTask({ hub: { restaurant, updateRestaurant, tables } }: RestaurantTaskProps) {
  // The index used for renaming and removing refers to this normalized list, so the edits must
  // start from it and not from the stored one. The methods with and toSpliced return copies, which
  // leaves the current array unchanged.
  const rooms = normalizeDiningRooms(restaurant.diningRooms);
  /** Until the tables are loaded, any room may have some. */
  const mayHaveTables = (id: string) =>
    tables.status !== "ready" || tables.tables.some(({ diningRoomId }) => diningRoomId === id);
  // A name that is empty after sanitizing becomes a numbered one: clearing the second room gives
  // "Salón 2". When the tables fail to load, every removal stays disabled, so the notice with its
  // retry button is shown as soon as there is a room.
  return (
    <SettingsBlock title="Salones" text="Organiza mesas por ambiente o piso.">
      {rooms.length === 0 && <p className="text-muted">Sin salones: las mesas quedarán en el área principal.</p>}
      {rooms.map(({ id, label }, index) => (
        <div key={id} className="flex items-end gap-2">
          <TypedTextField
            label={`Nombre del salón ${index + 1}`}
            maxLength={60}
            className="grow"
            value={label}
            read={(typed) => sanitizePlainText(typed, 60) || `Salón ${index + 1}`}
            onChange={(name) => updateRestaurant({ diningRooms: rooms.with(index, { id, label: name }) })}
          />
          <QuorviSecondaryButton
            aria-label={`Quitar salón ${label}`}
            title={mayHaveTables(id) ? "Mueve o elimina sus mesas antes de quitar el salón." : undefined}
            disabled={mayHaveTables(id)}
            onClick={() => updateRestaurant({ diningRooms: rooms.toSpliced(index, 1) })}
          >
            Quitar
          </QuorviSecondaryButton>
        </div>
      ))}
      {rooms.length > 0 && tables.status === "error" && <MissingTables list={tables} />}
      <QuorviSecondaryButton
        icon={Plus}
        disabled={rooms.length >= MOST_DINING_ROOMS}
        onClick={() => updateRestaurant({ diningRooms: addNumberedRoom(rooms) })}
        className="self-start"
      >
        Agregar
      </QuorviSecondaryButton>
    </SettingsBlock>
  );
}
