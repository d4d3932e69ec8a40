/**
 * Keys pressed in a window inside ours reach whatever listens in ours, as if the window had been pressed itself. What is done
 * with them there isn't done twice.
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
