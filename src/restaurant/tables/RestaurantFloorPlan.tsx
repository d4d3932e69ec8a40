/*
 * Shows the tables of one room on a plan, with chips to change the room and a mode for editing.
 * The list of tables comes from the hub, and layouts from useTableLayouts are laid over it before
 * the tables are filtered by room. In edit mode a move on the plan or a new shape from the list
 * below goes straight to save, so ending the mode has nothing left to store.
 */
import { Check, Pencil, RefreshCw } from "lucide-react";
import { useRef, useState } from "react";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { normalizeDiningRooms } from "../settings/diningRooms";
import type { RestaurantTaskProps } from "../settings/hub/restaurantHub";
import { FloorPlanSurface, RoomChoice } from "./FloorPlanSurface";
import { MissingTables } from "./MissingTables";
import { MovableTable } from "./MovableTable";
import {
  listFloorPlanTables,
  listUsedRooms,
  MAIN_AREA,
  normalizeTableLayout,
  type TableShape,
  tableShapeOptions,
} from "./tableLayout";
import { TABLE_STATES } from "./tableStates";
import { useTableLayouts } from "./useTableLayouts";

/** Where each table stands. Whoever edits moves them with a finger or by the arrow keys. */
export function RestaurantFloorPlan({ hub }: RestaurantTaskProps) {
  const { tables: list } = hub;
  // Undefined until a chip is pressed, so the first room shown can still change as the tables
  // arrive. After that the choice stays, whatever the list brings.
  const [chosenId, chooseRoom] = useState<string>();
  // Decides whether the tables get an onMove at all: without it they ignore dragging and the arrow
  // keys. The selects for the shape also appear only in this mode.
  const [isEditing, setEditing] = useState(false);
  // Shared with each table, which measures this element to turn pointer positions into percentages
  // of the room.
  const surface = useRef<HTMLDivElement>(null);
  // The layouts in moved are kept by table id.
  const { moved, isSaving, save } = useTableLayouts(hub);

  const rooms = normalizeDiningRooms(hub.restaurant.diningRooms);
  // Until somebody chooses, a room with tables is shown.
  const roomId = chosenId ?? listUsedRooms(list.tables, rooms)[0]?.id ?? MAIN_AREA.id;
  // A layout in moved wins over the one in the list. The index is the table's position in the
  // whole list, so it has to be taken before the filter by room; a position within one room would
  // be a different number for the same table.
  const placed = list.tables.map((table, index) => ({
    table,
    diningRoomId: table.diningRoomId,
    layout: moved[table.id] ?? normalizeTableLayout(table.layout, index),
  }));
  const shown = listFloorPlanTables(placed, roomId, rooms);
  // If the chosen room is no longer among the rooms, the chip of the main area is marked instead.
  // On an empty plan, the notice about loading or failure appears only when no tables are held at
  // all and the list isn't ready; otherwise the room is simply said to be empty.
  return (
    <SettingsBlock
      title="Plano de mesas"
      text="Vista manual por salón. Activa edición para mover mesas; cada cambio se guarda al soltar."
    >
      <div className="flex flex-wrap gap-2 *:whitespace-nowrap max-sm:*:grow max-sm:*:px-2">
        <QuorviSecondaryButton
          icon={RefreshCw}
          loading={list.status === "loading"}
          disabled={isSaving}
          onClick={() => list.load()}
        >
          Actualizar
        </QuorviSecondaryButton>
        <QuorviSecondaryButton
          icon={isEditing ? Check : Pencil}
          loading={isSaving}
          onClick={() => setEditing(!isEditing)}
        >
          {isSaving ? "Guardando mesa" : isEditing ? "Terminar edición" : "Editar plano"}
        </QuorviSecondaryButton>
      </div>
      <RoomChoice
        rooms={[MAIN_AREA, ...rooms]}
        chosenId={rooms.some(({ id }) => id === roomId) ? roomId : MAIN_AREA.id}
        onChoose={chooseRoom}
      />
      <ul className="flex gap-4 text-small">
        {Object.values(TABLE_STATES).map(({ label, colours }) => (
          <li key={label} className="flex items-center gap-2">
            <span aria-hidden className={`size-4 rounded-full border-2 ${colours}`} />
            {label}
          </li>
        ))}
      </ul>
      <FloorPlanSurface ref={surface}>
        {shown.length === 0 && (
          <div className="grid size-full place-items-center text-muted">
            {list.tables.length === 0 && list.status !== "ready" ? (
              <MissingTables list={list} />
            ) : (
              "No hay mesas en este salón."
            )}
          </div>
        )}
        {shown.map(({ table, layout }) => (
          <MovableTable
            key={table.id}
            table={table}
            layout={layout}
            surface={surface}
            onMove={isEditing ? (place) => void save(table, place) : undefined}
          />
        ))}
      </FloorPlanSurface>
      {isEditing && shown.length > 0 && (
        <ul className="grid gap-x-6 gap-y-2 sm:grid-cols-2">
          {shown.map(({ table, layout }) => (
            <li key={table.id} className="flex items-center gap-3">
              <span className="min-w-0 grow font-medium">{table.label}</span>
              <div className="w-40 shrink-0">
                <QuorviSelect
                  ariaLabel={`Forma de ${table.label}`}
                  modalTitle="Forma de la mesa"
                  options={tableShapeOptions}
                  value={layout.shape}
                  onChange={(shape) => void save(table, { ...layout, shape: shape as TableShape })}
                />
              </div>
            </li>
          ))}
        </ul>
      )}
    </SettingsBlock>
  );
}
