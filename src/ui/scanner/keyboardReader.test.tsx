import { beforeEach, expect, test, vi } from "vitest";
import { prepareTestPage } from "../controls/testing/testPage";
import { useKeyboardWedgeScanner } from "./useKeyboardWedgeScanner";

const show = prepareTestPage();
beforeEach(() => {
  vi.useFakeTimers();
});

function Till({ onCode, isEnabled }: { onCode: (code: string) => void; isEnabled?: boolean }) {
  useKeyboardWedgeScanner(onCode, isEnabled);
  return <input />;
}

/** Types one key after another, and tells whether the last one kept its own meaning. */
function type(keys: string[], pauseMs: number, modifiers: KeyboardEventInit = {}): boolean {
  return keys
    .map((key) => {
      vi.advanceTimersByTime(pauseMs);
      const press = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...modifiers });
      return document.querySelector("input")?.dispatchEvent(press) ?? true;
    })
    .every(Boolean);
}

test.each([
  { what: "fast digits", bursts: [["1234", 20]], code: "1234" },
  { what: "three digits", bursts: [["123", 20]], code: undefined },
  { what: "a person's typing", bursts: [["123456", 120]], code: undefined },
  {
    what: "a pause within",
    bursts: [
      ["12", 20],
      ["3", 200],
      ["4567", 20],
    ],
    code: "34567",
  },
  { what: "more than a code can hold", bursts: [["1".repeat(49), 20]], code: undefined },
  { what: "a burst of more than 1.6 s", bursts: [["1".repeat(20), 90]], code: undefined },
  { what: "blanks around a code", bursts: [[" 77-AB ", 20]], code: "77-AB" },
] as const)("Enter after $what gives $code", ({ bursts, code }) => {
  const receive = vi.fn();
  show(<Till onCode={receive} />);
  for (const [text, pauseMs] of bursts) type([...text], pauseMs);
  const isEnterFree = type(["Enter"], 20);
  expect(receive.mock.calls).toEqual(code ? [[code]] : []);
  expect(isEnterFree).toBe(!code);
});

test("shortcuts aren't codes, Shift is part of one, and a disabled reader is silent", () => {
  const receive = vi.fn();
  show(<Till onCode={receive} />);
  type([..."1234"], 20, { ctrlKey: true });
  type(["Enter"], 20);
  expect(receive).not.toHaveBeenCalled();
  type(["Shift", "A", "Shift", "B", "1", "2", "Enter"], 20);
  expect(receive).toHaveBeenCalledExactlyOnceWith("AB12");

  show(<Till onCode={receive} isEnabled={false} />);
  type([..."1234", "Enter"], 20);
  expect(receive).toHaveBeenCalledOnce();
});

test("zeros from a key that is held down are an amount, and Enter keeps its meaning", () => {
  const receive = vi.fn();
  show(<Till onCode={receive} />);
  type(["5", "0"], 200);
  type([..."0000"], 30, { repeat: true });
  expect(type(["Enter"], 300)).toBe(true);
  expect(receive).not.toHaveBeenCalled();
});
