// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { act } from "react";
import { expect, test } from "vitest";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { prepareTestPage } from "../../ui/controls/testing/testPage";

const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { readInTurn } = await import("../loading/refreshCollections");
const { useCollections } = await import("../state/collections");
const { useSession } = await import("../state/session");
const { useDuplicateSaleRepair } = await import("./duplicateSales");
const show = prepareTestPage();

function Repair() {
  useDuplicateSaleRepair();
  return null;
}

test("on a new device twins are looked for once all sales and orders have been read, and not at its next start", async () => {
  const original = { id: "v1", storeId: "s1", orderNumber: "Q-7", updatedAt: "2026-03-05T10:00:00Z" };
  const copy = { ...original, id: "sale-v1", updatedAt: "2026-03-05T11:00:00Z" };
  await cloud((store) => {
    for (const sale of [original, copy]) store.set("sales", sale.id, sale);
  });
  setAccountDataOwner(session.ownerUid);
  const authUser = { uid: session.ownerUid, email: "ana@quorvi.test", displayName: "Ana", isAnonymous: false };
  const selectedProfile = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true } as const;
  useSession.setState({ authUser, selectedProfile, activeStoreId: "s1", isOnline: true });
  show(<Repair />);
  for (const name of ["sales", "orders"] as const) await act(() => readInTurn(name, "s1"));
  await expect.poll(() => useCollections.getState().sales).toHaveLength(1);
  expect(await cloud((store) => store.list("sales"))).toHaveLength(1);
});
