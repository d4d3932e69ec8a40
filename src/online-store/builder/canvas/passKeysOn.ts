/**
 * Passes the keys that are pressed in an inner window on to the outer one, as if they had been pressed there. If the
 * outer window handles a key, the inner one doesn't handle it again.
 */
export function passKeysOn(inner: Window, frame: HTMLElement, signal: AbortSignal): void {
  const pass = (event: KeyboardEvent) => {
    const isLeft = frame.dispatchEvent(new KeyboardEvent(event.type, event));
    if (isLeft) return;
    event.preventDefault();
    event.stopPropagation();
  };
  inner.addEventListener("keydown", pass, { capture: true });
  signal.addEventListener("abort", () => inner.removeEventListener("keydown", pass, { capture: true }));
}
