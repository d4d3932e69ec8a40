// @vitest-environment jsdom
import { act, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { QuorviNumberInput } from "../controls/QuorviNumberInput";
import { find, insert, prepareTestPage, type TextField } from "../controls/testing/testPage";
import { runUnlessScanning } from "./keyboardReader";
import { useKeyboardWedgeScanner, useUnclaimedCodes } from "./useKeyboardWedgeScanner";

const show = prepareTestPage();
const sell = vi.fn();
const drop = vi.fn();
const submit = vi.fn();
beforeEach(() => {
  vi.useFakeTimers();
  for (const heard of [sell, drop, submit]) heard.mockClear();
});

/**
 * A page with both kinds of listener: `sell` takes codes while the till is open, and `drop` gets
 * what is left.
 */
function Till({ isOpen = true }: { isOpen?: boolean }) {
  const [cost, setCost] = useState("1533.333");
  useUnclaimedCodes(drop);
  useKeyboardWedgeScanner(sell, isOpen);
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        submit();
      }}
    >
      <QuorviNumberInput
        value={cost}
        allowDecimal={cost.includes(".")}
        onChange={({ target }) => setCost(target.value)}
      />
      <input name="note" defaultValue="Sin azúcar" />
    </form>
  );
}

interface Typing {
  pauseMs?: number;
  /** How long each key stays down. */
  holdMs?: number;
}

/** As the browser does it: a key is heard first, and then stands in the field, or sends its form. */
function type(keys: string[], { pauseMs = 10, holdMs = 2 }: Typing = {}, press: KeyboardEventInit = {}): void {
  for (const key of keys) {
    const field = document.activeElement as TextField;
    // Bound to the field that had the focus at the press, so a late keyup goes there too.
    const tell = (kind: string) =>
      field.dispatchEvent(new KeyboardEvent(kind, { key, bubbles: true, cancelable: true, ...press }));
    let isFree = false;
    act(() => {
      // False once a listener has prevented the default. The key then neither stands in the field
      // nor sends the form.
      isFree = tell("keydown");
    });
    if (isFree && key === "Enter") act(() => field.form?.requestSubmit());
    // With no field focused the keys go to the body, which has no `form`, and nothing is inserted.
    if (isFree && key.length === 1 && "form" in field) insert(field, key);
    // When `holdMs` exceeds `pauseMs`, the next key goes down before this one is up, which is how
    // a roll is played.
    setTimeout(() => tell("keyup"), holdMs);
    vi.advanceTimersByTime(pauseMs);
  }
}

const EAN = "7702001043309";

// An empty text is a pause alone, added to the one after the last key. The disturbed radio thus
// waits 330 and 160 ms, both within 400, while "12" is too short to hesitate and its 210 ms begin
// a new burst. The typist's 75 ms exceed the pace of 70, and the rolled 35 ms exceed 25. In the
// last row the two runs of zeros join into 000000, which is an amount.
test.each<{ who: string; keys: [string, Typing?][]; code?: string }>([
  { who: "a quick reader", keys: [[EAN, { pauseMs: 5 }]], code: EAN },
  { who: "a slow reader", keys: [[EAN, { pauseMs: 50, holdMs: 25 }]], code: EAN },
  { who: "a reader with blanks around its code", keys: [[" 77-AB "]], code: "77-AB" },
  {
    who: "a reader whose radio hesitates twice",
    keys: [["7702", { pauseMs: 30 }], ["", { pauseMs: 300 }], ["00104"], ["", { pauseMs: 150 }], ["3309"]],
    code: EAN,
  },
  { who: "a person who pauses, and then a reader", keys: [["12"], ["", { pauseMs: 200 }], ["34567"]], code: "34567" },
  { who: "a reader of three digits", keys: [["123"]] },
  { who: "the quickest of typists", keys: [["camiseta azul", { pauseMs: 75, holdMs: 60 }]] },
  { who: "fingers that roll over the keys", keys: [["1234", { pauseMs: 35, holdMs: 60 }]] },
  {
    who: "a key of three zeros",
    keys: [
      ["5", { pauseMs: 110 }],
      ["000", { pauseMs: 5 }],
      ["", { pauseMs: 150 }],
      ["000", { pauseMs: 5 }],
    ],
  },
])("$who types $code", ({ keys, code }) => {
  show(<Till />);
  for (const [text, typing] of keys) {
    if (text) type([...text], typing);
    else vi.advanceTimersByTime(typing?.pauseMs ?? 0);
  }
  type(["Enter"]);
  expect(sell.mock.calls).toEqual(code ? [[code]] : []);
});

