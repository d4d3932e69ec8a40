import { toFields } from "../../core/rules/cloudValues";
import { numberWithin } from "../../core/rules/rounding";
import type { RestaurantDiningRoom } from "../settings/diningRooms";

/** Where a table stands in its room. */
export interface TableLayout {
  /** The place of the table's centre, in percent of the room's width and height. */
  x: number;
  y: number;
  shape: TableShape;
  /** The rotation in degrees: 0, 90, 180 or 270. */
  rotation: number;
}

export const tableShapeOptions = [
  { value: "square", label: "Cuadrada" },
  { value: "round", label: "Redonda" },
  { value: "rectangle", label: "Rectangular" },
] as const;

export type TableShape = (typeof tableShapeOptions)[number]["value"];

const ROTATIONS = [0, 90, 180, 270];
const COLUMNS = 5;
const ROWS = 4;

/**
 * The place of a table that nobody has moved. Such tables stand in rows, and the 21st stands where the first one does.
 */
export function getDefaultTableLayout(index: number): TableLayout {
  const [column, row] = [index % COLUMNS, Math.floor(index / COLUMNS) % ROWS];
  return { x: 14 + column * 18, y: 18 + row * 23, shape: "square", rotation: 0 };
}

/** A table can't leave its room, whatever is stored. Its index is its place among all tables, not among those of its room. */
export function normalizeTableLayout(stored: unknown, index = 0): TableLayout {
  const { x, y, shape, rotation } = toFields(stored);
  const usual = getDefaultTableLayout(index);
  return {
    x: numberWithin(5, 95, usual.x, 2)(x),
    y: numberWithin(8, 92, usual.y, 2)(y),
    shape: tableShapeOptions.find(({ value }) => value === shape)?.value ?? usual.shape,
    rotation: ROTATIONS.find((angle) => angle === Number(rotation)) ?? 0,
  };
}

/** The part of a restaurant that has no name of its own. */
export const MAIN_AREA: RestaurantDiningRoom = { id: "", label: "Área principal" };

/**
 * The tables of a room; without its id, those of the main area. That area also shows the tables of rooms that are gone
 * or were never saved.
 */
export function listFloorPlanTables<Table extends { diningRoomId: string }>(
  tables: readonly Table[],
  roomId: string,
  rooms: readonly RestaurantDiningRoom[],
): Table[] {
  const shownId = findRoomId(roomId, rooms);
  return tables.filter(({ diningRoomId }) => findRoomId(diningRoomId, rooms) === shownId);
}

export const findRoomId = (id: string, rooms: readonly RestaurantDiningRoom[]): string =>
  rooms.find((room) => room.id === id.trim())?.id ?? MAIN_AREA.id;

/** Rooms that have tables. */
export const listUsedRooms = (
  tables: readonly { diningRoomId: string }[],
  rooms: readonly RestaurantDiningRoom[],
): RestaurantDiningRoom[] =>
  [MAIN_AREA, ...rooms].filter(({ id }) => listFloorPlanTables(tables, id, rooms).length > 0);
