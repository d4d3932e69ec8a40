import { useState } from "react";
import { STATUS_TONES, type StatusTone } from "../../../ui/controls/statusTones";
import type { RestaurantDiningRoom } from "../../settings/diningRooms";
import { FloorPlanSurface, getTableStyle, placeOnPlan, RoomChoice } from "../../tables/FloorPlanSurface";
import { listFloorPlanTables, listUsedRooms } from "../../tables/tableLayout";
import { nameTable } from "./occupiedTables";
import type { ShownTableProps } from "./TableTile";
import { formatWait } from "./tableNeeds";

interface LiveFloorPlanProps extends Pick<ShownTableProps, "now" | "onSelect"> {
  tables: readonly Pick<ShownTableProps, "table" | "need">[];
  rooms: readonly RestaurantDiningRoom[];
  selectedId: string;
}

/** Who waits for what, where they sit, to be read across the room: whoever is called goes to the tables in full colour. */
export function LiveFloorPlan({ tables, rooms, selectedId, ...shown }: LiveFloorPlanProps) {
  const [chosenId, chooseRoom] = useState("");
  const placed = tables.map((found) => ({ ...found, diningRoomId: found.table.diningRoomId }));
  const used = listUsedRooms(placed, rooms);
  const room = used.find(({ id }) => id === chosenId) ?? used[0];
  if (!room) return null;
  const countCalls = (roomId: string) =>
    listFloorPlanTables(placed, roomId, rooms).filter(({ need }) => need.isCall).length;
  return (
    <>
      {used.length > 1 && (
        <RoomChoice
          rooms={used}
          chosenId={room.id}
          onChoose={chooseRoom}
          renderNote={(roomId) =>
            countCalls(roomId) > 0 && (
              <span className="rounded-full bg-bad px-2 text-app tabular-nums">{countCalls(roomId)}</span>
            )
          }
        />
      )}
      <FloorPlanSurface>
        {listFloorPlanTables(placed, room.id, rooms).map(({ table, need }) => (
          <PlannedTable key={table.id} table={table} need={need} isSelected={table.id === selectedId} {...shown} />
        ))}
      </FloorPlanSurface>
    </>
  );
}

const CALLS: Partial<Record<StatusTone, string>> = {
  danger: "border-bad bg-bad text-app",
  success: "border-good bg-good text-app",
};

/** Free tables stand out for somebody who looks for one. */
const QUIET: Partial<Record<StatusTone, string>> = {
  success: "border-dashed border-good bg-surface text-good",
  neutral: "border-muted bg-surface-2 text-ink",
};

function PlannedTable({ table, need, now, isSelected, onSelect }: ShownTableProps) {
  const { id, layout, tableCode } = table;
  const wait = formatWait(need.since, now);
  const colours = need.isCall ? CALLS[need.tone] : (QUIET[need.tone] ?? STATUS_TONES[need.tone]);
  return (
    <button
      type="button"
      data-restaurant-table-id={id}
      aria-pressed={isSelected}
      aria-label={[nameTable(table), need.label, wait].filter(Boolean).join(", ")}
      onClick={() => onSelect(id)}
      style={placeOnPlan(layout)}
      className={`${getTableStyle(layout)} border-2 font-semibold leading-tight ${colours} ${isSelected ? "ring-3 ring-ink" : ""}`}
    >
      <span
        className={`font-bold ${tableCode.length > 3 ? "text-[length:calc(var(--table)*0.17)]" : "text-[length:calc(var(--table)*0.36)] leading-none"}`}
      >
        {tableCode}
      </span>
      <span className="text-[length:max(10px,calc(var(--table)*0.15))]">{need.label}</span>
      {wait && <span className="text-[length:max(10px,calc(var(--table)*0.15))] tabular-nums">{wait}</span>}
    </button>
  );
}
