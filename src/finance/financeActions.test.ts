/*
 * Checks, against an in-memory IndexedDB, that saving a corrected account touches only what its
 * window changed, both on the device and in the change queued for the cloud.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { getLocalDbRecord, putLocalDbRecord } from "../local-first/localDatabase";
import { listOutboxOperations } from "../local-first/outbox";
import { createFinanceActions } from "./financeActions";

const { persistFinanceLocalFirst } = createFinanceActions({
  beginLocalChange: () => ({ storeId: "s1", author: {}, show() {} }),
  sendNow: vi.fn(),
});

test("a balance that another device has given the account while its window was open here stays", async () => {
  const shown = { id: "nequi", storeId: "s1", type: "payment_wallet", walletName: "Nequi" };
  await putLocalDbRecord("finances", { ...shown, openingBalance: 200_000 });
  // The window had shown no opening balance and now sends 0. That must not count as a change, or
  // it would wipe out the 200,000 stored meanwhile.
  await persistFinanceLocalFirst({ ...shown, walletName: "Nequi de Ana", openingBalance: 0 }, shown);
  const account = { ...shown, walletName: "Nequi de Ana", openingBalance: 200_000 };
  expect(await getLocalDbRecord("finances", "nequi")).toMatchObject(account);
  const [change] = await listOutboxOperations();
  expect(change?.payload.finance).toMatchObject({ id: "nequi", walletName: "Nequi de Ana" });
  expect(change?.payload.finance).not.toHaveProperty("openingBalance");
});
