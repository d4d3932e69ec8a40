// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import type { StoreRow } from "../../core/rules/storeRow";
import { putLocalDbRecord } from "../../local-first/localDatabase";
import { isLocallyDirtyRecord, markRestored } from "../../local-first/recordStamps";
import { openTestShop } from "../../local-first/testing/openTestShop";

/**
 * Static imports would run before this await. The modules below are imported dynamically so that
 * they load once the test shop is open.
 */
const { cloud, session } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { useCollections } = await import("../state/collections");
const { useRequests } = await import("../state/requests");
const { useSession } = await import("../state/session");
const { onEditOrderInCart } = await import("./orders");

test("an administrator opens credit that came back from a backup in the cart, and the cloud has it by then", async () => {
  const uid = session.ownerUid;
  setAccountDataOwner(uid);
  const ana = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true } as const;
  const owner = { id: uid, uid, role: "master", storeId: "s1", name: "Ana" } as const;
  // The cloud gets the store and the profile, but neither the credit nor its order. If the credit
  // is there at the end, opening the order has brought it there.
  await cloud((account) => {
    account.set("stores", "s1", { name: "La Esquina" });
    account.set("profiles", "ana", ana);
  });
  const items = [{ id: "coffee", productId: "coffee", quantity: 2 }];
  const balance = { total: 100, paidAmount: 0, remainingBalance: 100, payments: [], status: "con_saldo", items };
  // The two records point at each other: the credit names order o1, and the order names credit
  // rosa. Nothing has been paid, so of the total of 100 the whole 100 remains.
  const layaway: StoreRow = markRestored({ ...balance, id: "rosa", storeId: "s1", orderId: "o1" });
  const order: StoreRow = markRestored({ id: "o1", storeId: "s1", layawayId: "rosa", items, status: "con_saldo" });
  await putLocalDbRecord("layaways", layaway);
  await putLocalDbRecord("orders", order);
  useCollections.setState({ stores: [{ id: "s1", name: "La Esquina" }], profiles: [ana] });
  // State holds the same two rows as the device's database.
  useCollections.setState({ layaways: [layaway] as never, orders: [order] as never });
  useSession.setState({
    authUser: { uid, email: null, displayName: null, isAnonymous: false },
    currentUserData: owner,
    activeStoreId: "s1",
    selectedProfile: ana,
    isOnline: true,
  });

  await onEditOrderInCart(order);
  const opened = useRequests.getState().orderEditRequest?.transaction;
  // What opens is the credit and not a plain order: its kind is layaway, it keeps rosa as its id,
  // and o1 is still its order.
  expect(opened).toMatchObject({ transactionKind: "layaway", persistedLayawayId: "rosa", orderId: "o1" });
  // With no request the expectation above has already failed; the empty object is there for the
  // type.
  expect(isLocallyDirtyRecord(opened ?? {})).toBe(false);
  // The balance is still the full 100, so opening the credit in the cart hasn't counted as a
  // payment.
  expect(await cloud((account) => account.get("layaways", "rosa"))).toMatchObject({ remainingBalance: 100 });
});
