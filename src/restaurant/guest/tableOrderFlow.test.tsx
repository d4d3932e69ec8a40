/*
 * Plays a guest's order at a table through in a test page, with mock callbacks in place of the
 * restaurant's services. The helper open renders the flow and returns its mocks, press clicks a
 * button by its text and waits for the outcome, and the expectations read the page's text and the
 * mocks' calls. The presses in a test build on each other, as the flow keeps its state between
 * them, so their order matters.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import RestaurantTableOrderFlow, { type TableOrderFlowProps } from "./RestaurantTableOrderFlow";
import type { TableSessionContext } from "./tableSession";
import type { TableDish } from "./useTableOrder";

const show = prepareTestPage();
const soup: TableDish = {
  cartKey: "soup",
  name: "Ajiaco",
  variantName: "Grande",
  addonNames: ["Arroz", "Aguacate"],
  price: 20_000,
  quantity: 2,
  stock: 4,
  sharedItem: false,
};
/**
 * One of the three guests is still choosing, so an order can't be created before a refresh reports
 * a third.
 */
const round: TableSessionContext = { tableSessionId: "v1", roundId: "r1", joinedCount: 3, readyCount: 2 };

/**
 * The changes are spread last and win over the defaults. The returned mocks are still the default
 * ones, so a test that replaces a callback and wants to check its calls has to keep its own
 * reference.
 */
function open(changes: Partial<TableOrderFlowProps<TableDish>> = {}) {
  // The refresh answers with readyCount alone. The flow has to merge that into the session it
  // knows, or the joined count of 3 would be lost.
  const calls = {
    onFinalize: vi.fn(async () => round),
    onRefreshSession: vi.fn(async (): Promise<Partial<TableSessionContext>> => ({ readyCount: 3 })),
    onCreateOrder: vi.fn(async () => ({ orderId: "order-1" })),
    onWithdraw: vi.fn(async () => {}),
    onLeave: vi.fn(async () => {}),
    onServiceRequest: vi.fn(async () => {}),
    onStartNewRound: vi.fn(),
    onOpenItem: vi.fn(),
    onSetItemQuantity: vi.fn(),
    onToggleSharedItem: vi.fn(),
  };
  const props = { items: [soup], sessionContext: round, ...calls };
  show(<RestaurantTableOrderFlow {...props} {...changes} />);
  return calls;
}

/**
 * Reads the whole body, because the dialogs lie outside the flow's own element.
 */
const readText = () => document.body.textContent ?? "";
async function press(name: string): Promise<void> {
  click(findButton(name));
  // Lets the callbacks' promises settle and React render the result; without it the next
  // expectation would read the page too early.
  await act(async () => {});
}

test("a check of one's own needs a name, and two presses finalize once", async () => {
  const { onFinalize } = open();
  // textContent joins neighbouring elements without a space, hence "Aguacate2". The amount has a
  // no-break space after its sign, and the total is 2 × 20.000.
  expect(readText()).toContain("Grande · Arroz, Aguacate2 × $\u00a020.000");
  expect(readText()).toContain("Total de tu elección$\u00a040.000");
  click(find("[role=switch]"));
  insert(find<HTMLInputElement>("#restaurant-table-guest-name"), "  ");
  await press("Finalizar mi elección");
  expect(readText()).toContain("Escribe tu nombre para identificar la cuenta separada.");
  expect(onFinalize).not.toHaveBeenCalled();
  insert(find<HTMLInputElement>("#restaurant-table-guest-name"), " Ana ");
  // Held in a variable because its text changes while it finalizes. Both clicks come before the
  // wait, so the second meets an action that is still running and must not add a call.
  const button = findButton("Finalizar mi elección");
  click(button);
  click(button);
  await act(async () => {});
  expect(onFinalize.mock.calls).toEqual([[{ billingMode: "separate", guestName: "Ana", items: [soup] }]]);
});

test("an order waits for all at the table, and then has its number", async () => {
  const { onCreateOrder, onStartNewRound } = open();
  await press("Finalizar mi elección");
  expect(readText()).toContain("2 de 3 comensales finalizaron");
  await press("Crear orden");
  // 3 joined less 2 ready leaves 1, and the order isn't sent.
  expect(readText()).toContain("Hay 1 dispositivo unido que todavía no finalizó.");
  expect(onCreateOrder).not.toHaveBeenCalled();
  await press("Seguir esperando");
  await press("Actualizar mesa");
  expect(readText()).toContain("3 de 3 comensales finalizaron");
  await press("Crear orden");
  // The answer has no orderNumber, so the orderId is shown.
  expect(readText()).toContain("Orden enviada a preparaciónorder-1");
  await press("Hacer otro pedido");
  expect(onStartNewRound).toHaveBeenCalledOnce();
  expect(readText()).not.toContain("Tu elección está lista");
});

