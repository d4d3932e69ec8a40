/*
 * Tests copying by a long press, by a button and through the older browser command, together with
 * the messages that follow. A stubbed clipboard writes into one list and the notifications into
 * another, both emptied before each test, so that a test can compare what was copied with what was
 * told. The clock is fake, and a long press passes without waiting.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, prepareTestPage } from "../controls/testing/testPage";
import { CopyableOrderNumber, CopyableText } from "./CopyableText";
import { writeClipboardText } from "./clipboard";

const show = prepareTestPage();
let told: string[];
let copied: string[];

beforeEach(() => {
  // prepareTestPage puts the real clock back after each test.
  vi.useFakeTimers();
  told = [];
  copied = [];
  setClipboard(async (text) => void copied.push(text));
});

/**
 * Called without a function, it leaves navigator.clipboard undefined.
 */
function setClipboard(writeText?: (text: string) => Promise<void>): void {
  vi.stubGlobal("navigator", { maxTouchPoints: 0, clipboard: writeText && { writeText } });
}

const tell = (message: string, type: string) => told.push(`${type}: ${message}`);

async function pressLong(element: HTMLElement): Promise<void> {
  act(() => element.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true, isPrimary: true, pointerId: 1 })));
  // The 500 ms match the delay in CopyableText. The async form also lets the promise of the copy
  // settle before the test goes on.
  await act(() => vi.advanceTimersByTimeAsync(500));
}

test("a long press on an order's number copies it without its sign", async () => {
  show(<CopyableOrderNumber value="###1042" showNotification={tell} />);
  const number = find("[data-quorvi-copy-order-number='1042']");
  expect(number.textContent).toBe("#1042");
  await pressLong(number);
  expect([copied, told]).toEqual([["1042"], ["success: Identificador del pedido copiado."]]);
});

test("a button copies without touching the card around it, and tells when it can't", async () => {
  const openCard = vi.fn();
  // Stands for the card: body lies outside the element React draws into, so a click that isn't
  // stopped would arrive here.
  document.body.addEventListener("click", openCard, { once: true });
  show(<CopyableText value=" 3001234567 " label="Teléfono" showCopyButton showNotification={tell} />);
  click(findButton("Copiar teléfono"));
  // The message comes only after the clipboard's promise, which settles in here.
  await act(async () => {});
  setClipboard();
  click(findButton("Copiar teléfono"));
  await act(async () => {});
  expect(copied).toEqual(["3001234567"]);
  expect(told).toEqual(["success: Teléfono copiado.", "error: No se pudo copiar teléfono."]);
  expect(openCard).not.toHaveBeenCalled();
});

test("where there is nothing to copy, nothing offers to", async () => {
  show(<CopyableText showNotification={tell} showCopyButton />);
  expect(document.querySelector("button")).toBeNull();
  show(<CopyableText showNotification={tell} />);
  const text = find("span");
  // An empty title shows that the hint about holding the text is left out too.
  expect([text.textContent, text.title]).toEqual(["Sin registrar", ""]);
  await pressLong(text);
  expect(told).toEqual([]);
});

test("without the browser's clipboard the old command copies, and the focus returns to what was being typed", async () => {
  setClipboard(() => Promise.reject(new Error("refused")));
  document.execCommand = () => {
    // The command copies the selection of the focused field, so the text is recorded only if it
    // was focused and selected first.
    const { value, selectionStart, selectionEnd } = document.activeElement as HTMLTextAreaElement;
    copied.push(value.slice(selectionStart, selectionEnd));
    return true;
  };
  show(<input />);
  find("input").focus();
  await writeClipboardText("Pedido 1042");
  expect(copied).toEqual(["Pedido 1042"]);
  expect(document.activeElement).toBe(find("input"));
  expect(document.querySelector("textarea")).toBeNull();

  document.execCommand = () => false;
  await expect(writeClipboardText("Pedido 1042")).rejects.toThrow("Clipboard unavailable");
});
