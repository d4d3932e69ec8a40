import type { CSSProperties, ReactNode, Ref } from "react";
import { FilterChip } from "../../ui/controls/FilterChip";
import type { RestaurantDiningRoom } from "../settings/diningRooms";
import type { TableLayout } from "./tableLayout";

/**
 * A room from above. Its tables are as large as the room is on this screen: they can be read from afar, and don't cover each other on a
 * telephone. `--table` is the side of a square one.
 */
export function FloorPlanSurface({ ref, children }: { ref?: Ref<HTMLDivElement>; children: ReactNode }) {
  return (
    <div
      ref={ref}
      className="relative aspect-8/5 max-h-[75dvh] min-h-90 w-full overflow-hidden rounded-card border border-line bg-[radial-gradient(var(--app-border)_1px,transparent_1px)] bg-size-[18px_18px] bg-surface [--table:min(17cqw,21cqh)] [container-type:size]"
    >
      {children}
    </div>
  );
}

/** The style that puts a table in its place. Its text stays upright, however the table is turned. */
export function placeOnPlan({ x, y, shape, rotation }: TableLayout): CSSProperties {
  const sides = shape === "rectangle" ? [1.4, 0.8] : [1, 1];
  const [width, height] = rotation % 180 === 0 ? sides : sides.toReversed();
  return {
    left: `${x}%`,
    top: `${y}%`,
    width: `calc(var(--table) * ${width})`,
    height: `calc(var(--table) * ${height})`,
  };
}

const TABLE = "absolute flex -translate-1/2 flex-col items-center justify-center overflow-hidden text-center";

export const getTableStyle = ({ shape }: TableLayout) =>
  `${TABLE} ${shape === "round" ? "rounded-full" : "rounded-card"}`;

interface RoomChoiceProps {
  rooms: readonly RestaurantDiningRoom[];
  chosenId: string;
  onChoose: (roomId: string) => void;
  /** Shows a note beside the room's name. */
  renderNote?: (roomId: string) => ReactNode;
}

export function RoomChoice({ rooms, chosenId, onChoose, renderNote }: RoomChoiceProps) {
  return (
    <div className="sideways-row flex gap-2">
      {rooms.map(({ id, label }) => (
        <FilterChip key={id} aria-pressed={id === chosenId} onClick={() => onChoose(id)}>
          {label}
          {renderNote?.(id)}
        </FilterChip>
      ))}
    </div>
  );
}
