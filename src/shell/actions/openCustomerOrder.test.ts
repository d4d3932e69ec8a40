/*
 * Checks that opening an order from a customer's page leaves the requests needed to get back
 * there, and that a restaurant refuses a profile without the right permission. The tests set the
 * session and collections directly and read the outcome from the shared states.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { useNotices } from "../services/notices";
import { useCollections } from "../state/collections";
import { setActiveTab, useNavigation } from "../state/navigation";
import { useRequests } from "../state/requests";
import { useSession } from "../state/session";
import { openCustomerOrder } from "./openCustomerOrder";

// Vitest hoists this above the imports, so the action under test gets the stub and no real refresh
// runs.
vi.mock("./restaurantOperations", () => ({ refreshRestaurantOperations: vi.fn() }));

/**
 * The spaces, the capitals and the two different names are deliberate: they show what is cleaned
 * and which source wins.
 */
const order = {
  id: "o1",
  customerName: " Marta ",
  customerPhone: "300",
  customerSnapshot: { name: "M.", email: "Marta@Correo.co " },
};

beforeEach(() => {
  const ana = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true } as const;
  useSession.setState({ activeStoreId: "s1", selectedProfile: ana });
  useCollections.setState({ stores: [{ id: "s1" }] });
  setActiveTab("crm");
});

test("an order opens with the way back to its customer, until another store does", () => {
  // The customer passed in comes first: phone "311" beats the order's "300". The name is missing
  // there, so the order's " Marta " is used, trimmed, ahead of the copy's "M.". Only the copy has
  // an email.
  openCustomerOrder(order, { id: "c1", phone: "311" });
  const { customerFocus, restoreOrderDetail } = useRequests.getState();
  const marta = { id: "c1", name: "Marta", document: "", phone: "311", email: "marta@correo.co" };
  expect(customerFocus).toEqual({ ...marta, nonce: expect.any(Number) });
  expect(restoreOrderDetail).toMatchObject({ id: "o1", returnContext: { tab: "crm" } });
  expect(useNavigation.getState().activeTab).toBe("orders");
  // Changing the store id is enough to drop both requests, with no other action called in between.
  useSession.setState({ activeStoreId: "s2" });
  expect(useRequests.getState()).toMatchObject({ customerFocus: null, restoreOrderDetail: null });
});

test("in a restaurant it takes the right to see the operation", async () => {
  useCollections.setState({ stores: [{ id: "s1", businessType: "restaurant", restaurant: { enabled: true } }] });
  // An empty permission list on a sales profile is what makes the restaurant case refuse; the tab
  // then stays where `beforeEach` put it.
  useSession.setState({ selectedProfile: { id: "w", storeId: "s1", name: "Caja", role: "sales", permissions: [] } });
  await openCustomerOrder(order);
  expect(useNavigation.getState().activeTab).toBe("crm");
  expect(useNotices.getState().notification).toMatchObject({
    msg: 'Este perfil no tiene permiso para abrir la operación del restaurante. Pídeselo a un administrador, o a quien tenga el permiso "Ver caja y cocina".',
    type: "error",
  });
});
