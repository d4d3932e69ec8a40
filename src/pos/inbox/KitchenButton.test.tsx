/*
 * Renders a real inbox row in restaurant mode and sends its order to the kitchen, with only the
 * backend client mocked. Both cases press the same button; the delivery then has to pass through
 * the dialog before anything is sent. In the end the test checks what reached the backend and that
 * the shell was told the order is gone.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { find, findButton, insert, prepareTestPage, type TextField } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { InboxRow } from "./InboxRow";

const restaurantOrderSendFromInbox = vi.fn(async () => ({}));
vi.mock("../../core/backend/backendClients", () => ({ restaurantClient: { restaurantOrderSendFromInbox } }));

const show = prepareTestPage();
/**
 * An empty `confirmingId` means that no transfer is being confirmed, so the kitchen button is
 * enabled.
 */
const row = { nowMs: 0, isHighlighted: false, rowCount: 1, confirmingId: "", onConfirm: vi.fn(), onDelete: vi.fn() };

// An empty `agreed` stands for a case without a dialog: the block that fills in the form is
// skipped.
test.each([
  { what: "a pickup goes to the kitchen at once", order: { serviceChannel: "pickup" }, agreed: {} },
  {
    what: "a delivery that nobody has priced goes there once its price is agreed on",
    order: { serviceChannel: "delivery", awaitsDeliveryPrice: true, total: 20_000 },
    agreed: { address: "Calle 60 # 13-20", deliveryFee: 7_000 },
  },
])("$what", async ({ order, agreed }) => {
  const onCatalogOrderDeleted = vi.fn();
  const shell = createTestShell({ settings: { restaurantMode: true }, actions: { onCatalogOrderDeleted } });
  show(
    <PosSaleProvider sale={createPosSaleStore()} shell={shell}>
      <InboxRow order={{ id: "o1", ...order }} {...row} />
    </PosSaleProvider>,
  );
  // Nobody charges it at the counter by mistake: it would never be cooked.
  expect(document.body.textContent).not.toMatch(/Cargar a caja|Editar/);
  await act(async () => findButton("Enviar a cocina").click());
  if (agreed.address) {
    // The order of the fields matters here: the dialog renders the address first and the fee
    // second.
    const [address, fee] = [...document.querySelectorAll<TextField>("form input")];
    if (address) insert(address, agreed.address);
    if (fee) insert(fee, "7000");
    // The total follows the typing, before anything is submitted: 20.000 for the order and 7.000
    // for the delivery.
    expect(document.body.textContent).toContain("27.000");
    await act(async () => find("form [type=submit]").click());
  }
  // Comparing the whole list of calls also proves that the order was reported once and not twice.
  expect(onCatalogOrderDeleted.mock.calls).toEqual([["o1"]]);
  expect(restaurantOrderSendFromInbox).toHaveBeenLastCalledWith(expect.objectContaining({ orderId: "o1", ...agreed }));
});
