/*
 * Checks both ways of adding a scanned code to the intake form.
 */
import { expect, test } from "vitest";
import { addIntakeCode, type IntakeCodes } from "./intakeCodes";

const none: IntakeCodes = { code: "", codes: [] };

test("codes that are read one after the other each count a unit, and a single one takes the whole delivery", () => {
  // Starting with a typed code shows that continuous reading clears it. The second "A" raises its
  // count instead of adding an entry.
  const read = ["A", "B", "A"].reduce((form, code) => addIntakeCode(form, code, true), { ...none, code: "typed" });
  expect(read).toEqual({
    code: "",
    codes: [
      { code: "A", quantity: 2 },
      { code: "B", quantity: 1 },
    ],
  });
  expect(addIntakeCode(read, "C", false)).toEqual({ code: "C", codes: [] });
});
