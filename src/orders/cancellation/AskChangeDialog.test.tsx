/*
 * Presses the dialog's buttons on a test page and checks which request reaches the mocked
 * `askForAdjustment` and whether the dialog closes. The mock answers `true`, so a request that
 * gets through also closes the dialog. One mock serves the whole file, and its recorded calls have
 * to be kept apart between cases.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { askForAdjustment } from "../../pos/commit/corrections/adjustmentRequest";
import { createTestShell } from "../../pos/testing/posShell";
import { find, findButton, insert, prepareTestPage, type TextField } from "../../ui/controls/testing/testPage";
import { OrderRow } from "../list/orderRow";
import { AskChangeDialog } from "./AskChangeDialog";

// Vitest lifts this call above the imports, so the dialog itself also gets the mock and nothing is
// sent.
vi.mock("../../pos/commit/corrections/adjustmentRequest", () => ({ askForAdjustment: vi.fn(async () => true) }));

const show = prepareTestPage();

test.each([
  { opened: "delete", press: "Pedir eliminación", requestedAction: "delete" },
  // Whoever came to have it deleted, and to sell another size.
  { opened: "delete", press: "Pedir edición", requestedAction: "edit" },
  { opened: "edit", press: "Pedir edición", requestedAction: "edit" },
] as const)("opened to $opened a sale, «$press» asks for that", async ({ opened, press, requestedAction }) => {
  const sale = { id: "v1", total: 60_000 };
  const shell = createTestShell({ data: { allSales: [sale] } });
  const { entry } = new OrderRow("sale", sale);
  const onClose = vi.fn();
  show(<AskChangeDialog entry={entry} requestedAction={opened} shell={shell} isEditable onClose={onClose} />);
  act(() => insert(find<TextField>("textarea"), "Se lleva la M"));
  await act(async () => findButton(press).click());
  // The id is generated anew for each dialog, so its type is all that can be checked. The
  // transaction is the sale from `allSales`, without the additional fields of the list entry.
  const request = { id: expect.any(String), transaction: sale, requestedAction, observation: "Se lleva la M" };
  expect(askForAdjustment).toHaveBeenLastCalledWith(shell, request);
  expect(onClose).toHaveBeenCalledOnce();
});

test("whoever thinks better of it leaves by the button that cancels everywhere", () => {
  const { entry } = new OrderRow("sale", { id: "v1", total: 60_000 });
  const onClose = vi.fn();
  show(
    <AskChangeDialog entry={entry} requestedAction="delete" shell={createTestShell()} isEditable onClose={onClose} />,
  );
  // Drops the calls recorded for the cases above, which would otherwise count against the last
  // check.
  vi.mocked(askForAdjustment).mockClear();
  act(() => findButton("Cancelar").click());
  expect(onClose).toHaveBeenCalledOnce();
  expect(askForAdjustment).not.toHaveBeenCalled();
});
