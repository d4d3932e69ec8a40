/*
 * Checks how a page keeps asking for the state of unfinished guides, with fake timers and a mocked
 * guideStatus. openPage starts the following at once, change plays later news of orders or of the
 * connection, and stop ends it. The tests cover the growing pauses between questions, the limit on
 * simultaneous ones, late answers, and that a finished guide is told of once. Because following
 * begins inside openPage, a mock meant for the first question has to be set before that call.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { Fields } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import { RESTORE_RESOURCES_EVENT } from "../../../core/runtime/transientResources";
import { openTestDesk } from "../testing/shippingDesk";

const guideStatus = vi.fn<(call: { orderId: string }) => Promise<{ shipping: Fields }>>();
vi.mock("../../../core/backend/backendClients", () => ({ shippingCenterClient: { guideStatus } }));
/**
 * Imported after guideStatus exists: vi.mock is hoisted, but its factory reads guideStatus when
 * the mocked module is loaded.
 */
const { followGuideStatuses } = await import("./followGuideStatuses");

const queued = { provider: "99envios", quoteId: "q", generationStatus: "queued", generationAttempt: 1 };
const takeOrder = (id: string, shipment: Fields = {}): StoreRow => ({
  id,
  storeId: "store",
  status: "pending_shipping",
  updatedAt: "2026-03-05T10:00:00.000Z",
  shipping: { envios99: { ...queued, ...shipment } },
});
/**
 * Laid over queued, this turns a waiting shipment into one with a real guide.
 */
const created = { generationStatus: "completed", status: "guide_created", guideNumber: "777", realGuideCreated: true };

beforeEach(() => {
  vi.useFakeTimers();
  guideStatus.mockReset();
  guideStatus.mockImplementation(async () => ({ shipping: queued }));
  // Vitest runs a function returned from beforeEach as cleanup after the test, which gives back
  // the real timers.
  return () => void vi.useRealTimers();
});

function openPage(orders: readonly StoreRow[]) {
  const opened = openTestDesk({ data: { orders } });
  const change = (changed: { orders?: readonly StoreRow[]; isOnline?: boolean }) =>
    opened.desk.shell.setState(({ data, settings }) => ({
      data: { ...data, orders: changed.orders ?? data.orders },
      settings: { ...settings, isOnline: changed.isOnline ?? settings.isOnline },
    }));
  return { ...opened, change, stop: followGuideStatuses(opened.desk) };
}

/**
 * Forgets earlier calls first, so it counts just those made within the given time.
 */
const countCalls = async (ms: number) => {
  guideStatus.mockClear();
  await vi.advanceTimersByTimeAsync(ms);
  return guideStatus.mock.calls.length;
};

test("a guide that is being made is asked for at once, six times more, and then only after a change", async () => {
  const { change, stop } = openPage([takeOrder("o1"), takeOrder("done", created)]);
  expect(guideStatus).toHaveBeenCalledOnce();
  // The pauses grow from 4 to 45 seconds and add up to 118 seconds, with one question at the end
  // of each.
  expect(await countCalls(4_000 + 7_000 + 12_000 + 20_000 + 30_000 + 45_000)).toBe(6);
  expect(await countCalls(600_000)).toBe(0);
  // Coming back to the page is not a change of the order, so it does not start the questions
  // again.
  window.dispatchEvent(new Event(RESTORE_RESOURCES_EVENT));
  expect(await countCalls(600_000)).toBe(0);

  change({ isOnline: false });
  expect(await countCalls(600_000)).toBe(0);
  change({ isOnline: true });
  // Back online, the next counted question comes exactly 4 seconds later: none after 3,999 ms, one
  // after 4,000.
  expect(await countCalls(3_999)).toBe(0);
  expect(await countCalls(1)).toBe(1);
  change({ orders: [takeOrder("o1", { generationAttempt: 2 })] });
  // One call from the count just above, and one made immediately for the new attempt.
  expect(guideStatus).toHaveBeenCalledTimes(2);
  stop();
  expect(await countCalls(600_000)).toBe(0);
});

test("four are asked for together, one run at a time, and one that fails holds up no other", async () => {
  const answer = { shipping: { ...queued, ...created } };
  guideStatus.mockImplementation(async ({ orderId }) => {
    await new Promise((resolve) => setTimeout(resolve, 30_000));
    if (orderId === "a") throw new Error("No hay respuesta.");
    return answer;
  });
  const { written, stop } = openPage(["a", "b", "c", "d", "e", "f"].map((id) => takeOrder(id)));
  // Each answer takes 30 seconds. One millisecond before that, the first four are still open and
  // the other two have not been asked for.
  await vi.advanceTimersByTimeAsync(29_999);
  expect(guideStatus).toHaveBeenCalledTimes(4);
  await vi.advanceTimersByTimeAsync(30_001);
  expect(guideStatus).toHaveBeenCalledTimes(6);
  // The failed order is missing from what was written, yet the five others all arrived.
  expect(written.map(([, { id }]) => id)).toEqual(["b", "c", "d", "e", "f"]);
  stop();
});

test("an answer that comes too late changes nothing: the order knew more, or nobody is on the page any more", async () => {
  // Holds the resolver of the latest question, so the test decides when its answer arrives.
  let answer = (_: { shipping: Fields }) => {};
  guideStatus.mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  const { written, change, stop } = openPage([takeOrder("o1")]);
  // The order is settled by hand while its question is still open, so the old "queued" answer must
  // not write over it.
  change({ orders: [takeOrder("o1", { generationStatus: "manual_external", manualExternalGuide: true })] });
  answer({ shipping: queued });
  await vi.advanceTimersByTimeAsync(0);
  expect(written).toEqual([]);

  change({ orders: [takeOrder("o1", { generationAttempt: 2 })] });
  answer({ shipping: queued });
  // Lets the next question go out, so that one is open when the page is left and its answer comes
  // after stop.
  await vi.advanceTimersByTimeAsync(4_000);
  stop();
  answer({ shipping: queued });
  expect(await countCalls(600_000)).toBe(0);
});

test("a finished guide is told of once, whether its answer or the order comes first", async () => {
  const { desk, notices, change, stop } = openPage([takeOrder("o1")]);
  // The first question has already gone out with the queued answer, so the finished one comes with
  // the second, 4 seconds later.
  guideStatus.mockResolvedValue({ shipping: { ...queued, ...created } });
  await vi.advanceTimersByTimeAsync(4_000);
  // The order now brings the same guide as the answer did, and a second notice must not appear.
  change({ orders: [takeOrder("o1", created)] });
  const { completionNotice, guideToPrint } = desk.state.getState();
  expect(completionNotice?.message).toContain("La guía 777 quedó creada");
  expect(guideToPrint?.id).toBe("o1");
  expect(notices).toEqual(["La guía 99Envíos terminó de generarse y ya está disponible."]);
  await vi.advanceTimersByTimeAsync(6_500);
  expect(desk.state.getState().completionNotice).toBeNull();
  stop();
});

test("a guide whose request seemed to fail is told of when the order brings it", async () => {
  const { desk, change, stop } = openPage([takeOrder("o1", { generationStatus: "" })]);
  // Plays a request that failed for this page although the guide was made. The order that arrives
  // with the guide clears the failure and offers the guide for printing.
  desk.state.setState({ lastFailure: { orderId: "o1", message: "No pudimos conectar." } });
  change({ orders: [takeOrder("o1", created)] });
  expect(desk.state.getState()).toMatchObject({ lastFailure: null, guideToPrint: { id: "o1" } });
  stop();
});
