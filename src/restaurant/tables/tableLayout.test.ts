/*
 * Checks that a stored layout ends up inside its room, and that tables are shared out by the room
 * id they resolve to rather than by the raw id they carry.
 */
import { expect, test } from "vitest";
import { listFloorPlanTables, normalizeTableLayout } from "./tableLayout";

test.each([
  [undefined, 0, { x: 14, y: 18, shape: "square", rotation: 0 }],
  [{}, 6, { x: 32, y: 41 }],
  [{}, 19, { x: 86, y: 87 }],
  [{}, 20, { x: 14, y: 18 }],
  [{ x: 120, y: 3, shape: "star", rotation: 45 }, 0, { x: 95, y: 8, shape: "square", rotation: 0 }],
  [{ x: "left", y: "40.456", shape: "round", rotation: "90" }, 1, { x: 32, y: 40.46, shape: "round", rotation: 90 }],
  [{ x: null, y: "" }, 0, { x: 5, y: 8 }],
])("a table that is stored as %j, and is number %i, stands within its room", (stored, index, layout) => {
  expect(normalizeTableLayout(stored, index)).toMatchObject(layout);
});

test("a table of a room that nobody knows stands in the main area", () => {
  const rooms = [{ id: "terrace", label: "Terraza" }];
  const tables = ["", "terrace", "gone", " terrace "].map((diningRoomId) => ({ diningRoomId }));
  // The id with spaces around it is trimmed before it is compared, while the empty and the unknown
  // one both resolve to the main area.
  expect(listFloorPlanTables(tables, "terrace", rooms)).toEqual([tables[1], tables[3]]);
  expect(listFloorPlanTables(tables, "", rooms)).toEqual([tables[0], tables[2]]);
  expect(listFloorPlanTables(tables, "gone", rooms)).toEqual([tables[0], tables[2]]);
});
