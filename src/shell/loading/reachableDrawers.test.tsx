/*
 * Checks from whose drawer money can leave, through a small component that prints the names
 * useReachableDrawers returns. Each case opens a restaurant with Rosa as the chosen profile and
 * sets the state of the restaurant's shift. A last test checks that the shift is asked for when
 * the restaurant is online.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { restaurantClient } from "../../core/backend/backendClients";
import type { RestaurantShift } from "../../restaurant/account/cashShift";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { mergeRowsIntoState } from "../state/collections";
import { useRestaurantFigures } from "../state/restaurant";
import { useSession } from "../state/session";

// Vitest lifts this above the imports, so whichever module asks for backendAuth gets an empty
// object.
vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
const { useReachableDrawers } = await import("./reachableDrawers");

const show = prepareTestPage();

function Drawers() {
  return useReachableDrawers()
    .map(({ name }) => name)
    .join();
}

/** Opens a restaurant whose cashiers count a drawer each. */
function openRestaurant(storeId: string, isOnline: boolean): void {
  const restaurant = { id: storeId, businessType: "restaurant", cashierMode: true, restaurant: { enabled: true } };
  mergeRowsIntoState("stores", [restaurant]);
  useSession.setState({
    activeStoreId: storeId,
    isOnline,
    authUser: { uid: "ana", isAnonymous: false } as never,
    selectedProfile: { id: "rosa", name: "Rosa", role: "master", storeId },
  });
}

// Null and undefined differ here: null means that there is no shift, so Rosa's drawer counts,
// while undefined means that nobody knows yet, so no drawer is offered. Each case has its own
// store, which keeps one case's turns out of the next.
test.each([
  { storeId: "cafe", state: "isn't used", shift: null, names: "Rosa" },
  { storeId: "bar", state: "was counted", shift: { status: "closed" }, names: "Rosa" },
  { storeId: "grill", state: "notes what leaves the drawer", shift: { status: "open" }, names: "" },
  { storeId: "inn", state: "isn't known", shift: undefined, names: "" },
])("where the restaurant's shift $state, money leaves the drawer of $names", async ({ storeId, shift, names }) => {
  openRestaurant(storeId, false);
  useRestaurantFigures.setState({ shift: shift as RestaurantShift | null | undefined });
  show(<Drawers />);
  await vi.waitFor(() => {
    // What the device holds, which is nothing here, may arrive later.
    const turn = { id: `of-rosa-${storeId}`, storeId, profileId: "rosa", profileName: "Rosa", status: "open" };
    // Merged again on every try, because rows arriving late from the device could replace it. The
    // id stays the same, so repeating it describes the same turn.
    act(() => mergeRowsIntoState("shifts", [turn]));
    expect(document.body.textContent).toBe(names);
  });
});

test("whoever pays something reads first whether the restaurant's shift is open", () => {
  // The promise never settles: only the asking is tested, and no answer changes the page
  // afterwards.
  const read = vi.spyOn(restaurantClient, "restaurantShiftGetCurrent").mockReturnValue(new Promise(() => {}));
  openRestaurant("bakery", true);
  show(<Drawers />);
  // Checked straight after showing, without waiting, so the reading has to start as the component
  // appears.
  expect(read).toHaveBeenCalledOnce();
});
