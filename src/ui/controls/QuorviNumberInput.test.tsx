import { act, useState } from "react";
import { expect, test } from "vitest";
import { formatQuorviNumberInputValue, type NumberOptions } from "./numberInputFormatting";
import { QuorviNumberInput } from "./QuorviNumberInput";
import { find, insert, prepareTestPage } from "./testing/testPage";

const show = prepareTestPage();
const WHOLE = {};
const DECIMAL = { allowDecimal: true };

let value: string | number;

function Amount({ initial, ...options }: NumberOptions & { initial: string | number }) {
  const [amount, setAmount] = useState(initial);
  value = amount;
  return <QuorviNumberInput value={amount} onChange={({ target }) => setAmount(target.value)} {...options} />;
}

/** "12|5" is a field that holds 12,5 or 125 and has the caret after the 2. */
function showField(text: string, options: NumberOptions): HTMLInputElement {
  show(<Amount initial={text.replace("|", "")} {...options} />);
  const field = find<HTMLInputElement>("input");
  act(() => field.focus());
  field.setSelectionRange(text.indexOf("|"), text.indexOf("|"));
  return field;
}

function readField({ value: text, selectionStart }: HTMLInputElement): string {
  return `${text.slice(0, selectionStart ?? 0)}|${text.slice(selectionStart ?? 0)}`;
}

test("an amount is grouped while it is typed, and its value has the digits alone", () => {
  const field = showField("|", WHOLE);
  for (const digit of "1234567") insert(field, digit);
  expect(readField(field)).toBe("1.234.567|");
  expect(value).toBe("1234567");
});

test.each([
  { before: "12.3|45", key: "6", after: "123.6|45", options: WHOLE },
  { before: "12.|345", key: "Backspace", after: "12|.345", options: WHOLE },
  { before: "1|2", key: ",", after: "1|2", options: WHOLE },
  { before: "1|2", key: "a", after: "1|2", options: WHOLE },
  { before: "|12", key: "-", after: "|12", options: WHOLE },
  { before: "|", key: "-", after: "-|", options: { allowNegative: true } },
  { before: "|", key: ",", after: "0,|", options: DECIMAL },
  { before: "12|", key: ".", after: "12,|", options: DECIMAL },
  { before: "12,5|", key: ",", after: "12,5|", options: DECIMAL },
  { before: "1234|,50", key: "6", after: "12346|,50", options: DECIMAL },
])("$before and the key $key make $after", ({ before, key, after, options }) => {
  const field = showField(before, options);
  const caret = field.selectionStart ?? 0;
  if (key === "Backspace") field.setSelectionRange(caret - 1, caret);
  insert(field, key === "Backspace" ? "" : key);
  expect(readField(field)).toBe(after);
});

test("the comma that was just typed is in the value too, and shows until the field is left and after", () => {
  const field = showField("1234|", DECIMAL);
  insert(field, ",");
  expect(value).toBe("1234.");
  act(() => field.blur());
  expect(field.value).toBe("1.234,");
});

test.each([
  { pasted: "$ 1.234,56", options: DECIMAL, result: "1234.56" },
  { pasted: "1,234.56", options: DECIMAL, result: "1234.56" },
  { pasted: "1.234.567", options: DECIMAL, result: "1234567" },
  { pasted: "0.375", options: DECIMAL, result: "0.375" },
  { pasted: "1.234,56", options: WHOLE, result: "1235" },
  { pasted: "1,234.125", options: WHOLE, result: "1234" },
  { pasted: "25.000", options: WHOLE, result: "25000" },
])("$pasted over everything that stood there becomes $result", ({ pasted, options, result }) => {
  const field = showField("99|", options);
  field.select();
  insert(field, pasted, "insertFromPaste");
  expect(value).toBe(result);
  expect(readField(field)).toMatch(/\|$/);
});

test("what is pasted into a number counts as typed", () => {
  const field = showField("1|", DECIMAL);
  insert(field, "2.5,0", "insertFromPaste");
  expect(value).toBe("12.50");
});

test.each([
  { given: 12345.5, options: WHOLE, shown: "12.346" },
  { given: 1250.125, options: WHOLE, shown: "1.250" },
  { given: "25.000", options: WHOLE, shown: "25.000" },
  { given: -5, options: WHOLE, shown: "0" },
  { given: -1500, options: { allowNegative: true }, shown: "-1.500" },
  { given: Number.NaN, options: WHOLE, shown: "" },
  { given: Number.NaN, options: DECIMAL, shown: "" },
  { given: "1.234,56", options: DECIMAL, shown: "1.234,56" },
  { given: 1234567.5, options: DECIMAL, shown: "1.234.567,5" },
  // What 0.3 - 0.1 - 0.2 leaves of a weight.
  { given: -2.7755575615628914e-17, options: DECIMAL, shown: "0,00000000000000002776" },
])("$given is shown as $shown", ({ given, options, shown }) => {
  expect(formatQuorviNumberInputValue(given, options)).toBe(shown);
});