test.each(["Enter", "Tab"])("a code that ends with %s changes no field and sends no form", (end) => {
  show(<Till />);
  const cost = find<HTMLInputElement>("input");
  act(() => cost.focus());
  // With everything selected, the first key replaces the whole amount, so a put-back has to
  // restore more than the last character.
  cost.select();
  type([...EAN, end]);
  expect(sell).toHaveBeenCalledExactlyOnceWith(EAN);
  // The field shows the 1533.333 of the state with a comma.
  expect(cost.value).toBe("1533,333");
  expect(document.activeElement).toBe(cost);

  const note = find<HTMLInputElement>("[name=note]");
  act(() => note.focus());
  note.setSelectionRange(3, 3);
  type([...EAN, end]);
  expect([note.value, note.selectionStart]).toEqual(["Sin azúcar", 3]);
  expect(submit).not.toHaveBeenCalled();

  // Pauses of 90 ms keep the keys in one burst, but their average is above 70: the text stays, and
  // Enter sends the form.
  type([..." y sin hielo", "Enter"], { pauseMs: 90, holdMs: 60 });
  expect(note.value).toBe("Sin y sin hielo azúcar");
  expect(submit).toHaveBeenCalledOnce();
});

test("a code that nobody takes, and a text that is too long for one, are told apart from both", () => {
  show(<Till />);
  // Its 50 characters are more than the 48 of the longest code, so it passes by `sell` even while
  // the till is open.
  const link = "https://tienda.quorvi.test/pedido/8f2b61c0d94e4a7f";
  type([...link, "Enter"]);
  expect(drop).toHaveBeenLastCalledWith(link);
  show(<Till isOpen={false} />);
  type([...EAN, "Enter"]);
  expect(drop).toHaveBeenLastCalledWith(EAN);
  expect(sell).not.toHaveBeenCalled();
});

test("shortcuts aren't codes, and neither is what an on-screen keyboard composes or a held key repeats", () => {
  show(<Till />);
  const note = find<HTMLInputElement>("[name=note]");
  act(() => note.focus());
  // None of these presses builds up a burst, so each of the three Enters sends the form as usual.
  for (const press of [{ ctrlKey: true }, { isComposing: true }, { repeat: true }]) {
    type([..."12345"], {}, press);
    type(["Enter"]);
  }
  // Shift has a name longer than one character and is skipped. It only stretches the pause between
  // A and B to 20 ms.
  type(["Shift", "A", "Shift", "B", "1", "2", "Enter"]);
  expect(sell).toHaveBeenCalledExactlyOnceWith("AB12");
  // Still the three from the loop: the Enter after AB12 was swallowed.
  expect(submit).toHaveBeenCalledTimes(3);
});

test("a field that sends itself when it is full waits for the end of a code, and not for a person", () => {
  show(<Till />);
  const send = vi.fn();
  type([..."7702"], { pauseMs: 10 });
  // Four quick keys look like a reader, so `send` waits 95 ms. By then the code has gone on and
  // ended, and the wait comes to nothing.
  runUnlessScanning(send);
  type([..."001043309", "Enter"]);
  vi.runAllTimers();
  expect(send).not.toHaveBeenCalled();

  // Pauses of 100 ms are over the limit of 95, so each key begins a new burst. Only "4" is in the
  // last one, and `send` runs at once.
  type([..."1234"], { pauseMs: 100 });
  runUnlessScanning(send);
  expect(send).toHaveBeenCalledOnce();
});
