/*
 * Checks that each way of editing the steps of a custom order leaves a usable list: one with a
 * beginning, an end and order numbers without gaps. The edits are pure functions over the usual
 * three steps, so the table can compute them up front and compare short descriptions.
 */
import { expect, test } from "vitest";
import {
  type CustomOrderStatus,
  defaultCustomOrderStatuses as usual,
} from "../../sales/customOrders/customOrderStatuses";
import {
  changeStatus,
  createStatus,
  isOnlyVisibleStatus,
  moveStatus,
  showTypedStatuses,
} from "./customOrderStatusEdits";

/**
 * Marks a hidden step with (-), a beginning with < and an end with >, so "Creado < >" is both at
 * once.
 */
const describe = (statuses: readonly CustomOrderStatus[]) =>
  statuses
    .map(
      ({ label, initial, final, hidden }) =>
        label + (hidden ? " (-)" : "") + (initial ? " <" : "") + (final ? " >" : ""),
    )
    .join(", ");

test.each([
  { what: "created", edited: createStatus(usual), list: "Creado <, En produccion, Terminado >, Nuevo estado" },
  { what: "moved up", edited: moveStatus(usual, "done", -1), list: "Creado <, Terminado >, En produccion" },
  { what: "moved beyond the end", edited: moveStatus(usual, "done", 1), list: "Creado <, En produccion, Terminado >" },
  {
    what: "the only end, and hidden",
    edited: changeStatus(usual, "done", { hidden: true }),
    list: "Creado <, En produccion >, Terminado (-)",
  },
  {
    what: "the only beginning, and no longer so",
    edited: changeStatus(usual, "created", { initial: false, final: false }),
    list: "Creado <, En produccion, Terminado >",
  },
  {
    what: "the only beginning, and made an end",
    edited: changeStatus(usual, "created", { initial: false, final: true }),
    list: "Creado < >, En produccion, Terminado >",
  },
])("a step that is $what leaves a list with a beginning and an end", ({ edited, list }) => {
  expect(describe(edited)).toBe(list);
  // The order numbers have to equal the places, 0, 1, 2 and so on, after an edit too.
  expect(edited.map(({ order }) => order)).toEqual(edited.map((_, place) => place));
});

test("a name is shown as it is typed, and the next change puts it right", () => {
  // The step "done" isn't in the lookup and becomes "Listo". The empty name stays empty, because
  // ?? only replaces null and undefined.
  const typed = usual.map((status) => ({
    ...status,
    label: { created: "Por ", production: "" }[status.id] ?? "Listo",
  }));
  expect(showTypedStatuses(typed).map(({ label }) => label)).toEqual(["Por ", "", "Listo"]);
  // The names are corrected before the move: the empty one stands second then and becomes "Estado
  // 2", which it keeps when it moves to the front.
  expect(describe(moveStatus(typed, "created", 1))).toBe("Estado 2, Por <, Listo >");
});

test("the last step that is offered can't be hidden", () => {
  // The first step is the only one still shown and gives true; the second is hidden itself and
  // gives false.
  const [first, second] = changeStatus(changeStatus(usual, "production", { hidden: true }), "done", { hidden: true });
  const statuses = [first, second].filter((status) => status !== undefined);
  expect(statuses.map((status) => isOnlyVisibleStatus(statuses, status))).toEqual([true, false]);
});
