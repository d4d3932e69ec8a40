import { act } from "react";
import { expect, test, vi } from "vitest";
import { QuantityStepperInput } from "./QuantityStepperInput";
import { find, insert, prepareTestPage } from "./testing/testPage";

const show = prepareTestPage();

test.each([
  { typed: "12", committed: [12] },
  { typed: "2", committed: [] },
  { typed: "0", committed: [] },
  { typed: "", committed: [] },
  { typed: "4 u", committed: [4] },
  { typed: "10,0", committed: [10] },
])("leaving the field with “$typed” commits $committed", ({ typed, committed }) => {
  const commit = vi.fn();
  show(<QuantityStepperInput value={2} onCommit={commit} available={9} />);
  const field = find<HTMLInputElement>("input");
  act(() => field.focus());
  insert(field, typed);
  expect(document.body.textContent).toBe("Disponible: 9");
  act(() => field.blur());
  expect(commit.mock.calls.flat()).toEqual(committed);
  expect(field.value).toBe("2");
  expect(document.body.textContent).toBe("");
});
