/*
 * Checks when QuorviBufferedTextarea tells its caller a text, and when a new `value` replaces the
 * draft. Fake timers drive the pause of 220 ms, and `told` gathers in order what the default
 * handler of showNote received.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { QuorviBufferedTextarea } from "./QuorviBufferedTextarea";
import { find, insert, prepareTestPage, type TextField } from "./testing/testPage";

const show = prepareTestPage();
let told: string[];

beforeEach(() => {
  vi.useFakeTimers();
  told = [];
});

/** The caller gives back what it was told only when the test shows the field again. */
function showNote(value: string, props: Parameters<typeof QuorviBufferedTextarea>[0] = {}): TextField {
  show(<QuorviBufferedTextarea value={value} onChange={({ target }) => told.push(target.value)} {...props} />);
  return find<TextField>("textarea");
}

function type(note: TextField, text: string, pauseMs = 0): void {
  for (const letter of text) {
    insert(note, letter);
    act(() => vi.advanceTimersByTime(pauseMs));
  }
}

test("the screen hears of a burst of typing once, after the pause", () => {
  const note = showNote("");
  type(note, "salsa", 100);
  expect(note.value).toBe("salsa");
  // The last letter has already had 100 ms of its pause, so these 119 make 219, and one more
  // reaches 220.
  act(() => vi.advanceTimersByTime(119));
  expect(told).toEqual([]);
  act(() => vi.advanceTimersByTime(1));
  expect(told).toEqual(["salsa"]);
});

test("leaving the box tells the text before anything else happens", () => {
  const note = showNote("", { onBlur: () => told.push("blur") });
  act(() => note.focus());
  type(note, "sin");
  act(() => note.blur());
  act(() => vi.runAllTimers());
  // The blur commits at once and stops the timer, so "sin" isn't told a second time when the
  // timers run.
  expect(told).toEqual(["sin", "blur"]);
});

test("without a delay every letter is told", () => {
  type(showNote("", { commitDelay: 0 }), "sin");
  expect(told).toEqual(["s", "si", "sin"]);
});

test("what is typed survives the echoes of earlier texts, also when they come late", () => {
  const note = showNote("");
  // The pause after each letter lets "a" and "ab" be told one by one, so two echoes are awaited
  // while "c" is still only a draft.
  type(note, "ab", 220);
  type(note, "c");
  showNote("a");
  showNote("ab");
  expect(note.value).toBe("abc");
  act(() => vi.runAllTimers());
  expect(told).toEqual(["a", "ab", "abc"]);
});

test("a text that the screen sets replaces the one that was being typed", () => {
  const note = showNote("");
  type(note, "hola", 220);
  showNote("hola");
  type(note, "!");
  // The empty text is no awaited echo. It replaces the draft and stops the timer, so "hola!" is
  // never told.
  showNote("");
  act(() => vi.runAllTimers());
  expect(note.value).toBe("");
  expect(told.at(-1)).toBe("hola");
});

test("a text is told to the handler of the moment, not to that of the keystroke", () => {
  type(showNote(""), "a");
  const newHandler = vi.fn();
  // `value` is still "", so the effect that resets the draft doesn't run and the pending timer
  // survives the change of handler.
  showNote("", { onChange: newHandler });
  act(() => vi.runAllTimers());
  expect(newHandler).toHaveBeenCalledTimes(1);
  expect(told).toEqual([]);
});
