/*
 * Drives QuorviNumberInput in a test page and checks the text shown, the caret's place and the
 * value handed to onChange. Many cases mount `Amount`, which holds the value in state as a form
 * would and copies it into the shared `value` at each render. `showField` focuses the field and
 * sets the caret, `insert` makes an edit, and `readField` writes text and caret back as one
 * string. The cases go from plain numbers through counts and weights to money, where a saved
 * currency decides about cents and must be set before the field is shown.
 */
import { act, useState } from "react";
import { afterEach, expect, test } from "vitest";
import { saveCurrencySettings } from "../../core/rules/money";
import { DOLLARS, EUROS } from "../../core/rules/testing/currencies";
import { FieldFrame } from "./FieldFrame";
import { readFault } from "./fieldFaults";
import { formatQuorviNumberInputValue, type NumberOptions } from "./numberInputFormatting";
import { QuorviNumberInput } from "./QuorviNumberInput";
import { click, find, findButton, insert, prepareTestPage } from "./testing/testPage";

const show = prepareTestPage();
// What a test leaves in localStorage must not reach the next: the tables that save no currency
// expect money without cents.
afterEach(() => localStorage.clear());
/**
 * The component's defaults hold here: no decimals, no minus sign, no money.
 */
const WHOLE = {};
const DECIMAL = { allowDecimal: true };

/**
 * What `Amount` last rendered: `initial` at first, then the text from onChange, whose decimal mark
 * is a point whatever the field shows.
 */
let value: string | number;

interface AmountProps extends NumberOptions {
  initial: string | number;
  autoFocus?: boolean;
  isProposed?: boolean;
}

function Amount({ initial, ...options }: AmountProps) {
  const [amount, setAmount] = useState(initial);
  value = amount;
  return <QuorviNumberInput value={amount} onChange={({ target }) => setAmount(target.value)} {...options} />;
}

/** "12|5" is a field that holds 12,5 or 125 and has the caret after the 2. */
function showField(text: string, options: NumberOptions): HTMLInputElement {
  // The text needs a bar, whose index becomes the caret. That index fits only if the focused field
  // shows the same characters, so a weight is written 1234|,50: it has no group marks while it is
  // edited.
  show(<Amount initial={text.replace("|", "")} {...options} />);
  const field = find<HTMLInputElement>("input");
  // The focus comes before the caret, because it can swap the grouped text for the editable one
  // and so move the caret.
  act(() => field.focus());
  field.setSelectionRange(text.indexOf("|"), text.indexOf("|"));
  return field;
}

/**
 * Only the start of a selection is read, so a selected text looks like a caret before it.
 */
function readField({ value: text, selectionStart }: HTMLInputElement): string {
  return `${text.slice(0, selectionStart ?? 0)}|${text.slice(selectionStart ?? 0)}`;
}

test("an amount is grouped while it is typed, and its value has the digits alone", () => {
  const field = showField("|", WHOLE);
  // The caret can't just move on by one: the fourth digit turns 123| into 1.234|, from place 3 to
  // place 5.
  for (const digit of "1234567") insert(field, digit);
  expect(readField(field)).toBe("1.234.567|");
  expect(value).toBe("1234567");
});

test.each([WHOLE, { ...DECIMAL, isMoney: true }])("an amount that a window opens on is typed over", (options) => {
  show(<Amount initial="39000" autoFocus {...options} />);
  const field = find<HTMLInputElement>("input");
  expect(document.activeElement).toBe(field);
  // The 1 replaces the selected 39000 and the 5 joins it. If the field selected its text again
  // after the first digit, only 5 would be left.
  for (const digit of "15") insert(field, digit);
  expect(value).toBe("15");
});

// Digits are regrouped around the caret: a 6 after 12.3 makes 123.645 with the caret behind four
// digits. Deleting a group point removes no digit, so the point comes back and only the caret
// moves. A key that can't stay leaves both text and caret as they were.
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
  // Backspace is played by selecting the character before the caret and putting nothing in its
  // place.
  if (key === "Backspace") field.setSelectionRange(caret - 1, caret);
  insert(field, key === "Backspace" ? "" : key);
  expect(readField(field)).toBe(after);
});

test("the comma that was just typed is in the value too, and shows until the field is left and after", () => {
  const field = showField("1234|", DECIMAL);
  insert(field, ",");
  // The open point has to survive in the string, since Number("1234.") is plain 1234 and the comma
  // would vanish at the next render.
  expect(value).toBe("1234.");
  act(() => field.blur());
  expect(field.value).toBe("1.234,");
});

