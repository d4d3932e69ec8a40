/*
 * Renders the inputs for a table's name, room and capacity without keeping any of these values:
 * each change goes to the caller as a patch. Only the name of a room about to be created is held
 * here. Such a room is first added to the restaurant's settings and then selected for the table
 * through the same kind of patch.
 */
import { useState } from "react";
import { BoundedNumberField } from "../../ui/controls/BoundedNumberField";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { createNamedRoom } from "../settings/diningRoomEdits";
import { normalizeDiningRooms } from "../settings/diningRooms";
import type { RestaurantHub } from "../settings/hub/restaurantHub";
import { findRoomId, MAIN_AREA } from "./tableLayout";
import type { TableForm } from "./useTableActions";

/**
 * The caller owns the form and must merge each patch into it, since a patch carries just the field
 * that changed.
 */
interface TableFieldsProps {
  hub: RestaurantHub;
  form: TableForm;
  onChange: (patch: Partial<TableForm>) => void;
}

/** The fields of a table. Its code can't change, since it is printed. */
export function TableFields({ hub, form, onChange }: TableFieldsProps) {
  // The options and the selected value are both worked out from this list. The main area is put in
  // front of it, because it isn't one of the restaurant's own rooms.
  const rooms = normalizeDiningRooms(hub.restaurant.diningRooms);
  return (
    <>
      <QuorviTextField
        id="restaurant-table-label"
        label="Nombre visible"
        placeholder="Ej. Mesa 12"
        hint="Este nombre aparecerá en caja, cocina y el QR."
        maxLength={80}
        value={form.label}
        onChange={({ target }) => onChange({ label: target.value })}
      />
      <LabelledField label="Salón">
        <QuorviSelect
          ariaLabel="Salón"
          modalTitle="Salón"
          options={[MAIN_AREA, ...rooms].map(({ id, label }) => ({ value: id, label }))}
          value={findRoomId(form.diningRoomId, rooms)}
          onChange={(diningRoomId) => onChange({ diningRoomId })}
        />
      </LabelledField>
      <BoundedNumberField
        label="Capacidad"
        min={1}
        max={100}
        value={form.capacity}
        onChange={(capacity) => onChange({ capacity })}
      />
      <NewRoom hub={hub} onCreate={(diningRoomId) => onChange({ diningRoomId })} />
    </>
  );
}

/** Adds a room, for somebody who finds only now that it is missing. */
function NewRoom({ hub, onCreate }: { hub: RestaurantHub; onCreate: (roomId: string) => void }) {
  const [name, setName] = useState("");
  const add = () => {
    // The same list goes to createNamedRoom and into the update, so the new room joins exactly the
    // rooms it was created against.
    const rooms = normalizeDiningRooms(hub.restaurant.diningRooms);
    const attempt = createNamedRoom(name, rooms);
    // A fault ends the attempt before anything changes, and the typed name stays in the field to
    // be corrected.
    if (attempt.fault !== undefined) return hub.showNotification(attempt.fault, "error");
    const { room } = attempt;
    // The room has to join the settings along with its selection below, or the table would name a
    // room that the select doesn't offer. The table's form and the shop's settings are saved
    // separately, hence the reminder in the notification.
    hub.updateRestaurant({ diningRooms: [...rooms, room] });
    hub.showNotification(`${room.label} agregado. Guarda los cambios de la tienda al terminar.`);
    onCreate(room.id);
    // Reached only after success; an empty name also disables the button, so a second click can't
    // add the room again.
    setName("");
  };
  return (
    <div className="flex items-end gap-2 rounded-control bg-surface-2 p-3">
      <QuorviTextField
        id="restaurant-table-new-room"
        label="Crear otro ambiente"
        placeholder="Ej. Terraza o Salón 2"
        maxLength={60}
        className="grow"
        value={name}
        onChange={({ target }) => setName(target.value)}
        onKeyDown={(event) => {
          if (event.key !== "Enter" || !name.trim()) return;
          // Enter in a text field would otherwise submit the form around it, and with it the
          // table, instead of adding the room.
          event.preventDefault();
          add();
        }}
      />
      <QuorviSecondaryButton disabled={!name.trim()} onClick={add}>
        Agregar
      </QuorviSecondaryButton>
    </div>
  );
}
