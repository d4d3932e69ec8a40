/*
 * Tests that a number field leaves the typed text alone until it is left, and then shows the value
 * that was kept. Two small pages hold that value in state and print it in an output, so that the
 * text in the field can be compared with the number behind it after each key.
 */
import { act, useState } from "react";
import { expect, test } from "vitest";
import { BoundedNumberField } from "./BoundedNumberField";
import { TypedNumberField } from "./TypedNumberField";
import { find, insert, prepareTestPage } from "./testing/testPage";

const show = prepareTestPage();

/** Between 1 and 100, and 5 for nothing. */
const read = (typed: string) => Math.min(100, Math.max(1, Number(typed) || 5));

function Limit() {
  const [limit, setLimit] = useState(20);
  return (
    <>
      <TypedNumberField label="Límite" allowDecimal value={limit} read={read} onChange={setLimit} />
      <output>{limit}</output>
    </>
  );
}

test.each([
  { keys: "2,5", shown: ["2", "2,", "2,5"], kept: ["2", "2", "2.5"], left: "2,5" },
  { keys: "0,5", shown: ["0", "0,", "0,5"], kept: ["5", "5", "1"], left: "1" },
  { keys: "250", shown: ["2", "25", "250"], kept: ["2", "25", "100"], left: "100" },
])("$keys shows as it is typed, and as it counts once the field is left", ({ keys, shown, kept, left }) => {
  show(<Limit />);
  const field = find<HTMLInputElement>("input");
  act(() => field.focus());
  // The first key then replaces the 20 instead of joining it.
  field.select();
  const seen = [...keys].map((key) => {
    insert(field, key);
    return { shown: field.value, kept: find("output").textContent };
  });
  expect(seen).toEqual(shown.map((text, place) => ({ shown: text, kept: kept[place] })));
  act(() => field.blur());
  expect(field.value).toBe(left);
});

function Tip() {
  const [percent, setPercent] = useState(10);
  return (
    <>
      <BoundedNumberField label="Propina" min={5} max={10} decimals={1} value={percent} onChange={setPercent} />
      <output>{percent}</output>
    </>
  );
}

// 75 lies above 10 and 3 below 5, so the nearer limit is kept.
test.each([
  { keys: "7,5", kept: "7.5", left: "7,5", isTold: false },
  { keys: "75", kept: "10", left: "10", isTold: true },
  { keys: "3", kept: "5", left: "5", isTold: true },
])("a tip of $keys is kept as $kept, and the limits are told where it matters", ({ keys, kept, left, isTold }) => {
  show(<Tip />);
  const field = find<HTMLInputElement>("input");
  act(() => field.focus());
  field.select();
  for (const key of keys) insert(field, key);
  expect(field.value).toBe(keys);
  expect(find("output").textContent).toBe(kept);
  act(() => field.blur());
  expect(field.value).toBe(left);
  // The first div is the one the page is drawn into, so its text includes a message beside the
  // field.
  expect(find("div").textContent?.includes("De 5 a 10")).toBe(isTold);
});
