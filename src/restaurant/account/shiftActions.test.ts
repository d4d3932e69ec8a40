import { beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { noFigures, type RestaurantFigures } from "../reports/restaurantFigures";
import { createShiftActions } from "./shiftActions";

const client = vi.hoisted(() => ({
  restaurantShiftGetCurrent: vi.fn(),
  restaurantShiftClose: vi.fn(),
  restaurantShiftRecordCashMovement: vi.fn(),
}));
vi.mock("../../core/backend/backendClients", () => ({ restaurantClient: client }));

const shift = { id: "night", status: "open", openingCash: 50_000, expectedCash: 50_000, revision: 3 };
const purchase = { movementType: "pay_out", amount: 20_000, reason: "Hielo" } as const;

function openDrawer() {
  const figures = createStore<RestaurantFigures>(() => noFigures);
  const notices: unknown[][] = [];
  const [onChangeRefused, place] = [vi.fn(), { visit: "fogon" }];
  const actions = createShiftActions(figures, {
    getPlace: () => ({ ownerUid: "owner", storeId: "s1", profileId: "till", profileName: "Rosa", userId: "u" }),
    getVisit: () => place.visit,
    isOnline: () => true,
    showNotification: (...notice) => void notices.push(notice),
    onChangeRefused,
  });
  return { ...actions, figures, notices, onChangeRefused, place };
}

beforeEach(() => {
  vi.resetAllMocks();
  client.restaurantShiftGetCurrent.mockResolvedValue({ shift });
});

test("money that was taken out is noted once, however often its answer is lost", async () => {
  const { onRefresh, onRecordCashMovement, notices } = openDrawer();
  await onRefresh({ notify: false });
  const lost = Object.assign(new Error("gone"), { code: "functions/unavailable" });
  client.restaurantShiftRecordCashMovement.mockRejectedValueOnce(lost).mockResolvedValue({ shift });
  expect(await onRecordCashMovement(purchase)).toBe(false);
  expect(notices).toMatchObject([[expect.stringContaining("no se repite"), "error"]]);
  expect(await onRecordCashMovement(purchase)).toBe(true);
  await onRecordCashMovement(purchase);
  const [first, again, next] = client.restaurantShiftRecordCashMovement.mock.calls.map(([{ actionId }]) => actionId);
  expect(again).toBe(first);
  expect(next).not.toBe(first);
});

test("the same purchase again is a second one, once the drawer shows the first", async () => {
  const { onRefresh, onRecordCashMovement } = openDrawer();
  await onRefresh({ notify: false });
  const lost = Object.assign(new Error("gone"), { code: "functions/unavailable" });
  client.restaurantShiftRecordCashMovement.mockRejectedValue(lost);
  await onRecordCashMovement(purchase);
  client.restaurantShiftGetCurrent.mockResolvedValue({ shift: { ...shift, cashPayOut: 20_000, revision: 4 } });
  await onRefresh({ notify: false });
  await onRecordCashMovement(purchase);
  const [first, next] = client.restaurantShiftRecordCashMovement.mock.calls.map(([{ actionId }]) => actionId);
  expect(next).not.toBe(first);
});

test("a count that the drawer has overtaken is refused, and shows what is expected by now", async () => {
  const { onRefresh, onClose, figures, notices, onChangeRefused } = openDrawer();
  await onRefresh({ notify: false });
  const closing = { countedCash: 50_000, closingNote: "", overrideOpenOrders: false, overrideReason: "" };
  client.restaurantShiftClose.mockRejectedValueOnce(new Error("El efectivo esperado cambió"));
  client.restaurantShiftGetCurrent.mockResolvedValue({ shift: { ...shift, expectedCash: 68_000, revision: 4 } });
  expect(await onClose(closing)).toBe(false);
  expect(figures.getState()).toMatchObject({ shift: { expectedCash: 68_000 }, isShiftBusy: false });
  expect(onChangeRefused).toHaveBeenCalled();

  const closed = { ...shift, status: "closed", cashDifference: -500 };
  client.restaurantShiftClose.mockResolvedValueOnce({ shift: closed });
  expect(await onClose({ ...closing, countedCash: 67_500 })).toBe(true);
  expect(client.restaurantShiftClose.mock.calls.map(([{ expectedRevision }]) => expectedRevision)).toEqual([3, 4]);
  expect(notices.at(-1)).toEqual([expect.stringMatching(/^Jornada cerrada. Diferencia: .*500/), "info"]);
});

test("an answer for another restaurant than the open one is dropped", async () => {
  const { onRefresh, figures, notices, place } = openDrawer();
  const reading = onRefresh();
  place.visit = "terrace";
  figures.setState(noFigures);
  await reading;
  expect(figures.getState()).toEqual(noFigures);
  expect(notices).toEqual([]);
});
