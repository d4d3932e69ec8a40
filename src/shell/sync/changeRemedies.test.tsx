/*
 * Tests what happens to a refused restaurant ticket, against an IndexedDB held in memory. That
 * import stands first so the database exists before the modules that use it load. One test goes
 * through the rendered buttons, the other calls renewRefused directly, and both judge the result
 * by reading the stored operation again.
 */
import "fake-indexeddb/auto";
import { act } from "react";
import { expect, test, vi } from "vitest";
import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { createOperation } from "../../local-first/testing/createOperation";
import { findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { ChangeRemedies } from "./ChangeRemedies";
import { renewRefused } from "./refusedChanges";

// Replaces the real outbox handlers with none, so a sync started along the way has nothing to send
// with.
vi.mock("../outboxHandlers", () => ({ outboxHandlers: [] }));

const show = prepareTestPage();

test("a ticket that the kitchen refused can be dropped by who has taken it down anew: sent later, it would be cooked twice", async () => {
  const payload = { kind: "waiter_create_order" };
  const ticket = createOperation({ entityType: "restaurant_order", status: "conflict", payload });
  // The dismissal is given only the mutation id, so the ticket has to be in the outbox and not
  // just in the props.
  await putLocalDbRecord("outbox", ticket);
  show(<ChangeRemedies operation={ticket} isOnline />);
  findButton("Volver a enviar");
  await act(async () => {
    findButton("Entendido").click();
    const read = () => getLocalDbRecord("outbox", ticket.clientMutationId);
    await vi.waitFor(async () => expect(await read()).toMatchObject({ status: "discarded" }));
  });
});

test("a refused ticket that is sent again goes to whoever sits at its table now", async () => {
  const callablePayload = { tableId: "t1", takenAt: "2026-03-01T23:58:00.000Z", accountId: "closed" };
  const payload = { kind: "waiter_create_order", callablePayload };
  const ticket = createOperation({ entityType: "restaurant_order", status: "conflict", payload });
  await putLocalDbRecord("outbox", ticket);
  // Taken before the call, so a renewed takenAt can't be earlier. ISO times in UTC sort as text in
  // order of time, and the same millisecond is allowed.
  const pressedAt = new Date().toISOString();
  await renewRefused(ticket);
  const sent = await getLocalDbRecord<typeof ticket>("outbox", ticket.clientMutationId);
  expect(sent).toMatchObject({ status: "pending", payload: { callablePayload: { tableId: "t1", accountId: "" } } });
  const { takenAt } = toFields(sent?.payload.callablePayload);
  expect(toText(takenAt) >= pressedAt).toBe(true);
});
