import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { listOutboxOperations } from "../../local-first/outbox";
import { markRestored } from "../../local-first/recordStamps";
import { keepDebtMoney, shareOldDebtMoney } from "./debtMoney";

vi.mock("../sync/outboxSync", () => ({ requestOutboxSync: vi.fn() }));

test("what payments of debts had moved on this device alone goes to the others once, without the closed year", async () => {
  const payment = { storeId: "s1", type: "profit", debtId: "bank", amount: 100, localOnly: true };
  const [closed, open] = ["2025-12-20T10:00:00.000Z", "2026-01-10T10:00:00.000Z"];
  await putLocalDbRecord("finances", { ...payment, id: "closed", createdAt: closed });
  await putLocalDbRecord("finances", { ...payment, id: "open", createdAt: open });
  await putLocalDbRecord("finances", markRestored({ ...payment, id: "from a backup", createdAt: open }));
  for (const _ of ["now", "and once more"]) await shareOldDebtMoney("s1", "2025-12-31T20:00:00.000Z");
  expect((await listOutboxOperations()).map(({ entityId }) => entityId)).toEqual(["open"]);
  expect(await getLocalDbRecord("finances", "open")).toMatchObject({ amount: 100, createdAt: open, localOnly: false });
  expect(await getLocalDbRecord("finances", "closed")).toBeNull();
  expect(await getLocalDbRecord("finances", "from a backup")).toMatchObject({ localOnly: true });
});

test("what changes of a payment that an older version kept on this device can be read by the others", async () => {
  const payment = { id: "corrected", storeId: "s1", type: "profit", debtId: "bank", amount: 100, localOnly: true };
  await keepDebtMoney("s1", ["bank"], { saved: [payment], removed: [] });
  const sent = (await listOutboxOperations()).find(({ entityId }) => entityId === "corrected");
  expect(sent?.payload).toMatchObject({ finance: { amount: 100, localOnly: false } });
});
