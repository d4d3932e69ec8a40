import { act } from "react";
import { expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { readRestaurantShift } from "./cashShift";
import { RestaurantShiftPanel } from "./RestaurantShiftPanel";

const show = prepareTestPage();
const actions = {
  onRefresh: vi.fn(async () => true),
  onOpen: vi.fn(async () => true),
  onClose: vi.fn(async () => false),
  onRecordCashMovement: vi.fn(async () => true),
};
const open = (shift: object | undefined, openOrderCount = 0) =>
  show(
    <RestaurantShiftPanel
      {...actions}
      shift={shift && readRestaurantShift(shift)}
      openOrderCount={openOrderCount}
      loading={false}
    />,
  );
const readPage = () => document.body.textContent;

test("a shift over open orders closes for a reason alone, and what was typed stays until the cloud has taken it", async () => {
  const money = { openingCash: 50_000, cashPayIn: 5_000, cashPayOut: 2_000, totals: { cashCollected: 30_000 } };
  open({ status: "open", ...money }, 1);
  click(findButton("Cerrar jornada"));
  expect(readPage()).toContain("Anótalo en «Movimiento» antes de cerrar.");
  expect(readPage()).toContain("Hay 1 pedido operativo abierto. El cierre normal está bloqueado.");
  expect(findButton("Confirmar cierre").disabled).toBe(true);
  click(find('[role="dialog"] input[type="checkbox"]'));
  const [counted, , reason] = document.querySelectorAll<HTMLInputElement>(
    '[role="dialog"] input:not([type="checkbox"])',
  );
  if (!counted || !reason) throw new Error("The form lacks a field.");
  expect(counted.value).toBe("83.000");
  insert(reason, "Sigue");
  await act(async () => findButton("Confirmar cierre").click());
  expect(actions.onClose).not.toHaveBeenCalled();
  insert(reason, " la noche");
  await act(async () => findButton("Confirmar cierre").click());
  const overrideReason = "Sigue la noche";
  expect(actions.onClose).toHaveBeenCalledWith({
    countedCash: 83_000,
    closingNote: "",
    overrideOpenOrders: true,
    overrideReason,
  });
  expect(reason.value).toBe(overrideReason);
});

test("a shift that another till has closed isn't counted a second time", () => {
  open({ status: "open" });
  click(findButton("Cerrar jornada"));
  open({ status: "closed" });
  expect(document.querySelector('[role="dialog"]')).toBeNull();
  open({ status: "open" });
  expect(document.querySelector('[role="dialog"]')).toBeNull();
});

test("whoever would open a shift that another till has opened meanwhile reads that one", () => {
  open({ status: "closed" });
  actions.onRefresh.mockClear();
  click(findButton("Abrir nueva jornada"));
  expect(actions.onRefresh).toHaveBeenCalledExactlyOnceWith({ notify: false });
  open({ status: "open" });
  expect(document.querySelector('[role="dialog"]')).toBeNull();
  findButton("Cerrar jornada");
});

test("a closed shift keeps its figures, and says what was corrected since", () => {
  const corrected = { reconciliationStatus: "required", latestExpectedCash: 28_000 };
  open({ status: "closed", expectedCash: 36_000, cashDifference: -500, ...corrected });
  expect(readPage()).toContain("Revisión requerida");
  expect(readPage()).toMatch(/cambió el efectivo esperado a \$\s28\.000/);
  expect(readPage()).toMatch(/Diferencia final-?\s?\$\s?-?500/);
  findButton("Abrir nueva jornada");
  // What wasn't read yet isn't called missing.
  open(undefined);
  expect(readPage()).not.toContain("Sin jornada");
});

test("whoever takes money out says what for", async () => {
  open({ status: "open" });
  click(findButton("Movimiento"));
  click(findButton("Salida"));
  const [amount, reason] = document.querySelectorAll<HTMLInputElement>(
    '[role="dialog"] input:not([type="checkbox"], [type="radio"])',
  );
  if (!amount || !reason) throw new Error("The form lacks a field.");
  insert(amount, "28000");
  insert(reason, "Pollo");
  expect(findButton("Registrar movimiento").disabled).toBe(true);
  click(find('[role="dialog"] label:nth-of-type(4) input[type="radio"]'));
  await act(async () => findButton("Registrar movimiento").click());
  const movement = { movementType: "pay_out", amount: 28_000, reason: "Pollo", purpose: "purchase" };
  expect(actions.onRecordCashMovement).toHaveBeenLastCalledWith(movement);
});

test("whoever puts money in can say that a purchase has left it over", async () => {
  open({ status: "open" });
  click(findButton("Movimiento"));
  const [amount, reason] = document.querySelectorAll<HTMLInputElement>('[role="dialog"] input:not([type="checkbox"])');
  if (!amount || !reason) throw new Error("The form lacks a field.");
  insert(amount, "2600");
  insert(reason, "Vuelto");
  click(find('[role="dialog"] input[type="checkbox"]'));
  await act(async () => findButton("Registrar movimiento").click());
  const movement = { movementType: "pay_in", amount: 2_600, reason: "Vuelto", purpose: "purchase" };
  expect(actions.onRecordCashMovement).toHaveBeenLastCalledWith(movement);
});

test("whoever has noted a purchase says so, and the finances don't hear of its money again", async () => {
  open({ status: "open" });
  click(findButton("Movimiento"));
  const [amount, reason] = document.querySelectorAll<HTMLInputElement>('[role="dialog"] input:not([type="checkbox"])');
  if (!amount || !reason) throw new Error("The form lacks a field.");
  insert(amount, "12000");
  insert(reason, "Harina");
  click(find('[role="dialog"] label:last-of-type input[type="checkbox"]'));
  await act(async () => findButton("Registrar movimiento").click());
  const movement = { movementType: "pay_in", amount: 12_000, reason: "Harina", isBooked: true };
  expect(actions.onRecordCashMovement).toHaveBeenCalledWith(movement);
});
