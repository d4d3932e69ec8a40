import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { cacheStoreScopedRecords } from "../../local-first/recordCache";
import { showDeviceList } from "../loading/deviceLists";
import { useCollections } from "../state/collections";
import { findTransferAccount } from "./creditPayments";

const day = (date: number) => `2026-03-0${date}T09:00:00.000Z`;
const bank = { id: "nequi", type: "payment_wallet", name: "Nequi", createdAt: day(2) };
const transfer = { id: "sale", paymentMethod: "Transferencia", financeWalletId: "transfer_general" };

test.each([
  { what: "before the owner created the store's only bank", createdAt: day(1), account: "Nequi" },
  { what: "beside that bank", createdAt: day(3), account: "Transferencia general" },
])("if the last transfer was taken $what, credit is paid to $account", async ({ createdAt, account }) => {
  const storeId = `s${createdAt}`;
  const readAccount = () => findTransferAccount(useCollections.getState(), storeId).name;
  await cacheStoreScopedRecords("finances", storeId, [{ ...bank, storeId }]);
  await cacheStoreScopedRecords("sales", storeId, [{ ...transfer, storeId, createdAt }]);
  await showDeviceList("finances", storeId);
  expect(readAccount()).toBe("Transferencia general");
  await showDeviceList("sales", storeId);
  expect(readAccount()).toBe(account);
});