// Where both marks occur, the last one is the decimal mark, so 1.500,50 and 1,500.50 agree. A lone
// point before three digits groups whole numbers and money, but a weight keeps "1.500", which is
// 1.5. Without decimals the result is rounded, 1,5 to 2, and text without digits gives an empty
// value.
test.each([
  { written: "1.500,50", whole: "1501", price: "1500.5", weight: "1500.5" },
  { written: "1,500.50", whole: "1501", price: "1500.5", weight: "1500.5" },
  { written: "$ 1.500", whole: "1500", price: "1500", weight: "1.500" },
  { written: "1.500", whole: "1500", price: "1500", weight: "1.500" },
  { written: "1500.5", whole: "1501", price: "1500.5", weight: "1500.5" },
  { written: "1,5", whole: "2", price: "1.5", weight: "1.5" },
  { written: " $\u00a01\u00a0500,50 ", whole: "1501", price: "1500.5", weight: "1500.50" },
  { written: "1.234.567", whole: "1234567", price: "1234567", weight: "1234567" },
  { written: "sin precio", whole: "", price: "", weight: "" },
])("«$written» that comes as a whole is one number, wherever it comes from", ({ written, ...results }) => {
  const fields = { whole: WHOLE, price: { ...DECIMAL, isMoney: true }, weight: DECIMAL };
  for (const [name, options] of Object.entries(fields)) {
    // A whole number may also arrive as "insertText", the type of a single key, and must be read
    // the same way.
    for (const inputType of ["insertFromPaste", "insertFromDrop", "insertText"]) {
      const field = showField("99|", options);
      field.select();
      insert(field, written, inputType);
      expect(value).toBe(results[name as keyof typeof results]);
      expect(readField(field)).toMatch(/\|$/);
    }
  }
});

// The pasted 1.500,50 is rounded to 1501 by itself and the 0 before it then falls away. In the
// second row 2,5 is put behind the 1 and makes 12.5.
test.each([
  { before: "0|", pasted: "1.500,50", options: WHOLE, result: "1501" },
  { before: "1|", pasted: "2,5", options: DECIMAL, result: "12.5" },
])("$pasted is read before it joins the digits of $before", ({ before, pasted, options, result }) => {
  insert(showField(before, options), pasted, "insertFromPaste");
  expect(value).toBe(result);
});

test("whoever comes to a field by its key writes over the amount there, though it is grouped no more", () => {
  show(<QuorviNumberInput value="16900" allowDecimal isMoney />);
  const field = find<HTMLInputElement>("input");
  // Selecting before the focus imitates the Tab key. The focus then redraws 16.900 as 16900, which
  // would lose the selection if the field didn't make it anew.
  field.select();
  act(() => field.focus());
  expect(field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0)).toBe("16900");
});

test("a proposed amount is typed over by whoever taps it, and corrected by whoever taps again", () => {
  show(<Amount initial="2150" isProposed {...WHOLE} />);
  const field = find<HTMLInputElement>("input");
  // The steps follow a browser's order: focus, caret, click. On the first tap the click selects
  // all, so 1900 replaces 2150. On the second the field has the focus already, no focus event
  // comes, and the caret stays behind 1.900, where the 0 makes 19000.
  const tap = (place: number) => {
    act(() => field.focus());
    field.setSelectionRange(place, place);
    act(() => field.click());
  };
  tap(4);
  for (const digit of "1900") insert(field, digit);
  expect(value).toBe("1900");
  tap(5);
  insert(field, "0");
  expect(value).toBe("19000");
});

test.each([{ initial: "7400", ...DECIMAL, isMoney: true }, { initial: "1" }])(
  "a proposed $initial is typed over however the focus comes, and whoever looked into another window goes on typing",
  (proposal) => {
    show(<Amount isProposed {...proposal} />);
    const field = find<HTMLInputElement>("input");
    act(() => field.focus());
    for (const digit of "810") insert(field, digit);
    expect(value).toBe("810");
    // React hears onBlur and onFocus through these two events. The field stays the active element
    // meanwhile, which is how it knows that only the window was left. Otherwise it would select
    // 810 again and the 0 would replace it.
    act(() => {
      for (const type of ["focusout", "focusin"]) field.dispatchEvent(new FocusEvent(type, { bubbles: true }));
    });
    insert(field, "0");
    expect(value).toBe("8100");
  },
);

