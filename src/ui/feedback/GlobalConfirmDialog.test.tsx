import { act, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { QuorviLanguageProvider } from "../../core/preferences/QuorviLanguageProvider";
import { click, find, findButton, prepareTestPage } from "../controls/testing/testPage";
import { type ConfirmRequest, GlobalConfirmDialog } from "./GlobalConfirmDialog";
import { type Notification, UNTIL_READ } from "./notification";

const show = prepareTestPage();
let told: string[];
let ask: (request: ConfirmRequest) => void;
let notify: (notification: Notification) => void;

beforeEach(() => {
  vi.useFakeTimers();
  told = [];
  show(
    <QuorviLanguageProvider>
      <Shell />
    </QuorviLanguageProvider>,
  );
});

/** Holds the request and the notification, as the signed-in application does. */
function Shell() {
  const [confirmDialog, setConfirmDialog] = useState<ConfirmRequest | null>(null);
  const [notification, setNotification] = useState<Notification | null>(null);
  ask = (request) => act(() => setConfirmDialog(request));
  notify = (next) => act(() => setNotification(next));
  return (
    <GlobalConfirmDialog
      confirmDialog={confirmDialog}
      setConfirmDialog={setConfirmDialog}
      notification={notification}
      setNotification={setNotification}
    />
  );
}

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const readDialog = () => document.querySelector("[role=dialog]")?.textContent ?? "closed";
const buttons = () => [...document.querySelectorAll<HTMLButtonElement>("[role=dialog] button")].slice(1);
const labels = () => buttons().map(({ textContent, disabled }) => `${textContent}${disabled ? " (locked)" : ""}`);

/** Work that ends when the test says so. */
function startWork() {
  let finish = (_result?: unknown) => {};
  const work = new Promise((resolve) => {
    finish = resolve;
  });
  return { work, finish: (result?: unknown) => act(async () => finish(result)) };
}

test("the dialog closes first, and the action runs two frames later", async () => {
  ask({ msg: "¿Eliminar?", action: () => told.push(`deleted, dialog ${readDialog()}`) });
  expect(labels()).toEqual(["Cancelar", "Sí, confirmar"]);
  expect(find("[role=dialog] h2").textContent).toBe("Confirmar acción");
  click(findButton("Sí, confirmar"));
  expect([readDialog(), told]).toEqual(["closed", []]);
  await pass(50);
  expect(told).toEqual(["deleted, dialog closed"]);
});

test("a failed action is told in the log, and the next question can be answered", async () => {
  const log = vi.spyOn(console, "error").mockReturnValue();
  const error = new Error("sin red");
  const fail = () => Promise.reject(error);
  ask({ action: fail });
  click(findButton("Sí, confirmar"));
  await pass(50);
  ask({ cancelAction: fail });
  click(findButton("Cancelar"));
  await pass(50);
  expect(log.mock.calls).toEqual([
    ["Confirm action failed:", error],
    ["Confirm cancel action failed:", error],
  ]);
});

test("time to think: the button counts down, then works", async () => {
  const request = { waitSeconds: 2, action: () => told.push("deleted") };
  ask(request);
  expect(labels()).toEqual(["Cancelar", "Confirmar (2s) (locked)"]);
  await pass(1_000);
  expect(labels()).toEqual(["Cancelar", "Confirmar (1s) (locked)"]);
  await pass(500);
  ask({ ...request });
  await pass(1_999);
  expect(labels()).toEqual(["Cancelar", "Confirmar (1s) (locked)"]);
  await pass(1);
  click(findButton("Sí, confirmar"));
  await pass(50);
  expect(told).toEqual(["deleted"]);
});

test("while its action runs an open dialog can't be left, and false keeps it for another try", async () => {
  const { work, finish } = startWork();
  ask({ msg: "¿Cerrar caja?", keepOpenWhileRunning: true, action: () => work, cancelAction: () => told.push("left") });
  click(findButton("Sí, confirmar"));
  expect(labels()).toEqual(["Cancelar (locked)", "Procesando... (locked)"]);
  click(findButton("Cerrar"));
  await pass(50);
  await finish(false);
  expect([labels(), told]).toEqual([["Cancelar", "Sí, confirmar"], []]);
});

test("a question that a running action asks has its own buttons, whenever the first action ends", async () => {
  const first = startWork();
  const second = startWork();
  const askNext = () => {
    ask({ msg: "¿También sus fotos?", keepOpenWhileRunning: true, action: () => second.work });
    return first.work;
  };
  ask({ msg: "¿Eliminar?", keepOpenWhileRunning: true, action: askNext });
  click(findButton("Sí, confirmar"));
  expect(labels()).toEqual(["Cancelar", "Sí, confirmar"]);
  click(findButton("Sí, confirmar"));
  await first.finish();
  expect(readDialog()).toContain("¿También sus fotos?");
  expect(labels()).toEqual(["Cancelar (locked)", "Procesando... (locked)"]);
  await second.finish();
  expect(readDialog()).toBe("closed");
});

test.each([
  { danger: undefined, isRed: true },
  { danger: false, isRed: false },
])("with danger $danger the button is red: $isRed", ({ danger, isRed }) => {
  ask({ danger });
  expect(findButton("Sí, confirmar").classList.contains("bg-bad")).toBe(isRed);
});

const banner = () => document.querySelector<HTMLElement>(".quorvi-top-banner");

function swipe(x: number, y: number): void {
  for (const [type, clientX, clientY] of [
    ["touchstart", 100, 100],
    ["touchend", 100 + x, 100 + y],
  ] as const) {
    const touches = [{ clientX, clientY }];
    const event = Object.assign(new Event(type, { bubbles: true }), { touches, changedTouches: touches });
    act(() => void banner()?.dispatchEvent(event));
  }
}

const UNDO = { label: "Deshacer", onClick: () => {} };

test.each([
  { name: "a tap", gesture: () => banner()?.click(), closes: true },
  { name: "a tap where there is something to do", action: UNDO, gesture: () => banner()?.click(), closes: false },
  { name: "its own button there", action: UNDO, gesture: () => findButton("Cerrar").click(), closes: true },
  { name: "a swipe of 36 px up", action: UNDO, gesture: () => swipe(0, -36), closes: true },
  { name: "a swipe of 36 px to the left", gesture: () => swipe(-36, 0), closes: true },
  { name: "a swipe of 35 px", gesture: () => swipe(35, 35), closes: false },
])("$name closes the banner: $closes", ({ action, gesture, closes }) => {
  notify({ msg: "Producto eliminado.", action });
  act(gesture);
  expect(banner() === null).toBe(closes);
});

test.each([UNTIL_READ, { ...UNTIL_READ, durationMs: 12_000 }])("what is only to be read has one button", (action) => {
  notify({ msg: "Pedido QV-1: ya lo cobró Ana.", action });
  expect(banner()?.textContent).toBe("Pedido QV-1: ya lo cobró Ana.Entendido");
});

test.each([
  { name: "done", result: undefined, text: undefined },
  { name: "not done", result: false, text: "Producto eliminado.DeshacerCerrar" },
])("the banner's action runs once, and when it is $name the banner says: $text", async ({ result, text }) => {
  const { work, finish } = startWork();
  const onClick = vi.fn(() => work);
  notify({ msg: "Producto eliminado.", action: { label: "Deshacer", onClick } });
  click(findButton("Deshacer"));
  click(findButton("Deshacer"));
  await finish(result);
  expect(onClick).toHaveBeenCalledTimes(1);
  expect(banner()?.textContent).toBe(text);
});

test("what the banner's action tells stays to be read", async () => {
  const restore = () => notify({ msg: "Producto recuperado." });
  notify({ msg: "Producto eliminado.", action: { label: "Deshacer", onClick: restore } });
  await act(async () => findButton("Deshacer").click());
  expect(banner()?.textContent).toBe("Producto recuperado.");
});
