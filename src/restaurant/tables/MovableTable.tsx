/*
 * Draws one table as a button that can be dragged with a pointer or nudged with the arrow keys.
 * During a drag the place lives in local state and hides the given layout; on release that state
 * is dropped and the parent hears of the new place through onMove. Both ways of moving pass
 * through the same normalization.
 */
import { type KeyboardEvent, type PointerEvent, type RefObject, useRef, useState } from "react";
import { getTableStyle, placeOnPlan } from "./FloorPlanSurface";
import { normalizeTableLayout, type TableLayout } from "./tableLayout";
import type { AdministeredTable } from "./tableRecord";
import { describeTableState } from "./tableStates";

interface MovableTableProps {
  table: AdministeredTable;
  layout: TableLayout;
  surface: RefObject<HTMLElement | null>;
  /** Called with the table's new place. Missing if nobody may move tables. */
  onMove?: (layout: TableLayout) => void;
}

/**
 * Serves both for places and for offsets, in percent of the room's width and height.
 */
type Point = Pick<TableLayout, "x" | "y">;

/**
 * A key that isn't listed gives undefined, which moveByKey takes as not its concern. Since y grows
 * downwards, ArrowUp is negative.
 */
const WAYS: Partial<Record<string, Point>> = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
};
/** The step with the Shift key held. */
const LONG_STEP = 5;
/** The shortest move, in percent of the room. A finger that only touches a table leaves it where it is. */
const SHORTEST_WAY = 1;

export function MovableTable({ table, layout, surface, onMove }: MovableTableProps) {
  const { label, capacity } = table;
  const state = describeTableState(table);
  /** The distance from the finger to the table's centre. */
  const grip = useRef<Point>(undefined);
  const [dragged, setDragged] = useState<TableLayout>();
  const shown = dragged ?? layout;

  const move = (from: TableLayout, way: Point) =>
    normalizeTableLayout({ ...from, x: from.x + way.x, y: from.y + way.y });
  // Gives undefined while the surface isn't mounted or has no size, which also avoids a division
  // by zero. With a box that starts at 100 and is 400 wide, a pointer at 300 is at x = 50.
  const findPoint = ({ clientX, clientY }: PointerEvent): Point | undefined => {
    const box = surface.current?.getBoundingClientRect();
    if (!box?.width || !box.height) return undefined;
    return { x: ((clientX - box.left) / box.width) * 100, y: ((clientY - box.top) / box.height) * 100 };
  };
  // Without a grip the result is undefined, so a pointer that merely hovers drags nothing. A table
  // at x = 40 pressed at 42 has a grip of -2; with the finger at 60 it goes to 58, before
  // normalization.
  const followFinger = (event: PointerEvent): TableLayout | undefined => {
    const point = findPoint(event);
    return grip.current && point && move({ ...layout, ...point }, grip.current);
  };
  const letGo = () => {
    grip.current = undefined;
    setDragged(undefined);
  };
  const moveByKey = (event: KeyboardEvent) => {
    const way = WAYS[event.key];
    if (!way || !onMove) return;
    // Keeps the arrows from scrolling the page. It comes after the check, so Tab, Enter and the
    // like keep their usual effect.
    event.preventDefault();
    const step = event.shiftKey ? LONG_STEP : 1;
    onMove(move(layout, { x: way.x * step, y: way.y * step }));
  };
  const help = onMove ? ". Usa las flechas para mover; Mayúsculas mueve cinco posiciones." : "";
  return (
    <button
      type="button"
      aria-label={`${label}, ${capacity} personas, ${state.label.toLowerCase()}${help}`}
      onKeyDown={moveByKey}
      onPointerDown={(event) => {
        const point = onMove && event.isPrimary && event.button === 0 ? findPoint(event) : undefined;
        if (!point) return;
        grip.current = { x: layout.x - point.x, y: layout.y - point.y };
        // Capturing the pointer keeps its move and up events coming here even when it outruns the
        // button.
        event.currentTarget.setPointerCapture(event.pointerId);
      }}
      onPointerMove={(event) => setDragged(followFinger(event))}
      onPointerUp={(event) => {
        // Must be read before letGo clears the grip, or there would be no place to report.
        const place = followFinger(event);
        letGo();
        if (place && Math.hypot(place.x - layout.x, place.y - layout.y) >= SHORTEST_WAY) onMove?.(place);
      }}
      onPointerCancel={letGo}
      style={placeOnPlan(shown)}
      className={`${getTableStyle(shown)} border-2 p-1 leading-tight ${state.colours} ${onMove ? "cursor-grab touch-none select-none" : "cursor-default"} ${dragged ? "z-10 ring-3 ring-ink" : ""}`}
    >
      <span className="max-w-full font-semibold text-[length:max(11px,calc(var(--table)*0.17))]">{label}</span>
      <span className="text-[length:max(10px,calc(var(--table)*0.13))]">{capacity} pers.</span>
    </button>
  );
}
