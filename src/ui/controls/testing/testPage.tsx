import { act, type ReactNode, StrictMode } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterAll, afterEach, beforeEach, vi } from "vitest";

/** Gives each test of a file an empty page, and returns what draws on it. */
export function prepareTestPage(): (page: ReactNode) => void {
  let root: Root;
  beforeEach(() => {
    vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
    vi.stubGlobal("ResizeObserver", UnlaidPageObserver);
    Element.prototype.scrollIntoView ??= () => {};
    root = createRoot(document.body.appendChild(document.createElement("div")));
  });
  afterEach(() => {
    act(() => root.unmount());
    document.body.replaceChildren();
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });
  // The next file runs in the same process, and would read them.
  afterAll(() => void vi.unstubAllEnvs());
  return (page) => act(() => root.render(<StrictMode>{page}</StrictMode>));
}

/** Without a layout nothing ever changes its size. */
class UnlaidPageObserver {
  observe() {}
  disconnect() {}
}

export function find<Found extends HTMLElement = HTMLElement>(selector: string): Found {
  const found = document.querySelector<Found>(selector);
  if (!found) throw new Error(`Nothing on the page is ${selector}`);
  return found;
}

/** Finds a button by its accessible name, or by its text if it has none. */
export function findButton(name: string): HTMLButtonElement {
  const buttons = [...document.querySelectorAll("button")];
  const found = buttons.find((button) => (button.getAttribute("aria-label") ?? button.textContent) === name);
  if (!found) throw new Error(`No button is called ${name}`);
  return found;
}

export function click(element: HTMLElement): void {
  act(() => element.click());
}

/** The form's faults, as somebody hears them who goes from field to field. */
export function listFaults(): (string | null | undefined)[] {
  const fields = document.querySelectorAll('[aria-invalid="true"]');
  return [...fields].map((field) => document.getElementById(field.getAttribute("aria-describedby") ?? "")?.textContent);
}

export type TextField = HTMLInputElement | HTMLTextAreaElement;

/** Puts the text where the selection is, as the browser does for a key or a paste. */
export function insert(field: TextField, text: string, inputType = "insertText"): void {
  act(() => {
    field.setRangeText(text, field.selectionStart ?? 0, field.selectionEnd ?? 0, "end");
    field.dispatchEvent(new InputEvent("input", { bubbles: true, inputType, data: text }));
  });
}

/** Types a code as fast as a reader that is connected as a keyboard, however long a busy machine takes for a key. */
export function scan(code: string): void {
  const startedAt = performance.now();
  for (const [index, key] of [...code, "Enter"].entries()) {
    const event = new KeyboardEvent("keydown", { key, bubbles: true });
    Object.defineProperty(event, "timeStamp", { value: startedAt + index * 5 });
    act(() => void document.body.dispatchEvent(event));
  }
}
