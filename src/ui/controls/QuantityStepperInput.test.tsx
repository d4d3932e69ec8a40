/*
 * Types into QuantityStepperInput, leaves it by blur and checks the text shown, the notice beside
 * it and the quantities given to onCommit. The field selects its text on focus, so what is typed
 * replaces the starting value instead of following it.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { QuantityStepperInput } from "./QuantityStepperInput";
import { find, insert, prepareTestPage } from "./testing/testPage";

const show = prepareTestPage();

/** As keys do it: each one changes what is there. */
function type(field: HTMLInputElement, text: string): void {
  act(() => field.focus());
  for (const key of text) insert(field, key);
}

// "0.300" isn't read as thousands, because the first group must start with 1 to 9, so it becomes
// 0.3. "2,," becomes "2.,", which is no number.
test.each(["0,3", "1.5", "0.300", "2,,"])("“%s” is no other quantity, and the person reads why", (typed) => {
  const commit = vi.fn();
  show(<QuantityStepperInput value={1} onCommit={commit} />);
  const field = find<HTMLInputElement>("input");
  type(field, typed);
  expect(field.value).toBe(typed);
  expect(document.body.textContent).toBe("Solo cantidades enteras");
  act(() => field.blur());
  expect(commit).not.toHaveBeenCalled();
  expect(field.value).toBe("1");
});

test.each([
  { typed: "12", committed: [12] },
  { typed: "2", committed: [] },
  { typed: "0", committed: [] },
  { typed: "", committed: [] },
  { typed: "4 u", committed: [4] },
  { typed: "10,0", committed: [10] },
  { typed: "1.500", committed: [1_500] },
  { typed: "2,000", committed: [2_000] },
])("leaving the field with “$typed” commits $committed", ({ typed, committed }) => {
  const commit = vi.fn();
  show(<QuantityStepperInput value={2} onCommit={commit} available={9} />);
  const field = find<HTMLInputElement>("input");
  act(() => field.focus());
  insert(field, typed);
  expect(document.body.textContent).toBe("Disponible: 9");
  act(() => field.blur());
  expect(commit.mock.calls.flat()).toEqual(committed);
  // The `value` prop stays 2 here, so the field returns to 2 once the draft is dropped, even after
  // 12 was committed.
  expect(field.value).toBe("2");
  expect(document.body.textContent).toBe("");
});
