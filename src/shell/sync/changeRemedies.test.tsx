import "fake-indexeddb/auto";
import { act } from "react";
import { expect, test, vi } from "vitest";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { createOperation } from "../../local-first/testing/createOperation";
import { findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { ChangeRemedies } from "./ChangeRemedies";

vi.mock("../outboxHandlers", () => ({ outboxHandlers: [] }));

const show = prepareTestPage();

test("a ticket that the kitchen refused can be dropped by who has taken it down anew: sent later, it would be cooked twice", async () => {
  const payload = { kind: "waiter_create_order" };
  const ticket = createOperation({ entityType: "restaurant_order", status: "conflict", payload });
  await putLocalDbRecord("outbox", ticket);
  show(<ChangeRemedies operation={ticket} isOnline />);
  findButton("Volver a enviar");
  await act(async () => {
    findButton("Entendido").click();
    const read = () => getLocalDbRecord("outbox", ticket.clientMutationId);
    await vi.waitFor(async () => expect(await read()).toMatchObject({ status: "discarded" }));
  });
});
