/*
 * Checks what buildPremiumCanvasSectionActions permits at different places of one sample page, and
 * what its handlers receive.
 */
import { expect, test } from "vitest";
import { buildPremiumCanvasSectionActions } from "./sectionActions";

/**
 * Of the three middle sections, hero touches the header, catalog touches the footer, and only
 * "hidden" has movable neighbours on both sides.
 */
const PAGE = ["header", "hero", "hidden", "catalog", "footer"];

/**
 * One recorder serves all three handlers, so calls shows the order and the arguments, but not
 * which handler ran.
 */
const describe = (id: string, locked = false) => {
  const calls: unknown[][] = [];
  const report = (...call: unknown[]) => void calls.push(call);
  const handlers = { onSectionMove: report, onSectionDuplicate: report, onSectionRemove: report };
  const actions = buildPremiumCanvasSectionActions({ id, locked }, PAGE, handlers);
  const { canMoveUp, canMoveDown, canDuplicate, canRemove } = actions;
  return { can: [canMoveUp, canMoveDown, canDuplicate, canRemove], actions, calls };
};

// "hidden" comes twice, so that the lock is the only difference between those rows.
test.each([
  { id: "header", can: [false, false, false, false] },
  { id: "hero", can: [false, true, true, true] },
  { id: "hidden", can: [true, true, true, true] },
  { id: "catalog", can: [true, false, true, false] },
  { id: "hidden", locked: true, can: [false, false, false, false] },
])("what may be done with $id, locked: $locked", ({ id, locked, can }) => {
  expect(describe(id, locked).can).toEqual(can);
});

test("an action names the section, and which way it goes", () => {
  const { actions, calls } = describe("hidden");
  actions.onMoveUp();
  actions.onMoveDown();
  actions.onRemove();
  expect(calls).toEqual([["hidden", -1], ["hidden", 1], ["hidden"]]);
});
