/*
 * Checks the request builders, the item normaliser and the participant id storage from the
 * outside, through their exported functions. The fixtures build on each other: `access` holds what
 * a guest has after scanning, and `round` adds the ids of a visit's present round. Small changes
 * to them make the refused cases. Nothing here needs a browser, since storage is passed in as a
 * plain object.
 */
import { expect, test } from "vitest";
import { normalizeTableOrderItems } from "./tableOrderItems";
import { createGuestParticipantId, readTableParticipantId, saveTableParticipantId } from "./tableParticipant";
import {
  buildTableAccessPayload,
  buildTableCreateOrderPayload,
  buildTableFinalizeSelectionPayload,
  buildTableRefreshPayload,
  buildTableRoundPayload,
  buildTableServiceRequestPayload,
} from "./tableRequests";

// Undefined and 0 are falsy, so both become 1 before any rounding. 150 is capped, 2.7 is rounded
// down, and "many" turns into NaN, which counts as 1.
test.each([
  { quantity: undefined, expected: 1 },
  { quantity: 0, expected: 1 },
  { quantity: 150, expected: 99 },
  { quantity: 2.7, expected: 2 },
  { quantity: "many", expected: 1 },
])("$quantity of a dish are $expected", ({ quantity, expected }) => {
  expect(normalizeTableOrderItems([{ productId: "soup", quantity }])).toMatchObject([{ quantity: expected }]);
});

test("a line is known by its product, and says no price", () => {
  const addonIds = Array.from({ length: 40 }, (_, place) => `addon ${place}`);
  // The first item names its product by `inventoryId`, the last of the three accepted fields. The
  // second has only a name, so its product id is empty and it is dropped.
  const [line, ...others] = normalizeTableOrderItems([{ inventoryId: "soup", price: 1, addonIds }, { name: "Sopa" }]);
  expect(others).toEqual([]);
  // `toEqual` would fail on a leftover `price`. Of 40 addons 30 stay, and "addon 0" loses its
  // space.
  expect(line).toEqual({
    productId: "soup",
    variantId: "",
    quantity: 1,
    sharedItem: false,
    addonIds: expect.objectContaining({ length: 30, 0: "addon0" }),
  });
});

/**
 * The key's 500 characters lie between the two limits: a printed key may have 900 and passes
 * whole, a visit's key is cut to 240.
 */
const access = {
  catalogId: "fogon",
  tableCode: " Mesa  4 ",
  participantId: "guest-1",
  tableAccessKey: "k".repeat(500),
};
const round = { ...access, tableSessionId: "s-1", roundId: "r-1" };
const items = [{ productId: "soup" }] as never;

test("requests carry what a table needs, each as long as it may be", () => {
  expect(buildTableAccessPayload(access)).toEqual({ ...access, tableCode: "Mesa 4" });
  // Without a billing mode the check is the shared one, so the name "Ana" is dropped.
  const shared = buildTableFinalizeSelectionPayload({ ...access, items, guestName: "Ana", idempotencyKey: "k 1" });
  expect(shared).toMatchObject({ billingMode: "shared", guestName: "", idempotencyKey: "k1", tableCode: "Mesa 4" });
  expect(shared.tableAccessKey).toHaveLength(240);
  // The fallback key ends in the current milliseconds, which have 13 digits.
  expect(buildTableFinalizeSelectionPayload({ ...access, items }).idempotencyKey).toMatch(/^guest-1-\d{13}$/);
  expect(buildTableCreateOrderPayload(round)).toMatchObject({ idempotencyKey: "s-1-create", roundId: "r-1" });
  expect(buildTableServiceRequestPayload({ ...round, requestType: "check" })).toEqual({
    ...buildTableRoundPayload(round),
    requestType: "check",
  });
});

// The checks run in a fixed order: access first, then items, then the name. The row with an empty
// table code has no items either, yet the access message wins. "ñ" isn't allowed in an id, so
// nothing is left of it.
test.each([
  [
    () => buildTableAccessPayload({ ...access, participantId: "ñ" }),
    "El contexto de mesa no es válido. Escanea de nuevo el QR.",
  ],
  [() => buildTableFinalizeSelectionPayload({ ...access, tableCode: "" }), "Escanea de nuevo el QR de la mesa."],
  [() => buildTableFinalizeSelectionPayload(access), "Agrega al menos un plato o bebida antes de finalizar."],
  [
    () => buildTableFinalizeSelectionPayload({ ...access, items, billingMode: "separate", guestName: "  " }),
    "Escribe tu nombre para identificar la cuenta separada.",
  ],
  [() => buildTableCreateOrderPayload(access), "No fue posible identificar la mesa."],
  [() => buildTableRefreshPayload(access), "No fue posible actualizar la mesa."],
  [() => buildTableServiceRequestPayload(access), "La ronda de mesa no es válida."],
  [() => buildTableServiceRequestPayload({ ...round, requestType: "dance" }), "Selecciona una solicitud válida"],
])("what can't be sent says why: %#", (build, message) => {
  // A string given to `toThrow` need only be part of the message, so the table may shorten the
  // texts.
  expect(build).toThrow(message);
});

test("a telephone keeps its name at each table, where it keeps anything", () => {
  const kept = new Map<string, string>();
  const storage = {
    // Storage answers null for an unknown key, where a Map answers undefined.
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, id: string) => void kept.set(key, id),
  };
  const table = { catalogId: "fogon", tableCode: "Mesa 4", storage };
  expect(readTableParticipantId(table)).toBe("");
  const participantId = createGuestParticipantId();
  expect(saveTableParticipantId({ ...table, participantId })).toBe(true);
  expect([...kept]).toEqual([["quorvi-restaurant-participant:fogon:Mesa4", participantId]]);
  expect(readTableParticipantId(table)).toBe(participantId);
  expect(readTableParticipantId({ ...table, tableCode: "5" })).toBe("");
  // Stands for a storage that throws on reading and writing alike. Both functions must swallow
  // that and answer "" or false.
  const full = () => {
    throw new Error("QuotaExceededError");
  };
  const refusing = { ...table, storage: { getItem: full, setItem: full } };
  expect([readTableParticipantId(refusing), saveTableParticipantId({ ...refusing, participantId })]).toEqual([
    "",
    false,
  ]);
});
