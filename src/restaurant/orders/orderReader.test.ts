/*
 * Checks that the reader hands back the very same object for an answer whose text is unchanged,
 * and reads it anew once a field or the station list differs.
 */
import { expect, test } from "vitest";
import { normalizeKitchenStations } from "../kitchen/stations";
import { createOrderReader } from "./orderReader";

test("an order that says the same as before is the same one, unless its stations are others", () => {
  const read = createOrderReader();
  // Builds new objects on each call, so a match by identity can only come from the reader's
  // comparison of texts.
  const answer = (note: string) => [
    { id: "soup", orderNote: note, items: [{ kitchen: { stationId: "bar" } }] },
    { id: "juice" },
  ];
  const first = read(answer(""));
  expect(read(answer("")).map((order, place) => order === first[place])).toEqual([true, true]);
  const changed = read(answer("Sin prisa"));
  expect(changed.map((order, place) => order === first[place])).toEqual([false, true]);
  expect(changed[0]?.orderNote).toBe("Sin prisa");
  const stations = normalizeKitchenStations([{ id: "bar", label: "Barra" }]);
  expect(read(answer("Sin prisa"), stations)[0]?.items[0]?.kitchen.stationLabel).toBe("Barra");
});