test("a guest's next order is on their own check, too, also when they have looked at the menu meanwhile", async () => {
  // Everyone is ready as soon as this guest finalizes, so the presses below need no refresh before
  // the order is created.
  const onFinalize = vi.fn(async () => ({ ...round, readyCount: 3 }));
  const onCheckChange = vi.fn();
  open({ onFinalize, onCheckChange });
  click(find("[role=switch]"));
  insert(find<HTMLInputElement>("#restaurant-table-guest-name"), "Leo");
  // The round ends with a second finalize, for which nobody touches the switch or the name again.
  for (const next of ["Finalizar mi elección", "Crear orden", "Hacer otro pedido", "Finalizar mi elección"]) {
    await press(next);
  }
  const ofLeo = { billingMode: "separate", guestName: "Leo", items: [soup] };
  expect(onFinalize).toHaveBeenCalledTimes(2);
  expect(onFinalize).toHaveBeenLastCalledWith(ofLeo);

  // Removes the flow and its state. What onCheckChange last reported goes back in as check, as it
  // would from a caller that remembers it.
  show(null);
  const reopened = open({ check: onCheckChange.mock.lastCall?.[0] });
  await press("Finalizar mi elección");
  expect(reopened.onFinalize).toHaveBeenCalledWith(ofLeo);
});

test("nobody orders for a table of unknown size; another guest's order shows here, too", async () => {
  // 0 of 0 must not pass for a table where everyone is ready.
  const nobody = { ...round, joinedCount: 0, readyCount: 0 };
  const { onCreateOrder } = open({
    onFinalize: async () => nobody,
    onRefreshSession: async () => ({ orderNumber: "R-7" }),
  });
  await press("Finalizar mi elección");
  expect(readText()).toContain("0 de — comensales finalizaron");
  await press("Crear orden");
  expect(onCreateOrder).not.toHaveBeenCalled();
  await press("Seguir esperando");
  await press("Actualizar mesa");
  // An orderNumber in a refresh is enough: this guest sees the sent order without having created
  // it.
  expect(readText()).toContain("Orden enviada a preparaciónR-7");
});

test("a choice goes back to its guest; whoever leaves scans the code again before they choose", async () => {
  const { onFinalize, onWithdraw } = open();
  await press("Finalizar mi elección");
  await press("Editar mi elección");
  expect(onWithdraw).toHaveBeenCalledWith(round);
  await press("Finalizar mi elección");
  await press("Salir de la ronda");
  expect(readText()).toContain("Saliste de esta ronda.");
  // Leaving ends the session here, and the service buttons go with it.
  expect(readText()).not.toContain("¿Necesitas atención en la mesa?");
  await press("Finalizar mi elección");
  // Two calls came from the earlier presses; the one after leaving adds none.
  expect(onFinalize).toHaveBeenCalledTimes(2);
});

test("what fails says why, and can be tried again; help is on its way once the restaurant knows", async () => {
  // The first failure carries a message, which the guest sees as it is. Then the answer is empty,
  // which doesn't confirm the choice either and gives the general text.
  const onFinalize = vi.fn().mockRejectedValueOnce(new Error("Ya no alcanza para Ajiaco.")).mockResolvedValue({});
  const { onServiceRequest } = open({ onFinalize });
  await press("Finalizar mi elección");
  expect(readText()).toContain("Ya no alcanza para Ajiaco.");
  await press("Finalizar mi elección");
  expect(readText()).toContain("No fue posible confirmar tu elección. Intenta nuevamente.");
  await press("Solicitar cuenta");
  // The failed attempts leave the session alone, so the request still carries the round that was
  // passed in.
  expect(onServiceRequest).toHaveBeenCalledWith(round, "check");
  expect(readText()).toContain("El restaurante recibió tu solicitud de cuenta.");
});

test("a choice that waited too long goes back to its guest", async () => {
  // isReady: false in a refresh takes back the finalized state, so the guest can finalize again,
  // which makes the second call.
  const { onFinalize } = open({ onRefreshSession: async () => ({ isReady: false }) });
  await press("Finalizar mi elección");
  await press("Actualizar mesa");
  expect(readText()).toContain("Nadie envió tu elección a tiempo y ya no cuenta.");
  await press("Finalizar mi elección");
  expect(onFinalize).toHaveBeenCalledTimes(2);
});