// Given text is normalized before it is compared with zero; Number("1.500.000") would be NaN and
// count as a fault. An empty text fails like zero, as Number("") is 0.
test.each([
  { given: "1.500.000", options: WHOLE, isFault: false },
  { given: "0.5", options: DECIMAL, isFault: false },
  { given: "0", options: WHOLE, isFault: true },
  { given: "", options: WHOLE, isFault: true },
])("where an amount must be more than nothing, '$given' is a fault: $isFault", ({ given, options, isFault }) => {
  show(<QuorviNumberInput value={given} mustBePositive {...options} />);
  expect(readFault(find("input")) !== "").toBe(isFault);
});

test("an on-screen keyboard that gives the whole number again with each key is typing", () => {
  const field = showField("15.000|", WHOLE);
  field.select();
  // The keyboard replaces all of 15.000 by 15.00, one digit fewer. Read like a paste, that could
  // pass for 15 with two decimals.
  insert(field, "15.00", "insertCompositionText");
  expect(value).toBe("1500");
});

// In a number the point is the decimal one, so 1250.125 is rounded to 1.250, while the text
// "25.000" is grouped already. A negative number becomes 0 where no minus is allowed, and NaN
// shows nothing.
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

// A point before three digits groups pieces, so 4.990 is 4990. After a lone 0 there can be no
// group, so 0.333 stays a fraction, and a comma still marks decimals.
test.each([
  { typed: "4.990", kept: "4990" },
  { typed: "1.250.000", kept: "1250000" },
  { typed: "0.333", kept: "0.333" },
  { typed: "2,345", kept: "2.345" },
  { typed: "12,5", kept: "12.5" },
])("of pieces, $typed are $kept, whether somebody types or pastes that", ({ typed, kept }) => {
  const field = showField("|", { ...DECIMAL, isCount: true });
  for (const key of typed) insert(field, key);
  expect(value).toBe(kept);
  field.select();
  insert(field, typed, "insertFromPaste");
  expect(value).toBe(kept);
});

// One mark before three digits can mean two numbers. A count takes 2.500 as 2500 first, a weight
// as 2.5, and money takes 12,500 as 12.5; the button offers the other reading.
test.each([
  { typed: "2.500", options: { isCount: true }, reading: "Son 2.500 ¿o 2,5?", kept: "2500", other: "2.5" },
  { typed: "2.500", options: { isCount: false }, reading: "Son 2,5 ¿o 2.500?", kept: "2.500", other: "2500" },
  { typed: "12,500", options: { isMoney: true }, reading: "Son 12,5 ¿o 12.500?", kept: "12.500", other: "12500" },
])("the field says how it reads $typed, and a tap takes the other", ({ typed, options, reading, kept, other }) => {
  show(
    <FieldFrame>
      <Amount initial="" {...DECIMAL} {...options} />
    </FieldFrame>,
  );
  const field = find<HTMLInputElement>("input");
  act(() => field.focus());
  for (const key of typed) insert(field, key);
  expect(value).toBe(kept);
  // Leaving the field keeps the question open, because onBlur puts both readings back. The tap
  // must then return the focus itself.
  act(() => field.blur());
  click(findButton(reading));
  expect(value).toBe(other);
  expect(document.activeElement).toBe(field);
  click(find("button"));
  // Compared as numbers, because the way back goes through String(Number(read)): "2.500" returns
  // as "2.5".
  expect(Number(value)).toBe(Number(kept));
  insert(field, "1");
  expect(document.querySelector("button")).toBeNull();
});

// The last row shows that an absent `isCount` differs from false: with false a point before three
// digits raises the question, without it nobody is asked. The other rows are settled by a decimal
// comma, a leading 0, a repeated mark, two different marks, or money's habit of grouping with
// points.
test.each([
  { typed: "2,500", options: { isCount: false } },
  { typed: "0.250", options: { isCount: true } },
  { typed: "1.250.000", options: { isCount: false }, kept: "1250000" },
  { typed: "1.250,525", options: { isCount: false }, kept: "1250.525" },
  { typed: "12.500", options: { isMoney: true } },
  { typed: "12.500", options: {} },
])("nobody is asked how $typed is meant where it is clear", ({ typed, options, kept }) => {
  show(
    <FieldFrame>
      <Amount initial="" {...DECIMAL} {...options} />
    </FieldFrame>,
  );
  const field = find<HTMLInputElement>("input");
  act(() => field.focus());
  for (const key of typed) insert(field, key);
  expect(document.querySelector("button")).toBeNull();
  if (kept) expect(value).toBe(kept);
});

/**
 * Without `allowDecimal`, so the currency alone decides whether there are cents.
 */
const MONEY = { isMoney: true };

