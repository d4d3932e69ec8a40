import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { UNTIL_READ } from "../../ui/feedback/notification";
import { setNotification, showLateAnswer, showNews, showNotification, useNotices } from "./notices";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.unstubAllGlobals();
  setNotification(null);
  vi.useRealTimers();
});

test.each([
  { name: "a banner", msg: "Producto eliminado.", action: undefined, shownMs: 4_000 },
  { name: "a long one", msg: "Devuelta: $ 9.950. No entró: Sal.".repeat(3), action: undefined, shownMs: 8_000 },
  {
    name: "one with something to do",
    msg: "Producto eliminado.",
    action: { label: "Deshacer", onClick: () => {} },
    shownMs: 10_000,
  },
])("$name stays for $shownMs ms, also when it takes another one's place", ({ msg, action, shownMs }) => {
  showNotification("Producto guardado.");
  vi.advanceTimersByTime(3_000);
  showNotification(msg, "success", action);
  vi.advanceTimersByTime(shownMs - 1);
  expect(useNotices.getState().notification?.msg).toBe(msg);
  vi.advanceTimersByTime(1);
  expect(useNotices.getState().notification).toBeNull();
});

test("news take the place of older ones, and of nothing that can still be undone", () => {
  const action = { label: "Actualizar", onClick: () => {} };
  showNews("Pedido nuevo: Mesa 4.", "info", action);
  showNews("Pedido nuevo: Mesa 7.", "info", action);
  expect(useNotices.getState().notification?.msg).toBe("Pedido nuevo: Mesa 7.");
  showNotification("Producto eliminado.", "success", { label: "Deshacer", onClick: () => {} });
  showNews("Pedido nuevo: Mesa 9.", "info", action);
  expect(useNotices.getState().notification?.msg).toBe("Producto eliminado.");
  vi.advanceTimersByTime(10_000);
  expect(useNotices.getState().notification?.msg).toBe("Pedido nuevo: Mesa 9.");
});

test("somebody reads what their own press has done before the news that came meanwhile", () => {
  showNotification("Cuenta liquidada.");
  showNews("Pedido nuevo: Mesa 4.", "info");
  showNews("Pedido nuevo: Mesa 7.", "info");
  expect(useNotices.getState().notification?.msg).toBe("Cuenta liquidada.");
  vi.advanceTimersByTime(4_000);
  expect(useNotices.getState().notification?.msg).toBe("Pedido nuevo: Mesa 7.");
  vi.advanceTimersByTime(4_000);
  expect(useNotices.getState().notification).toBeNull();
});

test.each([
  { shown: "an error", type: "error", action: undefined, restMs: 4_000 },
  { shown: "an undo", type: "success", action: { label: "Deshacer", onClick: () => {} }, restMs: 10_000 },
  { shown: "the press's first answer", type: "success", action: undefined, restMs: 0 },
] as const)("a late answer waits $restMs ms for $shown", ({ type, action, restMs }) => {
  showNotification("Algo pasó.", type, action);
  showLateAnswer("Compra guardada. Cuenta lo que hay.");
  vi.advanceTimersByTime(Math.max(0, restMs - 1));
  expect(useNotices.getState().notification?.msg === "Algo pasó.").toBe(restMs > 0);
  vi.advanceTimersByTime(1);
  expect(useNotices.getState().notification?.msg).toBe("Compra guardada. Cuenta lo que hay.");
});

test("what somebody has to read is back after each notice that covered it, until they close it", () => {
  showNotification("Pedido QV-1: ya lo cobró Ana.", "warning", UNTIL_READ);
  showNotification("Pedido QV-2: ya lo cobró Ana.", "warning", UNTIL_READ);
  showNotification("Venta guardada.");
  showNews("Pedido nuevo: Mesa 4.", "info");
  const shown = [0, 4_000, 4_000, 3_600_000].map((restMs) => {
    vi.advanceTimersByTime(restMs);
    return useNotices.getState().notification?.msg;
  });
  const [second, first] = ["Pedido QV-2: ya lo cobró Ana.", "Pedido QV-1: ya lo cobró Ana."];
  expect(shown).toEqual(["Venta guardada.", "Pedido nuevo: Mesa 4.", second, second]);
  setNotification(null);
  expect(useNotices.getState().notification?.msg).toBe(first);
  showNews("Pedido nuevo: Mesa 7.", "info");
  expect(useNotices.getState().notification?.msg).toBe("Pedido nuevo: Mesa 7.");
  vi.advanceTimersByTime(4_000);
  setNotification(null);
  expect(useNotices.getState().notification).toBeNull();
});

test.each([
  { type: "success", restMs: 3_000 },
  { type: "error", restMs: 1_000 },
] as const)("a notice of $type has $restMs ms left after 2 s under an open menu", ({ type, restMs }) => {
  showNotification("Venta guardada.", type);
  vi.advanceTimersByTime(1_000);
  const menu = { querySelector: () => ({}) };
  vi.stubGlobal("document", menu);
  vi.advanceTimersByTime(2_000);
  vi.stubGlobal("document", undefined);
  vi.advanceTimersByTime(restMs - 1);
  expect(useNotices.getState().notification).not.toBeNull();
  vi.advanceTimersByTime(1);
  expect(useNotices.getState().notification).toBeNull();
});
