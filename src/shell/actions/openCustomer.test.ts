/*
 * Checks the way to a customer's page and back by calling the actions and then reading the
 * navigation, request and notice states they leave behind. Those states are shared by all the
 * tests here, so each test starts from a reset one, signed in as the owner and on the finances
 * tab.
 */
import { beforeEach, expect, test } from "vitest";
import { useNotices } from "../services/notices";
import { setActiveTab, useNavigation } from "../state/navigation";
import { useRequests } from "../state/requests";
import { useSession } from "../state/session";
import { openCustomerInCrm, returnFromCustomerView } from "./openCustomer";
import { openProfile } from "./openProfile";

beforeEach(() => {
  useRequests.setState(useRequests.getInitialState());
  useNotices.setState({ notification: null });
  useSession.setState({ selectedProfile: { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true } });
  setActiveTab("finances");
});

/**
 * `createCustomerFocus` gives an empty text for each field that no source has, so a case only
 * needs to name the fields it expects filled.
 */
const nobody = { id: "", name: "", document: "", phone: "", email: "" };

// The first record's id "v1" must not pass for a customer's: with no name, document, phone or
// email of its own, the record isn't a source, and only " 300 " is left, trimmed. In the second,
// the order's own "Marta R." comes before the copy's "Marta", while id and email come from the
// copy. In the third, the name makes the record itself the customer, so its id counts.
test.each([
  { from: "a sale that notes a phone", record: { id: "v1", customerPhone: " 300 " }, focus: { phone: "300" } },
  {
    from: "an order with a copy of the customer",
    record: { id: "o1", customerName: "Marta R.", customerSnapshot: { id: "c1", name: "Marta", email: "M@Correo.co" } },
    focus: { id: "c1", name: "Marta R.", email: "m@correo.co" },
  },
  { from: "the customer", record: { id: "c1", name: "Marta" }, focus: { id: "c1", name: "Marta" } },
])("from $from one gets to the customer's page", ({ record, focus }) => {
  openCustomerInCrm(record);
  expect(useRequests.getState().customerFocus).toEqual({ ...nobody, ...focus, nonce: expect.any(Number) });
  expect(useNavigation.getState().activeTab).toBe("crm");
});

test("a sale without a customer says so and stays open", () => {
  // Neither the id nor the total names a customer, so the action stops before it stores the return
  // context. That is why there is no way back afterwards.
  openCustomerInCrm({ id: "v1", total: 5_000, returnContext: { tab: "finances" } });
  expect(useNotices.getState().notification?.msg).toBe("Este registro no tiene cliente asociado.");
  expect(useNavigation.getState().activeTab).toBe("finances");
  expect(returnFromCustomerView()).toBe(false);
});

// `as const` keeps `restored` a literal key, so that it can index the requests below.
test.each([
  { tab: "finances", detail: { saleDetail: { id: "v1" } }, restored: "restoreSaleDetail" },
  { tab: "orders", detail: { orderDetail: { id: "v1" } }, restored: "restoreOrderDetail" },
] as const)("the way back from a customer leads to the open detail in $tab, once", ({ tab, detail, restored }) => {
  openCustomerInCrm({ customerId: "c1", returnContext: { tab, ...detail } });
  expect(returnFromCustomerView()).toBe(true);
  expect(useNavigation.getState().activeTab).toBe(tab);
  const requests = useRequests.getState();
  expect(requests[restored]).toEqual({ id: "v1", restoreNonce: expect.any(Number) });
  expect(requests.customerFocus).toBeNull();
  // The first return cleared the context, so a second one finds nothing to go back to.
  expect(returnFromCustomerView()).toBe(false);
});

test("whoever takes the till over isn't led back to where somebody else came from", () => {
  useSession.setState({ trustedProfileId: "ana" });
  openCustomerInCrm({ customerId: "c1", returnContext: { tab: "finances" } });
  // Leo's id differs from the selected profile's. Both the focus and the return context go, but
  // the customer's tab stays open.
  openProfile({ id: "leo", storeId: "s1", name: "Leo", role: "sales" });
  expect(useRequests.getState().customerFocus).toBeNull();
  expect(returnFromCustomerView()).toBe(false);
  expect(useNavigation.getState().activeTab).toBe("crm");
});
