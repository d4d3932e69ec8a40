import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setNotification, showNotification, useNotices } from "./notices";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  setNotification(null);
  vi.useRealTimers();
});

test.each([
  { name: "a banner", action: undefined, shownMs: 4_000 },
  { name: "one with something to do", action: { label: "Deshacer", onClick: () => {} }, shownMs: 10_000 },
])("$name stays for $shownMs ms, also when it takes another one's place", ({ action, shownMs }) => {
  showNotification("Producto guardado.");
  vi.advanceTimersByTime(3_000);
  showNotification("Producto eliminado.", "success", action);
  vi.advanceTimersByTime(shownMs - 1);
  expect(useNotices.getState().notification?.msg).toBe("Producto eliminado.");
  vi.advanceTimersByTime(1);
  expect(useNotices.getState().notification).toBeNull();
});
