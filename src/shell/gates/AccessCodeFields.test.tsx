import { act, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { QuorviLanguageProvider } from "../../core/preferences/QuorviLanguageProvider";
import { find, insert, prepareTestPage, type TextField } from "../../ui/controls/testing/testPage";
import { AccessCodeFields } from "./AccessCodeFields";

const show = prepareTestPage();

function CodeForm() {
  const [code, setCode] = useState("");
  return (
    <QuorviLanguageProvider>
      <AccessCodeFields code={code} onChange={setCode} />
    </QuorviLanguageProvider>
  );
}

beforeEach(() => {
  vi.useFakeTimers();
  show(<CodeForm />);
});

const [FIRST, SECOND] = ["Primer", "Segundo"].map((block) => `[aria-label="${block} bloque del código"]`) as [
  string,
  string,
];
const readFields = () => [FIRST, SECOND].map((field) => find<HTMLInputElement>(field).value);
const focusedField = () => document.activeElement as TextField;
const wait = (milliseconds = 0) => act(() => vi.advanceTimersByTime(milliseconds));

/** `pauseMs` is undefined when the next key comes before the focus could move. */
function type(text: string, pauseMs?: number): void {
  for (const character of text) {
    insert(focusedField(), character);
    if (pauseMs !== undefined) wait(pauseMs);
  }
}

function paste(text: string): void {
  const event = Object.assign(new Event("paste", { bubbles: true, cancelable: true }), {
    clipboardData: { getData: (format: string) => (format === "text" ? text : "") },
  });
  act(() => void focusedField().dispatchEvent(event));
}

function pressBackspace(): void {
  const field = focusedField();
  act(() => void field.dispatchEvent(new KeyboardEvent("keydown", { key: "Backspace", bubbles: true })));
  const end = field.value.length;
  field.setSelectionRange(Math.max(0, end - 1), end);
  if (end) insert(field, "", "deleteContentBackward");
  wait();
}

test.each([
  { how: "one key after the other", pauseMs: 80 },
  { how: "faster than the fields can follow", pauseMs: undefined },
])("a code typed $how fills both fields, and a key too many changes nothing", ({ pauseMs }) => {
  type("k7m9q2", pauseMs);
  expect(readFields()).toEqual(["K7M9", "Q2"]);
  wait();
  expect(focusedField()).toBe(find(SECOND));
  type("x", 0);
  expect(readFields()).toEqual(["K7M9", "Q2"]);
});

test("a pasted code fills both fields, and the keyboard's echo of it doesn't cut it", () => {
  paste(" k7m9-q2 ");
  wait();
  expect(readFields()).toEqual(["K7M9", "Q2"]);
  pressBackspace();
  expect(readFields()).toEqual(["K7M9", "Q2"]);
  wait(701);
  pressBackspace();
  expect(readFields()).toEqual(["K7M9", "Q"]);
});

test("deleting backwards goes on from the second field into the first", () => {
  type("K7M9Q2", 0);
  const seen = Array.from({ length: 4 }, () => {
    pressBackspace();
    return readFields().join("-");
  });
  expect(seen).toEqual(["K7M9-Q", "K7M9-", "K7M9-", "K7M-"]);
});
