import { useState } from "react";
import { BoundedNumberField } from "../../ui/controls/BoundedNumberField";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { SavingFormDialog } from "../../ui/modal/SavingFormDialog";
import { createNamedRoom } from "../settings/diningRoomEdits";
import { normalizeDiningRooms } from "../settings/diningRooms";
import type { RestaurantHub } from "../settings/hub/restaurantHub";
import type { TableForm } from "./useTableActions";

interface CreateTableDialogProps {
  hub: RestaurantHub;
  form: TableForm;
  onChange: (patch: Partial<TableForm>) => void;
  create: () => Promise<unknown>;
  onClose: () => void;
}

/** Asks for a table, which is there with its code as soon as the cloud has it. */
export function CreateTableDialog({ hub, form, onChange, create, onClose }: CreateTableDialogProps) {
  const rooms = normalizeDiningRooms(hub.restaurant.diningRooms);
  const code = form.tableCode.trim().toLowerCase();
  const isTaken = hub.tables.tables.some(({ tableCode }) => tableCode.toLowerCase() === code);
  return (
    <SavingFormDialog
      title="Crear mesa"
      submitLabel="Crear y generar QR"
      backLayerId="restaurant:management:create-table"
      backLayerLabel="Crear mesa"
      backLayerPriority={940}
      mobileFull
      save={create}
      onClose={onClose}
    >
      <QuorviTextField
        id="restaurant-table-code"
        label="Número o código"
        placeholder="Ej. 12 o Terraza 2"
        required
        autoFocus
        maxLength={40}
        fault={isTaken && "Ya existe una mesa con este código."}
        value={form.tableCode}
        onChange={({ target }) => onChange({ tableCode: target.value })}
      />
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
          options={[{ value: "", label: "Área principal" }, ...rooms.map(({ id, label }) => ({ value: id, label }))]}
          value={form.diningRoomId}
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
    </SavingFormDialog>
  );
}

/** For whoever finds only now that the room isn't there yet. */
function NewRoom({ hub, onCreate }: { hub: RestaurantHub; onCreate: (roomId: string) => void }) {
  const [name, setName] = useState("");
  const add = () => {
    const rooms = normalizeDiningRooms(hub.restaurant.diningRooms);
    const attempt = createNamedRoom(name, rooms);
    if (attempt.fault !== undefined) return hub.showNotification(attempt.fault, "error");
    const { room } = attempt;
    hub.updateRestaurant({ diningRooms: [...rooms, room] });
    hub.showNotification(`${room.label} agregado. Guarda los cambios de la tienda al terminar.`);
    onCreate(room.id);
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