// `allowDecimal` beside `isMoney` lets a unit price keep its fraction, all four decimals of
// 433,3333, while 12.500 is still grouped as 12500.
test.each([
  { typed: "433,3333", kept: "433.3333" },
  { typed: "3833,333", kept: "3833.333" },
  { typed: "12.500", kept: "12500" },
  { typed: "1.234.567", kept: "1234567" },
  { typed: "1,234,567", kept: "1234567" },
  { typed: "1,250.5", kept: "1250.5" },
  { typed: "12.5", kept: "12.5" },
])("where money is whole, a unit can cost $typed", ({ typed, kept }) => {
  const field = showField("|", { ...DECIMAL, ...MONEY });
  for (const key of typed) insert(field, key);
  expect(value).toBe(kept);
  field.select();
  insert(field, typed, "insertFromPaste");
  expect(value).toBe(kept);
});

// Typed cents stay in sight but out of the value, and are cut, not rounded: 2500,5 keeps 2500. A
// comma is read anew with each key: 15,00 is 15, but one more 0 makes it a group mark and the
// value 15000. After 2000 it can't be one, so 2000,000 stays 2000.
test.each([
  { keys: "45.000,00", shown: "45.000,00", kept: "45000" },
  { keys: "2000,000", shown: "2.000,000", kept: "2000" },
  { keys: "2500,5", shown: "2.500,5", kept: "2500" },
  { keys: "15,00", shown: "15,00", kept: "15" },
  { keys: "15,000", shown: "15.000", kept: "15000" },
  { keys: "1,500,000", shown: "1.500.000", kept: "1500000" },
  { keys: "1,5000", shown: "15.000", kept: "15000" },
  { keys: "1,5000,000", shown: "15.000,000", kept: "15000" },
  { keys: "45,000.00", shown: "45.000,00", kept: "45000" },
  { keys: "45,000.000", shown: "45.000,000", kept: "45000" },
  { keys: "2000,5,", shown: "2.000,5", kept: "2000" },
  { keys: ",500", shown: "500", kept: "500" },
])("where money is whole, the keys «$keys» show $shown and make $kept", ({ keys, shown, kept }) => {
  const field = showField("|", MONEY);
  for (const key of keys) insert(field, key);
  expect(value).toBe(kept);
  expect(readField(field)).toBe(`${shown}|`);
  // The cents live only in the focused text, so leaving the field turns 45.000,00 into 45.000.
  act(() => field.blur());
  expect(field.value).toBe(formatQuorviNumberInputValue(kept, MONEY));
});

// `isPesos` outweighs the saved currency: the two zeros stay out of the value.
test("pesos are whole also where a store sells in euros", () => {
  saveCurrencySettings(EUROS);
  const field = showField("|", { isPesos: true });
  for (const key of "45.000,00") insert(field, key);
  expect(value).toBe("45000");
});

// Deleting the comma lets the cents join the amount, so 2.000,0 becomes 20.000. Once no digit is
// left before the comma, the cents go too.
test.each([
  { before: "2.000,0|", key: "Backspace", after: "2.000,|", kept: "2000" },
  { before: "2.000,|0", key: "Backspace", after: "20.00|0", kept: "20000" },
  { before: "2.000|,0", key: "5", after: "20.005|,0", kept: "20005" },
  { before: "2.0|00,0", key: ",", after: "2.0|00,0", kept: "2000" },
  { before: "2.000,|0", key: "5", after: "2.000,5|0", kept: "2000" },
  { before: "2|,0", key: "Backspace", after: "|", kept: "" },
  { before: "12.3|45", key: ",", after: "12.3|45", kept: "12345" },
])("where money is whole, $before and the key $key make $after", ({ before, key, after, kept }) => {
  const field = showField("|", MONEY);
  // Typed key by key, since the cents are state of the field and an initial value couldn't bring
  // them.
  for (const typed of before.replace("|", "")) insert(field, typed);
  const caret = before.indexOf("|");
  field.setSelectionRange(key === "Backspace" ? caret - 1 : caret, caret);
  insert(field, key === "Backspace" ? "" : key);
  expect([readField(field), value]).toEqual([after, kept]);
});

