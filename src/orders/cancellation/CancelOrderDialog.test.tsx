import { act } from "react";
import { expect, test, vi } from "vitest";
import type { StoreRow } from "../../core/rules/storeRow";
import { createTestShell } from "../../pos/testing/posShell";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { OrderRow } from "../list/orderRow";
import { CancelOrderDialog } from "./CancelOrderDialog";

const show = prepareTestPage();

const cancel = () => act(async () => findButton("Anular").click());

/** Opened for an order that has become another one since. */
function open(current: StoreRow) {
  const onClose = vi.fn();
  const showNotification = vi.fn();
  const data = { orders: [current] };
  const shell = createTestShell({ data, settings: { isOnline: false }, actions: { showNotification } });
  show(<CancelOrderDialog entry={new OrderRow("order", { id: "o" }).entry} shell={shell} onClose={onClose} />);
  return { onClose, showNotification };
}

test("what is wrong leaves the dialog open, and a guide that was made meanwhile asks to be read about", async () => {
  const { onClose, showNotification } = open({ id: "o", shipping: { envios99: { guideNumber: "77" } } });
  expect(find("[data-quorvi-modal-body]").textContent).toContain("Guía 99Envios asociada");
  await cancel();
  expect(showNotification).toHaveBeenCalledWith("La anulacion necesita justificacion.", "error");
  expect(onClose).not.toHaveBeenCalled();
  click(findButton("Cancelar"));
  expect(onClose).toHaveBeenCalledOnce();
});

test("an order that has yet to reach the cloud closes it", async () => {
  const { onClose } = open({ id: "o", localFirst: { pendingSync: true, status: "pending" } });
  await cancel();
  expect(onClose).toHaveBeenCalledOnce();
});
