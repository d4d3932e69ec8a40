/*
 * Opens a counter with an order request, as a visit to the page would, and checks whether the
 * order reaches the cart. The hook's memory of the answered request lies outside the components,
 * so it lasts from one visit to the next.
 */
import { act } from "react";
import { expect, test } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import type { PosData } from "../sale/posShell";
import { createTestShell } from "../testing/posShell";
import { PosSaleProvider } from "./PosSaleProvider";
import { useOrderEditRequest } from "./useOrderEditRequest";

const show = prepareTestPage();

function Counter() {
  useOrderEditRequest();
  return null;
}

test("an order that another page asks for is loaded once, also when somebody looks at other pages meanwhile", () => {
  const order = { id: "o1", transactionKind: "order", items: [{ name: "Jabón", price: 3_000, quantity: 2 }] };
  const sale = createPosSaleStore();
  // A new key makes React mount everything again, so the effect runs afresh at each visit.
  let visits = 0;
  const open = (orderEditRequest: PosData["orderEditRequest"]) =>
    show(
      <PosSaleProvider key={++visits} sale={sale} shell={createTestShell({ data: { orderEditRequest } })}>
        <Counter />
      </PosSaleProvider>,
    );
  open({ requestedAt: "10:00", order });
  expect(sale.getState()).toMatchObject({ cart: [{ name: "Jabón" }], editingLayaway: { id: "o1" } });
  act(() => sale.setState({ cart: [] }));
  open({ requestedAt: "10:00", order });
  expect(sale.getState().cart).toEqual([]);
  // The time is part of what identifies a request: the same order asked for at 10:05 is a new one.
  open({ requestedAt: "10:05", order });
  expect(sale.getState().cart).toHaveLength(1);

  // While a sale is charged, the effect returns before it notes the request as answered, so it can
  // still load later.
  act(() => sale.setState({ cart: [], isProcessing: true }));
  open({ requestedAt: "10:10", order });
  expect(sale.getState().cart).toEqual([]);
  // The cloud may have the sale of the customer before it, and only this cart can ask again.
  const identity = { mark: "m1", orderNumber: "QV-6", startedAt: "10:09", isUnanswered: true };
  act(() => sale.setState({ isProcessing: false, identity }));
  expect(sale.getState().cart).toEqual([]);
  // The effect follows isProcessing and not the identity, so it takes another change of that flag
  // to try again.
  act(() => sale.setState({ isProcessing: true }));
  act(() => sale.setState({ isProcessing: false, identity: null }));
  expect(sale.getState().cart).toHaveLength(1);
});