// Only two decimals fit, so the 9 of 12,509 is dropped. With euros 12.505 turns into a group at
// its third digit, but 0.505 can't and stays 0.50. Leaving the field fills the cents up to two
// digits.
test.each([
  { keys: "12,5", value: "12.5", typed: "12,5", left: "12,50" },
  { keys: "12,509", value: "12.50", typed: "12,50", left: "12,50" },
  { keys: "1250", value: "1250", typed: "1.250", left: "1.250,00" },
  { keys: "1.250", value: "1250", typed: "1.250", left: "1.250,00" },
  { keys: "12.50", value: "12.50", typed: "12,50", left: "12,50" },
  { keys: "12.505", value: "12505", typed: "12.505", left: "12.505,00" },
  { keys: "12,505", value: "12.50", typed: "12,50", left: "12,50" },
  { keys: "0.505", value: "0.50", typed: "0,50", left: "0,50" },
  { keys: ",5", value: "0.5", typed: "0,5", left: "0,50" },
  { keys: "1234567,8", value: "1234567.8", typed: "1.234.567,8", left: "1.234.567,80" },
  { keys: "1,250.50", isPoint: true, value: "1250.50", typed: "1,250.50", left: "1,250.50" },
  { keys: "1,250", isPoint: true, value: "1250", typed: "1,250", left: "1,250.00" },
])("where money has cents, the keys «$keys» make $value", ({ keys, isPoint, value: kept, typed, left }) => {
  saveCurrencySettings(isPoint ? DOLLARS : EUROS);
  const field = showField("|", MONEY);
  for (const key of keys) insert(field, key);
  expect(value).toBe(kept);
  expect(readField(field)).toBe(`${typed}|`);
  act(() => field.blur());
  expect(field.value).toBe(left);
});

// A pasted amount is rounded where typing would cut: 12,505 gives 12.51 with euros. With dollars
// the same comma groups, which makes 12505.
test.each([
  { written: "1.250", comma: "1250", point: "1.25" },
  { written: "12.50", comma: "12.5", point: "12.5" },
  { written: "$ 1.250,50", comma: "1250.5", point: "1250.5" },
  { written: "1,250,000.5", comma: "1250000.5", point: "1250000.5" },
  { written: "12,505", comma: "12.51", point: "12505" },
  { written: "0.125", comma: "0.13", point: "0.13" },
  { written: "sin precio", comma: "", point: "" },
])(
  "«$written» that comes as a whole is $comma where the comma marks cents, else $point",
  ({ written, comma, point }) => {
    for (const [currency, result] of [
      [EUROS, comma],
      [DOLLARS, point],
    ] as const) {
      saveCurrencySettings(currency);
      const field = showField("99|", MONEY);
      field.select();
      insert(field, written, "insertFromPaste");
      expect(value).toBe(result);
    }
  },
);

// A comma typed inside 1.250 splits it into 12,50. A digit typed among full cents pushes the last
// one out: 12,50 becomes 12,15.
test.each([
  { amount: "1250.5", before: "1.250,5|", key: "Backspace", after: "1.250,|" },
  { amount: "1250", before: "1.2|50", key: ",", after: "12,|50" },
  { amount: "12.50", before: "12,|50", key: "1", after: "12,1|5" },
  { amount: "1234", before: "1.23|4", key: "5", after: "12.35|4" },
])("where money has cents, $before and the key $key make $after", ({ amount, before, key, after }) => {
  saveCurrencySettings(EUROS);
  const field = showField(`${amount}|`, MONEY);
  const caret = before.indexOf("|");
  // The caret is set a second time because `amount` is the stored form, 1250.5, while `before`
  // counts places in the shown 1.250,5.
  field.setSelectionRange(key === "Backspace" ? caret - 1 : caret, caret);
  insert(field, key === "Backspace" ? "" : key);
  expect(readField(field)).toBe(after);
});

test("an amount with more decimals than can be paid is shown rounded, and kept until somebody changes it", () => {
  saveCurrencySettings(EUROS);
  const field = showField("1533.333|", { ...MONEY, allowDecimal: true });
  // Leaving the field calls no onChange, so the rounding touches the display alone.
  act(() => field.blur());
  expect([field.value, value]).toEqual(["1.533,33", "1533.333"]);
});

// `moneyDecimals` raises the limit to four places, yet at least two are shown: 0,0125 stays whole
// and 2,5 becomes 2,50.
test.each([
  { cost: "0,0125", kept: "0.0125", left: "0,0125" },
  { cost: "2,5", kept: "2.5", left: "2,50" },
])("where money has cents, a gram can cost $cost", ({ cost, kept, left }) => {
  saveCurrencySettings(EUROS);
  const field = showField("|", { ...MONEY, moneyDecimals: 4 });
  for (const key of cost) insert(field, key);
  expect(value).toBe(kept);
  field.select();
  insert(field, cost, "insertFromPaste");
  act(() => field.blur());
  expect([value, field.value]).toEqual([kept, left]);
});
