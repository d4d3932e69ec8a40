// @vitest-environment jsdom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { saveCurrencySettings } from "../../core/rules/money";
import { EUROS } from "../../core/rules/testing/currencies";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { MoreActionsMenu } from "../layout/MoreActionsMenu";
import { clearedCart, createPosSaleStore } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { CashReceived } from "./CashReceived";
import { ChargeButton } from "./ChargeButton";

const show = prepareTestPage();
const noShell = {} as PosShell;
beforeEach(() => void vi.useFakeTimers());
afterEach(() => localStorage.clear());

function openCash(cashDue: number) {
  const sale = createPosSaleStore();
  show(
    <PosSaleProvider sale={sale} shell={noShell}>
      <CashReceived cashDue={cashDue} />
      <MoreActionsMenu actions={[]} />
    </PosSaleProvider>,
  );
  return () => sale.getState().cashReceived;
}

function press(keys: string[], pauseMs: number): void {
  for (const key of keys) {
    act(() => void document.body.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true })));
    vi.advanceTimersByTime(pauseMs);
  }
}

test("an amount typed at the counter needs no field, and shows the change", () => {
  const readReceived = openCash(17_500);
  press([..."0020000"], 200);
  expect(readReceived()).toBe("20.000");
  expect(findButton("Recibido / devuelta$\u00a02.500").className).not.toContain("bad");
  press(["Backspace"], 200);
  expect(document.body.textContent).toContain("$\u00a0-15.500");
  press(["Escape"], 200);
  expect(readReceived()).toBe("");
  click(findButton("Recibido / devueltaAbrir"));
  expect(document.activeElement).toBe(find("input"));
});

test("where money has cents, their mark is typed with the amount", () => {
  saveCurrencySettings(EUROS);
  const readReceived = openCash(12.5);
  press([..."15,05"], 200);
  expect(document.body.textContent).toContain("€\u00a02,55");
  press(["Backspace", "Backspace", "Backspace"], 200);
  expect(readReceived()).toBe("15");
});

test("a code from a reader leaves the amount as it was", () => {
  const readReceived = openCash(17_500);
  press([..."20000"], 200);
  press([..."7702001043309", "Enter"], 10);
  expect(readReceived()).toBe("20.000");
});

test.each([
  {
    what: "belongs to the next customer's article",
    sold: [{ id: "b", name: "B", price: 2, cost: 1, quantity: 1 }],
    is: "500",
  },
  { what: "is nobody's where nothing was scanned", sold: [], is: "" },
  { what: "leaves a sale that failed as it was", sold: undefined, is: "20.000" },
])("an amount typed while a sale is being stored $what", async ({ sold, is }) => {
  const cart = [{ id: "a", name: "A", price: 1, cost: 1, quantity: 1 }];
  const sale = createPosSaleStore({ cart, cashReceived: "20.000", isProcessing: true });
  show(
    <PosSaleProvider sale={sale} shell={createTestShell({})}>
      <CashReceived cashDue={17_500} />
      <ChargeButton />
    </PosSaleProvider>,
  );
  press([..."500"], 200);
  await act(async () => sale.setState(sold ? { ...clearedCart, cart: sold } : { isProcessing: false }));
  expect(sale.getState().cashReceived).toBe(is);
});

test("Escape closes an open menu before it takes the amount away", () => {
  const readReceived = openCash(17_500);
  press([..."20000"], 200);
  click(findButton("Mas acciones de venta"));
  press(["Escape"], 200);
  expect(document.querySelector("fieldset")).toBe(null);
  expect(readReceived()).toBe("20.000");
  press(["Escape"], 200);
  expect(readReceived()).toBe("");
});
