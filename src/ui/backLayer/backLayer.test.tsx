/*
 * Tests the stack of back layers in two ways: the bare controller, called directly, and the
 * provider with its hook, drawn by React against the page's history. Layers that are drawn record
 * their id in closed when they are asked to close, unless a test gives them a close of its own.
 * Timers are faked, so the helpers move the clock by hand after each step. The history outlives a
 * test, so each one starts from an entry pushed for it.
 */
import { act, StrictMode } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { BackLayerProvider } from "./BackLayerProvider";
import {
  type BackLayer,
  createBackLayerController,
  getBackLayerStackIds,
  sanitizeBackLayerId,
} from "./backLayerController";
import { useBackLayer } from "./useBackLayer";

let root: Root;
let closed: string[];

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  root = createRoot(document.createElement("div"));
  closed = [];
  history.pushState(null, "", "/");
});

afterEach(async () => {
  act(() => root.unmount());
  // Work planned before the unmount runs out here, while the clock is still faked, and not in the
  // next test.
  await vi.advanceTimersByTimeAsync(50);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function Layer({ id = "", ...settings }: Partial<BackLayer>) {
  // The spread comes last, so a test's own close replaces this one, which only records and leaves
  // the layer open.
  useBackLayer({ id, close: () => closed.push(id), isOpen: true, ...settings });
  return null;
}

/** As on a page without the signed-in shell. A layer goes when it isn't among those shown. */
function draw(...layers: Partial<BackLayer>[]): void {
  root.render(
    <StrictMode>
      <BackLayerProvider>
        {layers.map((layer) => (
          <Layer key={layer.id} {...layer} />
        ))}
      </BackLayerProvider>
    </StrictMode>,
  );
}

async function show(...layers: Partial<BackLayer>[]): Promise<void> {
  await act(async () => draw(...layers));
  // Longer than the controller's 120 ms guard against repeated pushes, so the same top and depth
  // may be pushed again by the next call.
  await act(() => vi.advanceTimersByTimeAsync(200));
}

async function goBack(): Promise<void> {
  history.back();
  await act(() => vi.advanceTimersByTimeAsync(50));
}

test.each([
  { name: "the newest of equals", priorities: [1_000, 1_000], first: "second" },
  { name: "the highest priority, though it is older", priorities: [1_000, 980], first: "first" },
  { name: "a layer with a priority before one without", priorities: [1, undefined], first: "first" },
])("$name closes first", async ({ priorities: [first, second], first: expected }) => {
  const controller = createBackLayerController();
  const close = ({ layer, source }: { layer: BackLayer; source: string }) => closed.push(`${layer.id} by ${source}`);
  controller.registerLayer({ id: "first", priority: first, close });
  controller.registerLayer({ id: "second", priority: second, close });
  // If it didn't keep its place it would be the newest, and with priorities 1000 and 1000 it would
  // close before the second.
  controller.registerLayer({ id: "first", priority: first, close, label: "Registered again, it keeps its place" });
  expect(controller.closeTopLayer()).toBe(true);
  expect(closed).toEqual([]);
  await Promise.resolve();
  expect(closed).toEqual([`${expected} by back`]);
});

test("a layer is asked once at a time, a failure leaves it open, and a reset forgets it", async () => {
  const controller = createBackLayerController();
  const close = vi.fn().mockRejectedValueOnce(new Error("The form can't be closed yet"));
  const unregister = controller.registerLayer({ id: "form", close });
  // The second press finds the layer still closing and is dropped. The rejection ends that, so the
  // later press asks again.
  for (let press = 0; press < 2; press++) controller.closeTopLayer();
  await vi.advanceTimersByTimeAsync(0);
  expect(close).toHaveBeenCalledTimes(1);

  controller.closeTopLayer();
  await vi.advanceTimersByTimeAsync(0);
  expect(close).toHaveBeenCalledTimes(2);

  controller.registerLayer({ id: "form", close });
  // This remover belongs to the earlier registration. It compares entries, not ids, so the newer
  // one stays.
  unregister();
  expect(controller.getTopLayer()?.id).toBe("form");
  controller.closeTopLayer();
  // The close is already queued, but the reset raises the generation, which the queued call checks
  // first.
  controller.reset();
  await vi.advanceTimersByTimeAsync(0);
  expect(close).toHaveBeenCalledTimes(2);
  expect(controller.closeTopLayer()).toBe(false);
});

test("layers that open together share one entry, and one step back closes them", async () => {
  await show();
  const length = history.length;
  // Priority puts the form on top of the two, and the path lists the same ids bottom first.
  await show({ id: "form", label: "Producto", priority: 1_000 }, { id: "select", priority: 980 });
  expect(history.length).toBe(length + 1);
  expect(history.state).toMatchObject({
    quorviBackLayer: true,
    quorviBackLayerId: "form",
    quorviBackLayerLabel: "Producto",
    quorviBackLayerDepth: 2,
    quorviBackLayerStackIds: ["form", "select"],
    quorviBackLayerPath: "select/form",
  });
  await goBack();
  expect(closed).toEqual(["form", "select"]);
});

test.each(["back", "its own button"])(
  "a sheet over a form closes by %s alone, and the form at the next step back",
  async (way) => {
    const form = { id: "form", priority: 1_000 };
    await show(form);
    await show(form, { id: "select", priority: 980, close: () => draw(form) });
    // The form outranks the sheet, 1000 to 980, so only the entry that back reaches spares it,
    // because it lists the form. After the sheet's own button, the entry left behind still names
    // the form as top with depth 2, so none is added.
    await (way === "back" ? goBack() : show(form));
    expect(closed).toEqual([]);
    await goBack();
    expect(closed).toEqual(["form"]);
  },
);

test("back pressed while a sheet opens over a form closes the sheet alone", async () => {
  const form = { id: "form", priority: 1_000 };
  await show(form);
  await show(form, { id: "select", priority: 980, close: () => draw(form) });
  // The browser hasn't heard of the sheet yet, and goes back from the form.
  history.go(-2);
  for (let step = 0; step < 2; step++) await act(() => vi.advanceTimersByTimeAsync(10));
  expect(closed).toEqual([]);
  expect(getBackLayerStackIds(history.state)).toEqual(["form"]);
});

test("a layer that refuses to close takes every press, and none reaches the form beneath", async () => {
  await show({ id: "form" });
  await show({ id: "form" }, { id: "saving" });
  // Neither close changes what is drawn, so the upper layer stays and needs its entry written
  // again before the next press.
  for (let press = 0; press < 3; press++) await goBack();
  expect(closed).toEqual(["saving", "saving", "saving"]);
});

test.each([
  { path: "/catalogo/la-esquina", isWritten: false },
  { path: "/la-esquina/cafe", isWritten: false },
  { path: "/p/cafe", isWritten: true },
  { path: "/assets/cafe", isWritten: true },
  { path: "/la-esquina/cafe.html", isWritten: true },
  { path: "/login", isWritten: true },
])("on $path a layer writes into the history: $isWritten", async ({ path, isWritten }) => {
  history.pushState(null, "", path);
  await show({ id: "form" });
  expect(history.state?.quorviBackLayer === true).toBe(isWritten);
});

// Each run of characters outside \w, colon and hyphen becomes one hyphen: the space and # of "form
// #2" together give "form-2". The letter é counts as outside, and an empty id in a list is
// dropped.
test.each([
  { id: "form #2", clean: "form-2" },
  { id: "   ", clean: "-" },
  { id: "orders:café_1", clean: "orders:caf-_1" },
])("the id '$id' becomes '$clean'", ({ id, clean }) => {
  expect(sanitizeBackLayerId(id)).toBe(clean);
  expect(getBackLayerStackIds({ quorviBackLayer: true, quorviBackLayerId: id })).toEqual([clean]);
  expect(getBackLayerStackIds({ quorviBackLayerStackIds: [id, ""] })).toEqual([clean]);
});
